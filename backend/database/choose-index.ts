/** Chooses the indexes by which a query reads the fewest records. `indexes.ts` says which there are. */
import type { Where } from '@contract/wire';
import { choicesOf, earliestIn, mayFit, conditionsOf, wantedTexts } from '../query/wanted';
import type { Work } from '../work/turns';
import type { Search } from './collection';
import { datesOf } from './times';
import { type Place, placesFor, placesOfReaders, TENANT, valuesIn, indexesOf } from './indexes';

/** A place, and the time from which on its entries count. */
export type Stretch = readonly [...place: Place, since: number];

/** The states in which each company has records. */
export type States = ReadonlyMap<string, ReadonlySet<string>>;

/**
 * The most places that are compared for one query, which takes a fifth of a second. An index in which it would have to look at more is left
 * out.
 */
const MOST_COMPARED = 20_000;
/** … and so many in one step. */
const AT_ONCE = 64;

/** What the conditions around a part say: the texts wanted in a field, the states, the earliest time. */
interface Known {
  texts: ReadonlyMap<string, readonly string[]>;
  states: readonly string[];
  since: number;
}

/** The stretches that together lead to every record that may fit, and how many they lead to. */
export function* chooseIndexes(
  base: string,
  { where, tenantId, readers }: Search,
  tenants: States,
  countOf: (stretch: Stretch) => number,
): Work<{ indexes: Stretch[]; length: number }, undefined> {
  const counts = new Map<string, number>();
  function* lengthOf(stretches: readonly Stretch[]): Work<number, undefined> {
    let sum = 0;
    for (const stretch of stretches) {
      const name = stretch.join('\n');
      const count = counts.get(name) ?? countOf(stretch);
      if (counts.set(name, count).size % AT_ONCE === 0) yield;
      sum += count;
    }
    return sum;
  }
  let left = MOST_COMPARED;
  const fits = (count: number): boolean => count <= left && (left -= count) >= 0;

  const indexes = indexesOf(base);
  const isTimed = (field: string): boolean => datesOf(base).includes(field);
  const fields = new Set(indexes.flat());
  function* choose(part: Where, known: Known): Work<Stretch[], undefined> {
    const states = known.states.filter((state) => mayFit(part, (field) => valuesIn(base, state, field)));
    const since = Math.max(known.since, earliestIn(part, isTimed));
    const parts = conditionsOf(part);
    const texts = new Map(known.texts);
    for (const field of fields) {
      for (const one of parts) {
        const wanted = wantedTexts(one, field);
        if (wanted && wanted.length < (texts.get(field)?.length ?? Infinity)) texts.set(field, wanted);
      }
    }
    const through = (places: readonly Place[]): Stretch[] => places.map((place) => [...place, since]);
    const direct = indexes.flatMap((index) => {
      const wanted = index.flatMap((field) => [texts.get(field) ?? []]);
      if (!index.every((field) => texts.has(field))) return [];
      const count = wanted.reduce((product, some) => product * some.length, states.length);
      // The index of companies is never left out, so that there is always one.
      return index === indexes[0] || fits(count) ? [through(placesFor(index, wanted, states))] : [];
    });
    const ofReaders = readers && fits(readers.length * states.length) ? [through(placesOfReaders(readers, states))] : [];
    const choices = [...direct, ...ofReaders];
    for (const some of parts.map(choicesOf)) {
      const parted: Stretch[] = [];
      for (const one of some) for (const stretch of yield* choose(one, { texts, states, since })) parted.push(stretch);
      if (some.length) choices.push(distinct(parted));
    }
    let shortest = { indexes: choices[0]!, length: Infinity };
    for (const stretches of choices) {
      const length = yield* lengthOf(stretches);
      if (length < shortest.length) shortest = { indexes: stretches, length };
    }
    return shortest.indexes;
  }
  const companies = tenantId === undefined ? [...tenants.keys()] : [tenantId];
  const states = [...new Set(companies.flatMap((id) => [...(tenants.get(id) ?? [])]))];
  const chosen = yield* choose(where ?? {}, { texts: new Map([[TENANT, companies]]), states, since: 0 });
  return { indexes: chosen, length: yield* lengthOf(chosen) };
}

/** Each place once, with the earliest of its times: otherwise its records would come twice. */
function distinct(stretches: readonly Stretch[]): Stretch[] {
  const earliest = new Map<string, Stretch>();
  for (const stretch of stretches) {
    const [index, value, state, since] = stretch;
    const name = [index, value, state].join('\n');
    if (since < (earliest.get(name)?.[3] ?? Infinity)) earliest.set(name, stretch);
  }
  return [...earliest.values()];
}
