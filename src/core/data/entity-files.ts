/** Where records hold files that are not yet sent. */
import { runtime } from '@core/platform/runtime';
import { getAtPath, isRecord, setAtPath } from '@helpers/objects';

/** A data address, a file that the page holds, or a file in the folders of a device. */
const LOCAL_FILE = /^(data:[\w.+-]+\/[\w.+-]+[;,]|blob:|(file:\/\/)?\/(var\/mobile|storage\/emulated)\/)/;
/**
 * Addresses of other files on a device. In a browser these are links that people have written, for instance to a folder of
 * their company.
 */
const DEVICE_FILE = /^(file|content|cdvfile|capacitor):\/\//;

/** True for every value that holds a local file which is not yet sent, whatever its kind. */
export function isLocalFile(value: unknown): boolean {
  if (typeof value !== 'string') return value instanceof Blob;
  return LOCAL_FILE.test(value) || (runtime.native && DEVICE_FILE.test(value));
}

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

/**
 * Fails on a file that was not uploaded: it would be lost, or other people could not open it. Prints contain pictures as
 * data.
 */
export function refuseLocalFiles(name: string, value: unknown): unknown {
  if (isLocalFile(value) && !String(value).startsWith('data:')) throw new Error(`A file was not uploaded: ${name}`);
  return value;
}

const dotted = (path: string): string => path.replace(/\[(\d+)\]/g, '.$1');

export const valueAt = (record: object, path: string): unknown => getAtPath(record, dotted(path));

export const setValueAt = (record: object, path: string, value: unknown): void => setAtPath(record, dotted(path), value);
