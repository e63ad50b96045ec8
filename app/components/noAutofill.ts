/** Disables autofill for names and passwords. Otherwise anyone holding the device could sign with saved credentials. */
export const NO_AUTOFILL = { autoComplete: 'off', importantForAutofill: 'no' } as const;
