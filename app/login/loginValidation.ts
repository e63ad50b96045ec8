import { LOGIN_VALIDATION_MESSAGE } from '../shell/texts/loginTexts';

const { COMPANY_CODE, LOGIN_NAME, PASSWORD, SERVER_IP } = LOGIN_VALIDATION_MESSAGE.EMPTY_FIELDS;

/** Whether all fields are filled in. The password isn't trimmed, because it may consist of spaces. */
export function loginValidation(company: string, userName: string, password: string): boolean {
  return company.trim() !== '' && userName.trim() !== '' && password !== '';
}

/** Returns the error message for the first empty field, or an empty string if there is none. */
export function getEmptyFieldErrors(company: string, userName: string, password: string, server: string): string {
  if (company.trim() === '') return COMPANY_CODE;
  if (userName.trim() === '') return LOGIN_NAME;
  if (password === '') return PASSWORD;
  return server === '' ? SERVER_IP : '';
}
