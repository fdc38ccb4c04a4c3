/** Passwords are kept as salted scrypt hashes: "scrypt$<salt>$<hash>$<cost>". */
import { randomBytes, scrypt, type ScryptOptions, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { FairQueue } from '../work/fair-queue';

const hashed = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);
const KEY_LENGTH = 32;
/** What a new hash costs. It stands in each, so that passwords which were stored before it was raised stay right. */
const COST = 2 ** 14;
/** That of the first hashes, in which none stands. */
const FIRST_COST = 2 ** 14;
/**
 * A hash keeps a thread busy for long. There are four, and files, compression and the database need some, too. In the morning a large office
 * signs in behind one address.
 */
const queue = new FairQueue(2, { isQuick: true, longest: 5_000 });

/** Node refuses a cost for which its usual limit of memory is too low. */
const derive = (password: string, salt: Buffer, cost: number): Promise<Buffer> =>
  hashed(password.normalize(), salt, KEY_LENGTH, { cost, maxmem: 2048 * cost });

/** Waits as long as a wrong password does before it is checked. */
export const waitInLine = (): Promise<boolean> => queue.run(() => Promise.resolve(false));

export function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return queue.run(async () => {
    const hash = await derive(password, salt, COST);
    return ['scrypt', salt.toString('base64'), hash.toString('base64'), COST].join('$');
  });
}

export function isPassword(password: string, stored: string | undefined): Promise<boolean> {
  const [, salt = '', hash = '', cost = FIRST_COST] = (stored ?? '').split('$');
  const expected = Buffer.from(hash, 'base64');
  return queue.run(async () => {
    const actual = await derive(password, Buffer.from(salt, 'base64'), Number(cost));
    return expected.length === KEY_LENGTH && timingSafeEqual(actual, expected);
  });
}
