/**
 * The pass phrase of this installation: drawn at random at the first use, and kept only in a form that a key of the browser
 * opens. The browser never gives that key away, so the stored values cannot be read outside this installation.
 */
import { KeyValueStore } from './key-value-store';
import { once } from './once';

interface Wrapped {
  key: CryptoKey;
  vector: Uint8Array<ArrayBuffer>;
  phrase: ArrayBuffer;
}

const ENTRY = 'phrase';
/** Apart from the local database, as that may be emptied at any time. */
const vault = new KeyValueStore('vault');

/** The lock keeps two tabs that start together from drawing two phrases. */
export const installationPhrase = once(async (): Promise<string> => navigator.locks.request('installation-phrase', readOrDraw));

async function readOrDraw(): Promise<string> {
  const known = await vault.get<Wrapped>(ENTRY);
  if (known) {
    const opened = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: known.vector }, known.key, known.phrase);
    return new TextDecoder().decode(opened);
  }
  const drawn = Array.from(crypto.getRandomValues(new Uint8Array(32)), (byte) => byte.toString(16).padStart(2, '0')).join('');
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  const vector = crypto.getRandomValues(new Uint8Array(12));
  const wrapped = await crypto.subtle.encrypt({ name: 'AES-GCM', iv: vector }, key, new TextEncoder().encode(drawn));
  await vault.set(ENTRY, { key, vector, phrase: wrapped } satisfies Wrapped);
  return drawn;
}
