/** Any value as one text and back. Files, which JSON would lose, travel inside as data addresses. */
import { fromDataUrl, toDataUrl } from './data-url';

interface PackedFile {
  __file: string;
  /** Missing for contents without a file name. */
  name?: string;
  lastModified?: number;
}

export async function packValue(value: unknown): Promise<string> {
  const files = new Map<Blob, PackedFile>();
  if (typeof value === 'object') collectFiles(value, files);
  if (!files.size) return JSON.stringify(value);
  for (const [file, packed] of files) packed.__file = await toDataUrl(file);
  return JSON.stringify(value, (_, member: unknown) => (member instanceof Blob ? files.get(member) : member));
}

export function unpackValue(text: string): unknown {
  if (!text.includes('"__file":"data:')) return JSON.parse(text);
  return JSON.parse(text, (_, member: Partial<PackedFile> | null) => {
    if (typeof member?.__file !== 'string') return member;
    const content = fromDataUrl(member.__file);
    const { name, lastModified } = member;
    return name === undefined ? content : new File([content], name, { type: content.type, lastModified });
  });
}

/** Collects the files of a value first, as that is much quicker than checking every member while the JSON is written. */
function collectFiles(value: unknown, files: Map<Blob, PackedFile>): void {
  if (value instanceof Blob) {
    files.set(value, { __file: '', ...(value instanceof File && { name: value.name, lastModified: value.lastModified }) });
    return;
  }
  for (const name in value as object) {
    const member: unknown = (value as Record<string, unknown>)[name];
    if (member !== null && typeof member === 'object') collectFiles(member, files);
  }
}
