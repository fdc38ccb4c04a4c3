/** Finds records by words, wherever in the record people have written them. */
import type { EntityBase } from '@contract/wire';
import { plainText, searchedText } from '@helpers/plain-text';
import { words } from '@helpers/words';
import type { Caller, Database, ProcedureTable } from '../backend';
import { isBattle } from '../features/learning/stakes';
import { sayTo } from '../outbox/dictionary';
import { forSearch, searchable } from '../query/search';
import { textOf } from '../query/values';
import { rightsOf } from '../rights/collection-rights';
import { readTest } from '../rights/rights';
import { visiblePart } from '../rights/visible-part';
import { inTurns, type Work } from '../work/turns';
import { Joiner } from './joiner';
import { knownCollection, reading } from './matches';

const [DEFAULT_LIMIT, MOST_HITS] = [20, 1000];
const TITLES = ['title', 'name', 'username', 'firstName', 'lastName', '_filename'];
/** In letters: further behind, no title is searched. */
const LONGEST_TITLE = 10_000;
const SNIPPET = 60;
/** Rows tell people of the same name apart by role and store, and missions of the same campaign by store. */
const NAMED = ['aclRole', 'location'].map((relation) => ({
  relation,
  scope: { fields: ['_id', 'title', 'address', 'imageData'] },
}));
/** What somebody searches for. Each word is looked for in all that people have written, however long it is. */
const [MOST_LETTERS, MOST_WORDS] = [200, 20];

export const textSearch = {
  textSearch: async (params, { backend, caller }) => {
    const query = searchedText(params.query.trim().slice(0, MOST_LETTERS));
    const wanted = [...new Set(query.split(/\s+/).filter(Boolean))].slice(0, MOST_WORDS);
    const most = params.limit && params.limit > 0 ? Math.min(params.limit, MOST_HITS) : DEFAULT_LIMIT;
    const results: Record<string, unknown> = {};
    for (const name of new Set(params.collectionNames)) {
      const page = wanted.length ? await inTurns(searching(backend.database, caller, name, wanted, most)) : [];
      const isFiles = knownCollection(name).base === 'files';
      results[name] = isFiles ? { files: page, fileIds: page.map((file) => highlighted(file, wanted[0] ?? '')) } : page;
    }
    return { results };
  },
} satisfies ProcedureTable;

interface Hit {
  record: EntityBase;
  isTitle: boolean;
  time: number;
}

/** Records with the words in their title come first, then the latest. No others are held, as there may be years of work. */
function* searching(database: Database, caller: Caller, name: string, wanted: string[], most: number): Work<EntityBase[]> {
  const find = sayTo(database, caller);
  const say = (text: string): string => words(find(text));
  const { base } = knownCollection(name);
  const plain = wanted.map(plainText);
  const [{ isHidden }, isOfFiles, boards] = [rightsOf(base), base === 'files', database.collection('missiondescriptions')];
  // It takes long to look through words, so rights come first. Of records that are cut down, only readable ones get here.
  const mayRead = visiblePart(database, caller, name) ? () => true : readTest(database, caller, base);
  const isFound = (record: EntityBase): boolean => {
    if (!mayRead(record)) return false;
    // Administrators may read such a record, but nobody has published it yet.
    if (isHidden?.(record) && record['userRef'] !== caller.userId) return false;
    // Attachments are found with what they belong to.
    if (isOfFiles && !['document', 'all'].includes(textOf(record['origin']))) return false;
    // Duels are plans, too, but nobody searches for them.
    if (isBattle(record)) return false;
    // An archived board disappears with all its cards.
    if (base === 'missions' && record['type'] === 'kanban' && !boards.get(String(record['descriptionRef']))) return false;
    const text = Object.entries(record).flatMap(([field, value]) =>
      isReadable(field) ? textsOf(value).map((each) => forSearch(each, say)) : [],
    );
    const all = searchable(text.join('\n'));
    return plain.every((word) => all.includes(word));
  };
  const hitOf = (record: EntityBase): Hit => {
    const title = plainText(TITLES.map((field) => say(textOf(record[field]).slice(0, LONGEST_TITLE))).join(' '));
    return { record, isTitle: plain.every((word) => title.includes(word)), time: new Date(record._lmt ?? 0).getTime() };
  };
  let best: Hit[] = [];
  yield* reading([database, caller, name, {}, isFound], (some) => {
    best = [...best, ...some.map(hitOf)].sort((a, b) => Number(b.isTitle) - Number(a.isTitle) || b.time - a.time).slice(0, most);
  });
  const joiner = new Joiner(database, caller);
  return best.map(({ record }) => joiner.join(record, NAMED));
}

const isReadable = (field: string) => (!field.startsWith('_') || field === '_filename') && !field.endsWith('Ref');
const isAddress = (text: string) => /^(https?|data):/.test(text);

function textsOf(value: unknown): string[] {
  if (typeof value === 'string') return isAddress(value) ? [] : [value];
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];
}

function highlighted(file: EntityBase, word: string) {
  const highlight = ['description', 'text', 'content'].flatMap((field) => {
    const text = words(textOf(file[field]));
    const at = searchedText(text).indexOf(word);
    return at < 0 ? [] : text.slice(Math.max(0, at - SNIPPET), at + word.length + SNIPPET);
  });
  return { objectId: file._id, highlight };
}
