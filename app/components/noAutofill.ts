/** For names and passwords. If the device filled them in, whoever holds it next could sign or log in with them. */
export const NO_AUTOFILL = { autoComplete: 'off', importantForAutofill: 'no' } as const;
