/**
 * Some records hold fields of others, so that they can be searched by them, and shown without a network. Here they are kept alike: what
 * follows within a record at each write, and what has to change in others when their original has.
 */
import type { EntityBase, Where } from '@contract/wire';
import { inHisRole } from '../accounts/roles';
import { taggedByStore } from '../accounts/store-tag';
import type { Backend, BackendModule, Change, EntityInput } from '../backend';
import { EVERY_COMPANY } from '../database/companies';
import { archiveName } from '../database/names';
import { dueOnce, inItsStore, placeOf, plannedVisits } from '../features/missions/mission-place';
import { areEqual, without } from '../query/values';
import { meantReaders, withReaders } from '../rights/readers';
import { readTest } from '../rights/rights';
import { forEach } from '../work/clocks';
import { changeEach } from './change-each';
import { workOff } from './noted-work';

type Fields = Record<string, unknown>;

interface Copies {
  /** The collection with the copies, and its field that names the original. */
  into: string;
  by: string;
  where?: Where;
  copied: (original: EntityBase) => Fields;
  /** Those that stay as they are for whoever may no longer read the original. */
  forReaders?: readonly string[];
  /** Those that nobody else writes. */
  own?: readonly string[];
}

const COPIES: Record<string, Copies> = {
  locations: {
    into: 'missions',
    by: 'locationRef',
    // What is done stays as it was.
    get where() {
      return { or: [{ status: { neq: 'finished' } }, plannedVisits()] };
    },
    copied: placeOf,
  },
  // What somebody has begun stays his.
  missiondescriptions: {
    into: 'missions',
    by: 'descriptionRef',
    where: {
      originalMissionId: null,
      workflowState: null,
      or: [{ status: { inq: [null, 'scheduled'] } }, { status: 'archived', pausedStatus: { inq: ['open', 'scheduled'] } }],
    },
    copied: ({ roles }) => ({ roles }),
  },
  aclRole: { into: 'user', by: 'aclRoleRef', copied: ({ roleType }) => ({ role: roleType }) },
  questions: {
    into: 'files',
    by: 'wikiRef',
    // Folders say when an article was changed last, also when its title has stayed.
    copied: ({ title, group, isWiki, _lmt }) => ({ _filename: title, group, ...(isWiki === true && { wikiChanged: _lmt }) }),
    forReaders: ['_filename'],
    own: ['wikiChanged'],
  },
  // An aisle that was entered for the wrong store takes along what lies in it.
  aisles: { into: 'productbatch', by: 'aisleRef', copied: ({ locationRef }) => ({ locationRef }) },
  products: {
    into: 'productbatch',
    by: 'productRef',
    where: { archived: { neq: true } },
    copied: ({ title, reference }) => ({ productTitle: title, productReference: reference }),
    forReaders: ['productTitle', 'productReference'],
  },
};

const CHANGES = 'changesOfCopies';

interface CopiesChange extends EntityBase {
  collection: string;
  originalRef: string;
  userRef?: string;
  former: Fields;
  fields: Fields;
}

export const copiesModule: BackendModule = {
  name: 'copies',
  start(backend) {
    const { database } = backend;
    database.derive('missions', (mission, before) => inItsStore(database, mission, before));
    database.derive('user', (person, before) => inHisRole(database, person, before));
    database.derive('user', (person, before) => taggedByStore(database, person, before));
    for (const name of ['missions', 'missiondescriptions']) database.derive(name, dueOnce);
    for (const name of Object.keys(COPIES)) database.noteChanges(name, CHANGES, (change) => changeOfCopies(name, change));
    workOff(backend, CHANGES, 'copies', (change: CopiesChange) => passOn(backend, change));
    void dateCampaigns(backend);
  },
};

function changeOfCopies(collection: string, { before, after, by }: Change): EntityInput | undefined {
  if (!before || !after) return undefined;
  const { copied } = COPIES[collection]!;
  const [former, fields] = [copied(before), copied(after)];
  if (areEqual(former, fields)) return undefined;
  return { _tenantRef: after._tenantRef, collection, originalRef: after._id, userRef: by.userId, former, fields };
}

/** A copy that somebody has changed since stays as it is. */
async function passOn({ accounts, database }: Backend, noted: CopiesChange): Promise<void> {
  const { collection: name, originalRef, userRef, former, fields } = noted;
  const { into, by, where, forReaders = [], own = [] } = COPIES[name]!;
  const original = database.collection(name).get(originalRef);
  const isReader = ({ _acl }: EntityBase): boolean => {
    const creator = _acl?.creator ? accounts.callerOfUser(_acl.creator, noted._tenantRef) : undefined;
    return !creator || !original || readTest(database, creator, name)(original);
  };
  for (const stored of [into, archiveName(into)]) {
    const collection = database.collection(stored);
    const found = collection.parts({ ...where, [by]: originalRef }, noted._tenantRef);
    await changeEach(collection, found, { userId: userRef, operation: 'copy' }, (record) => {
      const kept = forReaders.length && !isReader(record) ? forReaders : [];
      const changed = without(Object.keys({ ...former, ...fields }), kept).filter(
        // Nothing is as good as false: a store that is not important may say so, or say nothing.
        (field) =>
          (own.includes(field) || areEqual(record[field] || null, former[field] || null)) &&
          !areEqual(former[field], fields[field]),
      );
      if (!changed.length) return undefined;
      const next = { ...record, ...Object.fromEntries(changed.map((field) => [field, fields[field]])) };
      const isForOthers = changed.includes('group') || changed.includes('locationRef');
      return isForOthers ? withReaders(next, meantReaders(database, into, record), meantReaders(database, into, next)) : next;
    });
  }
}

/** Campaigns of to-dos used to have a date in their tasks alone. Runs at the start, and writes it where those of other campaigns stand. */
async function dateCampaigns(backend: Backend): Promise<void> {
  const forms = backend.database.collection('missiondescriptions');
  const where = { type: 'todo', recurrenceType: { neq: 'recurring' }, duedate: null, 'todo.duedate': { neq: null } };
  await forEach(backend, await forms.read(where, EVERY_COMPANY), (form) => forms.put([form], { operation: 'copy' }));
}
