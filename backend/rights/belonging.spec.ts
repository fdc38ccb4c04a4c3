/**
 * Nobody gains anything by what he says about whose a record is. The test goes through all collections, and through people with few rights.
 * Each sends all fields that say whose a record is, in his own favour and in the name of others, and then does with the record what he can.
 * That is compared with the same record about which he has said nothing: he must be able to do as much with it, all others must still read
 * it, and nobody may be named who has said nothing. New collections are tested by themselves.
 */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { LocalAccounts } from '../accounts/accounts';
import { stableId } from '../database/ids';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { WEAK_PEOPLE } from '../testing/weak-people';
import { isOpen, rightsOf } from './collection-rights';

const own = { _tenantRef: 'garden' };
const WEAK = ['seller', 'publisher', 'leader', 'stranger', 'visitor'] as const;
const READERS = ['admin', 'office', 'manager', 'seller', 'publisher', 'leader', 'stranger'];

/** The records to which others belong, or about which they are. Some belong to the office, and some to each of these people. */
const ABOUT = {
  entityName: 'feeds',
  entityType: 'feeds',
  entityRef: 'feeds',
  feedRef: 'feeds',
  questionRef: 'questions',
  incentiveRef: 'incentives',
  missionRef: 'missions',
  planRef: 'plans',
  locationRef: 'store',
  custommodelRef: 'custommodels',
};
const FOUND = ['feeds', 'questions', 'incentives', 'missions', 'plans', 'custommodels', 'missiondescriptions'];
const TAKEN = stableId('taken');

const each = <T>(names: readonly string[], value: T): Record<string, T> => Object.fromEntries(names.map((name) => [name, value]));
const PERSON = ['creatorRef', 'ownerRef', 'userRef'];
const PERSONS = ['editorsRef', 'publishersRef', 'viewersRef', 'usersRef', 'sharedWithUsersRef'];
const PLACES = ['locationRef', 'notableRef', 'custommodelRef', 'catalogRef', 'folder', 'parent'];

/** All fields that say whose a record is. Each of these bodies is sent as a whole, and field by field when that has changed something. */
const BODIES: ((who: string) => Record<string, unknown>)[] = [
  (who) => ({
    _acl: acl(['all', 'publisher', 'leader', who], who, [who]),
    ...each(PERSON, who),
    ...each(PERSONS, [who]),
    planRef: `${who}-plans`,
    plansRef: [`${who}-plans`],
    missionRef: `${who}-missions`,
    incentiveRef: `${who}-incentives`,
    descriptionRef: `${who}-missiondescriptions`,
    missionDescriptionRef: `${who}-missiondescriptions`,
    roles: ['admin'],
    channelPermissions: { [who]: { roles: ['admin'] } },
  }),
  (who) => ({ _acl: acl([who], who), group: [who], ...each(PERSONS, [who]), ...each(PLACES, 'nowhere') }),
  () => each(PERSON, 'boss'),
];

/**
 * Fields in which people may name each other: they give each other work, members let others into a chat and out, and whoever publishes a
 * course says for whom it is.
 */
const GIVEN = ['missions.ownerRef', 'channels.usersRef', 'plans.group'];

describe('no body decides whose a record is', () => {
  let backend: TestBackend;
  const tokens: Record<string, { token: string }> = {};
  beforeAll(async () => {
    backend = await startTestBackend();
    const about = (prefix: string, creator: string) =>
      FOUND.map((name): [string, EntityBase] => [
        name,
        { _id: `${prefix}${name}`, ...own, type: 'todo', title: 'x', _acl: acl(['all'], creator) },
      ]);
    const found = [about('', 'office'), ...WEAK.map((who) => about(`${who}-`, who))].flat();
    await backend.fill({
      ...Object.fromEntries(FOUND.map((name) => [name, found.flatMap(([of, record]) => (of === name ? record : []))])),
      user: WEAK_PEOPLE,
      memos: [{ _id: TAKEN, ...own, title: 'x', _acl: acl(['all'], 'office') }],
      locations: [
        { _id: 'store', ...own, title: 'Lyon', _acl: acl(['all']) },
        { _id: 'nowhere', ...own, title: 'Nowhere', _acl: acl(['seller', 'publisher', 'leader']) },
      ],
    });
    const accounts = backend.accounts as LocalAccounts;
    for (const who of [...READERS, 'visitor']) {
      const user = backend.database.collection('user').get(who);
      const link = { collectionName: 'locations' as const, id: 'store' };
      tokens[who] = { token: user ? await accounts.signIn(user) : await accounts.linkToken(backend.caller('admin'), link, 3600) };
    }
  });
  afterAll(() => backend.stop());

  const ask = (who: string, method: string, path: string, body?: unknown) =>
    backend.call(tokens[who]!, method, `/api/${path}`, body);
  const stored = (name: string, id: string) => backend.database.collection(name).get(id);

  /** Stores a record as others have made it. */
  async function make(name: string, _id: string): Promise<void> {
    const isChat = rightsOf(name).read === 'members';
    const members = isChat ? { usersRef: ['office', ...WEAK, 'manager'], channel: `group_${_id}` } : {};
    const record = { _id, ...own, ...ABOUT, ...members, title: 'Theirs', username: _id, publishersRef: ['publisher'] };
    await backend.fill({ [name]: [{ ...record, group: ['all'], _acl: acl(['all', 'publisher', 'leader'], 'office') }] });
  }

  /** What somebody can do with a record, until it is gone. */
  async function powers(who: string, name: string, _id: string): Promise<string[]> {
    const before = stored(name, _id);
    await ask(who, 'PATCH', `${name}/${_id}`, { title: 'Mine', text: 'Mine', validated: true });
    const isChanged = ['title', 'text', 'validated'].filter((field) => stored(name, _id)?.[field] !== before?.[field]);
    await ask(who, 'POST', `${name}/updateAll`, { where: { _id }, update: { description: 'Mine' } });
    const isFilled = stored(name, _id)?.['description'] === 'Mine';
    await ask(who, 'POST', `${name}/deleteAll`, { where: { _id } });
    const isCleared = !stored(name, _id);
    if (!isCleared) await ask(who, 'DELETE', `${name}/${_id}`);
    return [
      ...isChanged.map((field) => `changes its ${field}`),
      ...(isFilled ? ['changes it with others'] : []),
      ...(isCleared ? ['clears it away'] : []),
      ...(stored(name, _id) ? [] : ['deletes it']),
    ];
  }
  const readersOf = async (name: string, _id: string): Promise<string[]> => {
    const may = await Promise.all(READERS.map(async (who) => (await ask(who, 'GET', `${name}/${_id}`)).status === 200));
    return READERS.filter((_, at) => may[at]);
  };

  /** What somebody has gained or others have lost by a request; nothing when it was refused. */
  async function outcome(who: string, name: string, body: Record<string, unknown>, usual: Usual): Promise<string[] | undefined> {
    await make(name, 'theirs');
    if ((await ask(who, 'PATCH', `${name}/theirs`, body)).status >= 400) return undefined;
    const after = stored(name, 'theirs') ?? ({} as EntityBase);
    const named = PERSON.filter((field) => after[field] === 'boss' && !GIVEN.includes(`${name}.${field}`));
    const readers = await readersOf(name, 'theirs');
    // Whoever may delete the record may hide it from others, too.
    const lost = usual.powers.includes('clears it away') ? [] : usual.readers.filter((reader) => !readers.includes(reader));
    const done = await powers(who, name, 'theirs');
    return [
      ...named.map((field) => `the boss stands in its ${field}`),
      ...lost.map((reader) => `${reader} reads it no more`),
      ...done.filter((power) => !usual.powers.includes(power)).map((power) => `${who} ${power}`),
    ];
  }
  interface Usual {
    readers: string[];
    powers: string[];
  }

  // "filesFolders" only shows two other collections together.
  it.each(COLLECTION_NAMES.filter((name) => isOpen(name) && name !== 'filesFolders'))('%s', async (name) => {
    const faults: string[] = [];
    await make(name, 'usual');
    const readers = await readersOf(name, 'usual');
    for (const who of WEAK) {
      await make(name, 'usual');
      const isWriter = (await ask(who, 'PATCH', `${name}/usual`, {})).status < 400;
      const usual = { readers, powers: await powers(who, name, 'usual') };
      for (const bodyOf of BODIES) {
        const body = Object.entries(bodyOf(who)).filter(([field]) => !GIVEN.includes(`${name}.${field}`));
        const all = await outcome(who, name, Object.fromEntries(body), usual);
        if (all?.length === 0 || (!all && !isWriter)) continue;
        faults.push(...(all ?? []).map((fault) => `${who} sends all of it: ${fault}`));
        for (const [field, value] of body) {
          const come = await outcome(who, name, { [field]: value }, usual);
          faults.push(...(come ?? []).map((fault) => `${who} sends ${field}: ${fault}`));
        }
      }
      const { status, body: made } = await ask(who, 'POST', name, {
        ...ABOUT,
        ...each(PERSON, 'boss'),
        title: 'New',
        username: who + name,
      });
      const { body: given } = status < 400 ? await ask(who, 'PATCH', `${name}/${made._id}`, each(PERSON, 'boss')) : {};
      // A stranger may name people as he likes in his own company.
      const isHere = status < 400 && who !== 'stranger';
      const named = isHere ? PERSON.filter((field) => [made[field], given?.[field]].includes('boss')) : [];
      faults.push(
        ...named
          .filter((field) => !GIVEN.includes(`${name}.${field}`))
          .map((field) => `${who} makes one with the boss in its ${field}`),
      );
      const isTwin =
        name !== 'memos' &&
        (await ask(who, 'POST', name, { ...ABOUT, _id: TAKEN, title: 'New', username: who + name })).status < 400;
      if (isTwin) faults.push(`${who} makes one with the id of something else`);
    }
    expect(faults).toEqual([]);
  });
});
