/** Bytes as text and back. Current browsers convert by themselves, ten times as fast as a script does. */
interface Base64Bytes extends Uint8Array {
  toBase64?(): string;
}
const Base64 = Uint8Array as { fromBase64?(text: string): Uint8Array<ArrayBuffer> };
const CHUNK = 0x8000;

export function toBase64(bytes: Base64Bytes): string {
  if (bytes.toBase64) return bytes.toBase64();
  let text = '';
  for (let start = 0; start < bytes.length; start += CHUNK) text += String.fromCharCode(...bytes.subarray(start, start + CHUNK));
  return btoa(text);
}

export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  if (Base64.fromBase64) return Base64.fromBase64(text);
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < characters.length; index++) bytes[index] = characters.charCodeAt(index);
  return bytes;
}
