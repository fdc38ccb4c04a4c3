/** A record names only what its writer reads: whatever is worked out from a reference later may believe it. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { archiveName } from '../database/names';
import { forbidden } from '../errors';
import { readTest } from '../rights/rights';
import type { Entry } from './entry';
import { relationOf } from './relations';

/** Whoever has a mission need read neither its store nor its campaign. By which field it names them. */
const OF_MISSIONS: Partial<Record<string, string>> = { locations: 'locationRef', missiondescriptions: 'descriptionRef' };

/** Looks at what is new, as it will be stored: clients send whole records, also with what others have named in them. */
export function checkReferences({ database, caller, record, before }: Entry): void {
  for (const field of Object.keys(record)) {
    const relation = field.endsWith('Ref') && relationOf(record as EntityBase, field.slice(0, -'Ref'.length));
    if (!relation) continue;
    const known = [before?.[field]].flat();
    for (const id of relation.ids)
      if (!known.includes(id) && !mayName(database, caller, relation.collectionName, id))
        throw forbidden(`"${field}" names what belongs to others`);
  }
}

/** What is not there was deleted meanwhile, or comes with the same request. */
export function mayName(database: Database, caller: Caller, collectionName: string, id: string): boolean {
  const [named] = [collectionName, archiveName(collectionName)].flatMap((name) => database.collection(name).get(id) ?? []);
  if (!named) return true;
  // People are named by their colleagues, who may not read all of them.
  if (collectionName === 'user') return named._tenantRef === caller.tenantId;
  if (readTest(database, caller, collectionName)(named)) return true;
  const field = OF_MISSIONS[collectionName];
  const missions = field ? database.collection('missions').find({ [field]: id }, caller.tenantId) : [];
  return missions.some(readTest(database, caller, 'missions'));
}
