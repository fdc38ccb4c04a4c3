/** Finds records by words, wherever in the record people have written them. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, ProcedureTable } from '../backend';
import { isBattle } from '../features/learning/stakes';
import { sayTo } from '../outbox/dictionary';
import { textOf } from '../query/values';
import { rightsOf } from '../rights/collection-rights';
import { checkShape } from '../http/shapes';
import { inTurns, type Work } from '../work/turns';
import { knownCollection, matching } from './matches';

const DEFAULT_LIMIT = 20;
const TITLES = ['title', 'name', 'username', 'firstName', 'lastName', '_filename'];
const SNIPPET = 60;
/** What somebody searches for. Each word is looked for in all that people have written, however long it is. */
const [MOST_LETTERS, MOST_WORDS] = [200, 20];

export const textSearch = {
  textSearch: async (params, { backend, caller }) => {
    checkShape(params, { query: 'text', collectionNames: 'texts', limit: 'number?' });
    const query = params.query.trim().slice(0, MOST_LETTERS).toLowerCase();
    const words = [...new Set(query.split(/\s+/).filter(Boolean))].slice(0, MOST_WORDS);
    const results: Record<string, unknown> = {};
    for (const name of new Set(params.collectionNames)) {
      const found = words.length ? await inTurns(searching(backend.database, caller, name, words)) : [];
      const page = found.slice(0, params.limit && params.limit > 0 ? params.limit : DEFAULT_LIMIT);
      const isFiles = knownCollection(name).base === 'files';
      results[name] = isFiles ? { files: page, fileIds: page.map((file) => highlighted(file, words[0] ?? '')) } : page;
    }
    return { results };
  },
} satisfies ProcedureTable;

/** Records with the words in their title come first, then the latest. */
function* searching(database: Database, caller: Caller, name: string, words: string[]): Work<EntityBase[]> {
  const say = sayTo(database, caller);
  const hits: { record: EntityBase; isTitle: boolean; time: number }[] = [];
  const { base } = knownCollection(name);
  const [{ isHidden }, isOfFiles] = [rightsOf(base), base === 'files'];
  for (const record of yield* matching(database, caller, name, {})) {
    yield;
    // Administrators may read such a record, but nobody has published it yet.
    if (isHidden?.(record) && record['userRef'] !== caller.userId) continue;
    // Attachments are found with what they belong to.
    if (isOfFiles && !['document', 'all'].includes(textOf(record['origin']))) continue;
    // Duels are plans, too, but nobody searches for them.
    if (isBattle(record)) continue;
    const text = Object.entries(record).flatMap(([field, value]) => (isReadable(field) ? wordsOf(value).map(say) : []));
    const all = text.join('\n').toLowerCase();
    if (!words.every((word) => all.includes(word))) continue;
    const title = TITLES.map((field) => say(textOf(record[field])))
      .join(' ')
      .toLowerCase();
    hits.push({ record, isTitle: words.every((word) => title.includes(word)), time: new Date(record._lmt ?? 0).getTime() });
  }
  return hits.sort((a, b) => Number(b.isTitle) - Number(a.isTitle) || b.time - a.time).map(({ record }) => record);
}

const isReadable = (field: string) => (!field.startsWith('_') || field === '_filename') && !field.endsWith('Ref');
const isAddress = (text: string) => /^(https?|data):/.test(text);

function wordsOf(value: unknown): string[] {
  if (typeof value === 'string') return isAddress(value) ? [] : [value];
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];
}

function highlighted(file: EntityBase, word: string) {
  const highlight = ['description', 'text', 'content'].flatMap((field) => {
    const text = textOf(file[field]);
    const at = text.toLowerCase().indexOf(word);
    return at < 0 ? [] : text.slice(Math.max(0, at - SNIPPET), at + word.length + SNIPPET);
  });
  return { objectId: file._id, highlight };
}
