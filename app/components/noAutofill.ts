/**
 * For fields with a login name or password. Disables autofill, because anyone holding the device could otherwise sign
 * with saved credentials. Browsers still fill in saved logins (see `SecondSignatureForm`). The keyboard type keeps iOS
 * from typing curly quotes while a password is visible. A masked field gets straight ones, so a password set with curly
 * quotes wouldn't work at the next login.
 */
export const NO_AUTOFILL = { autoComplete: 'off', importantForAutofill: 'no', keyboardType: 'ascii-capable' } as const;
