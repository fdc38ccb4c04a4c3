/** A dataset cannot go while people work with it: their app would ask for answers and have no place for them. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { Refusal } from '../errors';

type Part = Record<string, unknown>;

const LISTS = ['pages', 'topPages', 'modalPages'];

export function refuseUsedDatasets(database: Database, ids: readonly string[]): void {
  const datasets = ids.flatMap((id) => database.collection('custommodels').get(id) ?? []);
  for (const { _id, _tenantRef, title } of datasets) {
    const apps = database.collection('customapps').all(_tenantRef);
    const uses = apps.filter(({ isActive }) => isActive === true).flatMap((app) => usesIn(app, _id));
    const details = { parent: String(title), child: uses.join(', ') };
    if (uses.length) throw new Refusal(409, 'DATASETISUSED', `The dataset is used: ${details.child}`, details);
  }
}

/** Tiles, and buttons of the header: what they show and what their steps do. */
function usesIn(app: EntityBase, datasetId: string): string[] {
  const isUsing = (part: unknown): boolean => JSON.stringify(part ?? null).includes(`"${datasetId}"`);
  return LISTS.flatMap((name) => (app[name] as Part[] | null | undefined) ?? []).flatMap(({ text, flow, tiles }) => {
    const users = ((tiles as Part[] | null | undefined) ?? []).filter(isUsing).map((tile) => tile['title'] || tile['type']);
    return [...(isUsing(flow) ? [text] : []), ...users.map((user) => `${String(text)} / ${String(user)}`)].map(String);
  });
}
