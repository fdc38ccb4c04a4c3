/**
 * The name of the file at an address, which leads to no other folder. Names are encoded in some addresses
 * and plain in others, where they may have a per cent sign.
 */
export function fileNameAt(address: string): string {
  const name = address.split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(name).replaceAll('/', '_');
  } catch {
    return name;
  }
}
