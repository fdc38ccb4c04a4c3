/**
 * Texts encrypted with a pass phrase, in the form that `openssl enc -aes-256-cbc -md md5 -base64` writes and reads. The
 * browser's own cipher does the work, so the page does not stand still meanwhile.
 */
import { md5 } from '@noble/hashes/legacy.js';
import { fromBase64, toBase64 } from './base64';

const HEADER = new TextEncoder().encode('Salted__');
const SALT_LENGTH = 8;
const KEY_LENGTH = 32;
const VECTOR_LENGTH = 16;

export async function encryptText(text: string, phrase: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_LENGTH));
  const { key, vector } = await deriveKey(phrase, salt);
  const encrypted = await crypto.subtle.encrypt({ name: 'AES-CBC', iv: vector }, key, toBytes(text));
  return toBase64(join(HEADER, salt, new Uint8Array(encrypted)));
}

export async function decryptText(encrypted: string, phrase: string): Promise<string> {
  const bytes = fromBase64(encrypted);
  const start = HEADER.length + SALT_LENGTH;
  const { key, vector } = await deriveKey(phrase, bytes.subarray(HEADER.length, start));
  const text = await crypto.subtle.decrypt({ name: 'AES-CBC', iv: vector }, key, bytes.subarray(start));
  return new TextDecoder().decode(text);
}

/** Writing into room that is large enough takes a quarter of the time that `encode` takes for a large text. */
function toBytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length * 3);
  return bytes.subarray(0, new TextEncoder().encodeInto(text, bytes).written);
}

/** Key and vector are one chain of digests over the phrase and the salt. */
async function deriveKey(phrase: string, salt: Uint8Array): Promise<{ key: CryptoKey; vector: Uint8Array<ArrayBuffer> }> {
  const secret = new TextEncoder().encode(phrase);
  let digest = new Uint8Array();
  let chain = new Uint8Array();
  while (chain.length < KEY_LENGTH + VECTOR_LENGTH) {
    digest = md5(join(digest, secret, salt)) as Uint8Array<ArrayBuffer>;
    chain = join(chain, digest);
  }
  const key = await crypto.subtle.importKey('raw', chain.subarray(0, KEY_LENGTH), 'AES-CBC', false, ['encrypt', 'decrypt']);
  return { key, vector: chain.slice(KEY_LENGTH) };
}

function join(...parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    whole.set(part, end);
    end += part.length;
  }
  return whole;
}
