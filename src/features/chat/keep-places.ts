/**
 * People who are read again stay where they were: a finger that aims at one of them would else meet another. Somebody new
 * takes the place of somebody who is no longer among them, or the last one.
 */
export function keepPlaces<Item extends { user: { _id: string } }>(known: readonly Item[], found: readonly Item[]): Item[] {
  const isSame = (one: Item) => (other: Item) => one.user._id === other.user._id;
  const added = found.filter((item) => !known.some(isSame(item)));
  return [...known.flatMap((item) => found.find(isSame(item)) ?? added.shift() ?? []), ...added];
}
