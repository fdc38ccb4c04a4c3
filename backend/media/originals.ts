/** The file behind the address that a record keeps, in full size. Photos of iPhones and scans are JPEGs; pictures of the demo are drawn first. */
import { extname } from 'node:path';
import { drawNamed } from '../seed/drawings/drawing-names';
import { readAddress } from './addresses';
import type { FileStore } from './file-store';
import { makePicture } from './pictures';

export interface Original {
  path: string;
  /** The ending with its dot, such as ".jpg". */
  ending: string;
}

/** The original file; nothing for files of other tenants or of other servers. */
export async function originalOf(store: FileStore, tenantId: string, address: unknown): Promise<Original | undefined> {
  const named = readAddress(address);
  if (named?.tenantId !== tenantId) return undefined;
  const svg = drawNamed(named.id);
  if (svg) {
    const order = { source: Buffer.from(svg), target: 'jpg' as const, isAnimated: false, overlays: [], layers: [] };
    return { path: await makePicture(store.made, order), ending: '.jpg' };
  }
  const file = await store.find(tenantId, named.id);
  return file && { path: file.path, ending: extname(file.path) };
}
