import { invalid } from '../http/errors';

/** The client's texts name this number, too. */
const MIN_LENGTH = 8;
const MAX_LENGTH = 200;

export function checkPassword(password: string): void {
  if (password.trim().length < MIN_LENGTH) throw invalid('PASSWORDTOOSHORT');
  if (password.length > MAX_LENGTH) throw invalid('The password is too long');
}
