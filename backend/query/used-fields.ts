/** Which fields of its records a pipeline uses. A chart of a whole year goes through more records than fit into the memory. */
import { isObject } from './paths';

/** Whether a part of `$project` makes something; others leave fields out. */
const isMade = (part: unknown): boolean =>
  isObject(part) ? Object.keys(part).some((key) => key.startsWith('$')) : part !== 0 && part !== false;

/** The stages whose rows hold nothing but what they name. */
const makesAnew = (stage: Record<string, unknown>): boolean =>
  '$group' in stage || '$count' in stage || (isObject(stage['$project']) && Object.values(stage['$project']).some(isMade));

type Take = (text: string) => boolean;

/** Hands on each name and text within a value, until one is refused; `isKnown` tells which parts need no look. */
function everyText(value: unknown, take: Take, isKnown: (key: string, part: unknown) => boolean = () => false): boolean {
  if (typeof value === 'string') return take(value);
  if (Array.isArray(value)) return value.every((entry) => everyText(entry, take, isKnown));
  const parts = isObject(value) ? Object.entries(value) : [];
  return parts.every(([key, part]) => isKnown(key, part) || (take(key) && everyText(part, take, isKnown)));
}

const isWhole = (text: string): boolean => /^\$\$(ROOT|CURRENT)/.test(text);

/** Adds the field of a record that a text may mean. The whole record is refused. */
const addTo =
  (names: Set<string>): Take =>
  (text) => {
    names.add(text.replace(/^\$/, '').split('.')[0]!);
    return !isWhole(text);
  };

/** The names of the fields; nothing where whole records are answered. */
export function usedFields(pipeline: unknown): Set<string> | undefined {
  const stages = Array.isArray(pipeline) ? pipeline.filter(isObject) : [];
  const end = stages.findIndex(makesAnew);
  const names = new Set<string>(['_id']);
  return end >= 0 && everyText(stages.slice(0, end + 1), addTo(names)) ? names : undefined;
}

/** The same for the records that a lookup joins to the rows with which the `later` stages go on. */
export function usedOfJoined({ as, foreignField = [], pipeline = [] }: Record<string, unknown>, later: unknown[]) {
  const isMadeAnew = Array.isArray(pipeline) && pipeline.filter(isObject).some(makesAnew);
  const names = isMadeAnew ? usedFields(pipeline) : new Set<string>(['_id']);
  if (!names || !everyText(foreignField, addTo(names)) || isMadeAnew) return names;
  const stages = later.filter(isObject);
  const end = stages.findIndex(makesAnew);
  const list = `$${String(as)}`;
  const take: Take = (text) => {
    const path = text.startsWith('$') ? text : `$${text}`;
    if (path.startsWith(`${list}.`)) return addTo(names)(path.slice(list.length + 1));
    return path !== list && !list.startsWith(`${path}.`) && !isWhole(path);
  };
  /** Counting the joined records, or taking each of them for itself, needs none of their fields. */
  const isKnown = (key: string, part: unknown): boolean =>
    (key === '$size' && part === list) || (key === '$unwind' && (isObject(part) ? part['path'] : part) === list);
  return end >= 0 && everyText(pipeline, addTo(names)) && everyText(stages.slice(0, end + 1), take, isKnown) ? names : undefined;
}

const CHOOSING = ['$match', '$sort', '$skip', '$limit'];
/** Up to so many records are read whole, whatever their size. */
const MOST_CHOSEN = 5000;

/** The first stages of a pipeline that only choose a few whole records, with the fields by which they do; nothing where there are no such. */
export function choosingFew(pipeline: unknown): { stages: Record<string, unknown>[]; fields: Set<string> } | undefined {
  const all = Array.isArray(pipeline) ? pipeline.filter(isObject) : [];
  const end = all.findIndex((stage) => !CHOOSING.some((name) => name in stage));
  const stages = end < 0 ? all : all.slice(0, end);
  const fields = new Set<string>(['_id']);
  const isFew = stages.some(({ $limit }) => typeof $limit === 'number' && $limit <= MOST_CHOSEN);
  return isFew && everyText(stages, addTo(fields)) ? { stages, fields } : undefined;
}
