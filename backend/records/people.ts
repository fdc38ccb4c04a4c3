/**
 * Records hold copies of people, so that lists and charts need not look these up. Names and pictures are always set here: each copy,
 * however deep in the record, is made from the reference beside it, or from its own id.
 */
import { PERSONAL_FIELDS } from '@contract/personal-fields';
import { isPerson } from '@contract/relations';
import type { EntityBase } from '@contract/wire';
import { archiveName } from '../database/names';
import { nameOfUser } from '../features/missions/mission-rights';
import { isObject } from '../query/paths';
import { likenessOf } from '../query/values';
import { readTest } from '../rights/rights';
import { businessCard } from '../rights/visible-part';
import type { Entry } from './entry';
import { recordsWithin } from './records-within';

type Part = Record<string, unknown>;

const LOOKS = ['firstName', 'lastName', 'username', 'imageData'];
const isCopy = (value: unknown): value is Part => isObject(value) && LOOKS.some((name) => name in value);
const ROWS = 'custommodelinstances';
const ANSWERS = [ROWS, 'missiondatas'];
/** "ownerDisplayName" stands beside "ownerRef", and "validatedBy" beside "validatedByRef". */
const NAME = /^(\w+)[Dd]isplay[Nn]ame$|^(\w+By)$/;

/** The user who has taken over a task, which belonged to nobody, by ticking it. */
function markedBy({ user }: Part): Part | undefined {
  return isObject(user) && user['selfAssigned'] === true && isObject(user['value']) ? user['value'] : undefined;
}

const keyOf = (...parts: unknown[]): string => JSON.stringify(parts.map(String));

/** What a record has said of people so far, to compare with what is sent now. */
class Former {
  readonly copies = new Map<unknown, Part>();
  private readonly names = new Set<string>();
  private readonly marks = new Set<string>();

  constructor(before: unknown) {
    for (const part of recordsWithin(before)) {
      if (isCopy(part) && !this.copies.has(part['_id'])) this.copies.set(part['_id'], part);
      const person = markedBy(part);
      if (person) this.marks.add(keyOf(person['_id'], likenessOf(part['finished'])));
      for (const [name, value] of Object.entries(part)) {
        const [, displayed, by] = (typeof value === 'string' && NAME.exec(name)) || [];
        if (displayed ?? by) this.names.add(keyOf(name, value, part[`${displayed ?? by}Ref`]));
      }
    }
  }

  hasName(name: string, value: unknown, id: unknown): boolean {
    return this.names.has(keyOf(name, value, id));
  }

  hasMark(person: Part, finished: unknown): boolean {
    return this.marks.has(keyOf(person['_id'], likenessOf(finished)));
  }
}

export function namePeople({ database, caller, collectionName, record, before }: Entry): void {
  let hasAnswers = false;
  let known: Former | undefined;
  const former = (): Former => (known ??= new Former(before));

  const find = (id: unknown): EntityBase | undefined => {
    const [user] = ['user', archiveName('user')].flatMap((name) => database.collection(name).get(String(id)) ?? []);
    return user && (user._id === caller.userId || user._tenantRef === caller.tenantId) ? user : undefined;
  };

  const looksOf = (copy: Part, id: unknown, isMeant: boolean): unknown => {
    const user = find(id);
    if (!user) return isMeant ? former().copies.get(id) : inside(copy);
    const others = Object.entries(copy).filter(([name, value]) =>
      name === 'username' ? value === user[name] : !hasAnswers && ![...LOOKS, ...PERSONAL_FIELDS].includes(name),
    );
    return { ...Object.fromEntries(others), ...businessCard(user) };
  };

  const nameOf = (id: unknown, name: string, value: unknown): unknown => {
    const user = find(id);
    // Somebody who has left since keeps the name that stood there.
    if (!user) return former().hasName(name, value, id) ? value : undefined;
    // If the caller may not read a colleague, he only gets what is on a business card.
    const isOpen = user._id === caller.userId || readTest(database, caller, 'user')(user);
    return nameOfUser(isOpen ? user : businessCard(user)) || undefined;
  };

  const named = (part: Part, name: string, value: unknown): unknown => {
    const isTop = part === record;
    const [, displayed, by] = (typeof value === 'string' && NAME.exec(name)) || [];
    const who = displayed ?? by ?? name.replace(/User$/, '');
    const reference = part[`${who}Ref`] ?? (isTop && who === 'creator' ? (record as EntityBase)._acl?.creator : undefined);
    // Stores and products have pictures, too, and so look like copies of people: the name of the field tells whether a person is meant.
    if (isCopy(value)) {
      // In a row of a dataset, a field of this name may be the answer to a question.
      const isAnswer = isTop && collectionName === ROWS && reference === undefined;
      const isMeant = !isAnswer && (isPerson(who) || (who.endsWith('By') && reference !== undefined));
      return looksOf(value, isTop && isMeant ? reference : (reference ?? value['_id']), isMeant);
    }
    return (displayed ?? by) && (isPerson(who) || reference !== undefined) ? nameOf(reference, name, value) : inside(value);
  };

  /** A task ticked by the caller bears his own name: nobody ticks in another's name. */
  const signed = (task: Part): Part => {
    const person = markedBy(task);
    if (!person || person['_id'] === caller.userId || former().hasMark(person, task['finished'])) return task;
    const me = find(caller.userId);
    return { ...task, user: me && { selfAssigned: true, value: businessCard(me) } };
  };

  const inside = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map((each) => (isCopy(each) ? looksOf(each, each['_id'], false) : inside(each)));
    if (!isObject(value)) return value;
    const part = signed(value);
    return Object.fromEntries(Object.entries(part).map(([name, each]) => [name, named(part, name, each)]));
  };

  for (const [name, value] of Object.entries(record)) {
    // Answers keep fewer fields of people: whoever has made the form reads them, and they may come from the session of whoever answers.
    hasAnswers = ANSWERS.includes(collectionName) || name === 'serviceData';
    record[name] = named(record, name, value);
  }
}

/** The record without the names and pictures of these people, whose ids stay; nothing where it has none of them. */
export function withoutNames(record: EntityBase, people: ReadonlySet<unknown>): EntityBase | undefined {
  let isChanged = false;
  const forgotten = (part: Part, name: string, value: unknown): unknown => {
    const [, displayed, by] = (typeof value === 'string' && NAME.exec(name)) || [];
    const who = displayed ?? by ?? name.replace(/User$/, '');
    const id = part[`${who}Ref`] ?? (part === record && who === 'creator' ? record._acl?.creator : undefined);
    if (!people.has(isCopy(value) ? (value['_id'] ?? id) : (displayed ?? by) && id)) return inside(value);
    isChanged = true;
    return isObject(value) && value['_id'] ? { _id: value['_id'] } : undefined;
  };
  const inside = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map((each, at) => forgotten({}, String(at), each));
    if (!isObject(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([name, each]) => [name, forgotten(value, name, each)]));
  };
  const changed = inside(record) as EntityBase;
  return isChanged ? changed : undefined;
}
