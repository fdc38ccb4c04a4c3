/** Files as texts that hold all of them, "data:<type>;base64,…", and back. */
import { fromBase64 } from './base64';

export function toDataUrl(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(content);
  });
}

export function fromDataUrl(url: string, type?: string): Blob {
  // Without "data:" this is -1, so the slice below starts at 0 and the whole text is read as
  // base64.
  const comma = url.startsWith('data:') ? url.indexOf(',') : -1;
  // "data:image/png;base64,AAAA" gives image/png. Math.max turns -1 into 0, which leaves the type
  // empty.
  const ownType = url.slice('data:'.length, Math.max(comma, 0)).replace(/;base64$/, '');
  return new Blob([fromBase64(url.slice(comma + 1))], { type: type ?? ownType });
}
