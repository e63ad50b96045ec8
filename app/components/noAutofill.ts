/**
 * For fields with a login name or password, where the device must not fill in or change anything. Otherwise anyone
 * holding it could sign with saved credentials. And with other keyboards, iOS types curly quotes while a password is
 * visible. A user who sets such a password couldn't log in with it.
 */
export const NO_AUTOFILL = { autoComplete: 'off', importantForAutofill: 'no', keyboardType: 'ascii-capable' } as const;
