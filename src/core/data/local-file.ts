/** What tells a file that is not yet sent. It loads with the start, and where such files stand in records does not. */
import { runtime } from '@core/platform/runtime';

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

/**
 * Fails on a file that was not uploaded: it would be lost, or other people could not open it. Prints contain pictures as
 * data.
 */
export function refuseLocalFiles(name: string, value: unknown): unknown {
  if (isLocalFile(value) && !String(value).startsWith('data:')) throw new Error(`A file was not uploaded: ${name}`);
  return value;
}
