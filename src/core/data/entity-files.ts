/** Where records hold files that are not yet sent. */
import { getAtPath, isRecord, setAtPath } from '@helpers/objects';
import { isLocalFile } from './local-file';

/** The paths of local files, such as "photos.value[0]", however deep they lie, in the order in which they are sent. */
export const localFilePaths = (record: object): string[] => pathsOf(record, isLocalFile);

export function pathsOf(record: object, isMeant: (value: unknown) => boolean): string[] {
  const paths: string[] = [];
  // The fields of a form link to each other, which would lead round in circles.
  const seen = new Set<unknown>();
  const look = (value: unknown, path: string): void => {
    if (isMeant(value)) paths.push(path);
    if ((!Array.isArray(value) && !isRecord(value)) || seen.has(value)) return;
    seen.add(value);
    if (Array.isArray(value)) value.forEach((entry, index) => look(entry, `${path}[${index}]`));
    else for (const [name, member] of Object.entries(value)) look(member, path ? `${path}.${name}` : name);
  };
  look(record, '');
  return paths;
}

const dotted = (path: string): string => path.replace(/\[(\d+)\]/g, '.$1');

export const valueAt = (record: object, path: string): unknown => getAtPath(record, dotted(path));

export const setValueAt = (record: object, path: string, value: unknown): void => setAtPath(record, dotted(path), value);
