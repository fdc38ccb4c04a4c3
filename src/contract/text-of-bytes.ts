/** Reads a text file as UTF-8, else as Windows-1252, in which older programs write. `inspect` gets to see what was read so. */
export function textOfBytes(bytes: Uint8Array, inspect?: (text: string) => void): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const text = new TextDecoder('windows-1252').decode(bytes);
    inspect?.(text);
    return text;
  }
}
