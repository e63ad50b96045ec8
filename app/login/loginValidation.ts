import { LOGIN_VALIDATION_MESSAGE } from '../shell/texts/loginTexts';

const { COMPANY_CODE, LOGIN_NAME, PASSWORD, SERVER_IP } = LOGIN_VALIDATION_MESSAGE.EMPTY_FIELDS;

/** A password may consist of blanks. */
export function loginValidation(company: string, userName: string, password: string): boolean {
  return company.trim() !== '' && userName.trim() !== '' && password !== '';
}

/** What the user must still fill in, the first thing first; empty when nothing is missing. */
export function getEmptyFieldErrors(company: string, userName: string, password: string, server: string): string {
  if (company.trim() === '') return COMPANY_CODE;
  if (userName.trim() === '') return LOGIN_NAME;
  if (password === '') return PASSWORD;
  return server === '' ? SERVER_IP : '';
}
