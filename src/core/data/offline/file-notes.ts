/** Members that fields write on files, such as their `tag`. Databases store a file without them, so they are kept beside it. */
export type FileNotes = { path: string[]; notes: object }[];

export function notesOnFiles(value: unknown, path: string[] = []): FileNotes {
  if (value instanceof Blob) return Object.keys(value).length ? [{ path, notes: { ...value } }] : [];
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([name, member]) => notesOnFiles(member, [...path, name]));
}

export const holdsFile = (value: unknown): boolean =>
  value instanceof Blob || (typeof value === 'object' && value !== null && Object.values(value).some(holdsFile));

export function restoreNotes(record: object, files: FileNotes): void {
  for (const { path, notes } of files) {
    const file = path.reduce<unknown>((value, step) => (value as Record<string, unknown> | undefined)?.[step], record);
    if (file instanceof Blob) Object.assign(file, notes);
  }
}
