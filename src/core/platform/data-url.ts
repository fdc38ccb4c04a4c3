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

export function fromDataUrl(url: string): Blob {
  const [head, content] = url.split(',');
  return new Blob([fromBase64(content)], { type: head.slice('data:'.length).replace(/;base64$/, '') });
}
