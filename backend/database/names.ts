/**
 * A collection has up to two names ("groups", "group"), and beside it there may be its archive
 * ("missiondescription_archive") and its history ("missiondescriptions_store").
 */
import { pluralCollectionName, singularCollectionName } from '@contract/collections';

export interface CollectionName {
  /** The name under which the records are stored. */
  name: string;
  /** The collection whose rules and relations hold for this one. */
  base: string;
  kind: 'records' | 'archive' | 'history';
}

export function parseCollectionName(given: string): CollectionName {
  const [, start, suffix] = /^(.+?)(_archive|_store)?$/.exec(given) ?? [];
  const base = pluralCollectionName(start ?? given);
  if (suffix === '_archive') return { name: archiveName(base), base, kind: 'archive' };
  if (suffix !== '_store') return { name: base, base, kind: 'records' };
  const of = parseCollectionName(start ?? '');
  return { name: of.name, base: of.base, kind: 'history' };
}

export const archiveName = (base: string) => `${singularCollectionName(base)}_archive`;
