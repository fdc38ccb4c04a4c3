/** Passwords are kept as salted scrypt hashes: "scrypt$<salt>$<hash>". */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { Line } from '../work/line';

const hashed = promisify<string, Buffer, number, Buffer>(scrypt);
const KEY_LENGTH = 32;
/** A hash keeps a thread busy for long. There are four, and files, compression and the database need some, too. */
const line = new Line(2);

const derive = (password: string, salt: Buffer, who: string): Promise<Buffer> =>
  line.run(who, () => hashed(password.normalize(), salt, KEY_LENGTH));

/** `who` has the password: his hashes are made one after the other, and those of others in between. */
export async function hashPassword(password: string, who = ''): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, who);
  return `scrypt$${salt.toString('base64')}$${hash.toString('base64')}`;
}

/** Takes as long for an account that does not exist, so that the time does not tell. */
export async function isPassword(password: string, stored: string | undefined, who = ''): Promise<boolean> {
  const [, salt = '', hash = ''] = (stored ?? '').split('$');
  const expected = Buffer.from(hash, 'base64');
  const actual = await derive(password, Buffer.from(salt, 'base64'), who);
  return expected.length === KEY_LENGTH && timingSafeEqual(actual, expected);
}
