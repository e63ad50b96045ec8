/** For names and passwords that sign: offered by the device, they would sign for whoever holds it next. */
export const NO_AUTOFILL = { autoComplete: 'off', importantForAutofill: 'no' } as const;
