/** Passwords are kept as salted scrypt hashes: "scrypt$<salt>$<hash>". */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { FairQueue } from '../work/fair-queue';

const hashed = promisify<string, Buffer, number, Buffer>(scrypt);
const KEY_LENGTH = 32;
/**
 * A hash keeps a thread busy for long. There are four, and files, compression and the database need some, too. In the morning a large office
 * signs in behind one address.
 */
const queue = new FairQueue(2, { isQuick: true, longest: 5_000 });

const derive = (password: string, salt: Buffer): Promise<Buffer> => hashed(password.normalize(), salt, KEY_LENGTH);

/** Waits as long as a wrong password does before it is checked. */
export const waitInLine = (): Promise<boolean> => queue.run(() => Promise.resolve(false));

export function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return queue.run(async () => `scrypt$${salt.toString('base64')}$${(await derive(password, salt)).toString('base64')}`);
}

export function isPassword(password: string, stored: string | undefined): Promise<boolean> {
  const [, salt = '', hash = ''] = (stored ?? '').split('$');
  const expected = Buffer.from(hash, 'base64');
  return queue.run(async () => {
    const actual = await derive(password, Buffer.from(salt, 'base64'));
    return expected.length === KEY_LENGTH && timingSafeEqual(actual, expected);
  });
}
