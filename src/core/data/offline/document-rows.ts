/** Documents and their folders come to the device as one list. What is changed of them here stands in the lists of files and of folders. */
import type { Row } from './local-records';

export const DOCUMENTS = 'filesFolders';
const KINDS: Partial<Record<string, 'file' | 'folder'>> = { files: 'file', folders: 'folder' };

/** The collections whose records a list shows. */
export const sourcesOf = (list: string): string[] => (list === DOCUMENTS ? [list, ...Object.keys(KINDS)] : [list]);

/** Whether a list is read from that of the documents, too. */
export const hasDocuments = (list: string): boolean => list === DOCUMENTS || list in KINDS;

export async function documentRows(list: string, read: (list: string) => Promise<readonly Row[]>): Promise<Row[]> {
  const rows = new Map((await read(DOCUMENTS)).map((row) => [row.entity._id, row]));
  for (const [own, fftype] of Object.entries(KINDS)) {
    for (const row of await read(own)) {
      const { _id, _filename } = row.entity;
      if (rows.has(_id) && !row.unsent) continue;
      const entity = { ...rows.get(_id)?.entity, ...row.entity, fftype };
      rows.set(_id, { ...row, entity: fftype === 'file' && _filename ? { ...entity, name: _filename } : entity });
    }
  }
  // Pictures of posts and forms are files, too, but nobody looks for them among the documents.
  const isDocument = ({ fftype, origin }: Record<string, unknown>): boolean => fftype === 'folder' || origin === 'document';
  return [...rows.values()].filter(({ entity }) => (list === DOCUMENTS ? isDocument(entity) : entity['fftype'] === KINDS[list]));
}
