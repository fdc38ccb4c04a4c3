/**
 * Lists of people that are read again keep everybody in his place, so that a tap does not hit another person. A new person
 * takes the place of somebody who is gone from the list, or the last one.
 */
export function keepPlaces<Item extends { user: { _id: string } }>(known: readonly Item[], found: readonly Item[]): Item[] {
  const isSame = (one: Item) => (other: Item) => one.user._id === other.user._id;
  const added = found.filter((item) => !known.some(isSame(item)));
  return [...known.flatMap((item) => found.find(isSame(item)) ?? added.shift() ?? []), ...added];
}
