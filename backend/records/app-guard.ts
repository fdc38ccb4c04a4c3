/**
 * Only administrators decide which pages a custom app has, and who gets it. Others who run the company may arrange the tiles of its pages.
 */
import { rulesOf } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { LIVE_APP } from '@helpers/own-apps';
import type { EntityInput } from '../backend';
import { forbidden, invalid } from '../http/errors';
import { isObject } from '../query/paths';
import type { Entry } from './entry';
import { recordsWithin } from './records-within';

const LISTS = ['pages', 'topPages', 'modalPages'];

const recordsOf = (value: unknown): Record<string, unknown>[] => (Array.isArray(value) ? value.filter(isObject) : []);

/** Keeps everything but the tiles as it was: clients send whole pages. */
export function guardApp({ caller, record, before }: Entry): void {
  checkSteps(record);
  if (caller.roles.includes('admin')) return;
  if (!before) throw forbidden('Administrators make apps');
  for (const name of Object.keys({ ...before, ...record }))
    if (!name.startsWith('_')) record[name] = arranged(name, record, before);
}

/** For the preview of an editor on another device. A custom app runs there, with the rights of whoever holds the device. */
export function guardPreview({ caller, record }: Entry): void {
  if (!String(record['channel']).startsWith(LIVE_APP)) return;
  if (!caller.isAdmin) throw forbidden('Administrators make apps');
  checkSteps(record);
}

/** A step of an app may save rows of datasets, and nothing else: it runs with the rights of whoever taps the tile. */
function checkSteps(app: EntityInput): void {
  for (const { type, config } of recordsWithin(app)) {
    const { customModel } = (config ?? {}) as { customModel?: { name?: unknown } | null };
    if (type === 'savetodb' && rulesOf(String(customModel?.name))) throw invalid('Steps save into datasets');
  }
}

function arranged(name: string, record: EntityInput, before: EntityBase): unknown {
  if (!LISTS.includes(name) || !(name in record)) return before[name];
  const tiles = new Map(recordsOf(record[name]).map((page) => [page['_id'], page['tiles']]));
  return recordsOf(before[name]).map((page) => {
    const own = tiles.get(page['_id']);
    return Array.isArray(own) ? { ...page, tiles: own } : page;
  });
}
