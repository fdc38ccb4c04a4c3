/*
 * Checks the order in which keepPlaces() returns people, with each list written as names between
 * spaces.
 */
import { keepPlaces } from './keep-places';

const people = (names: string) => names.split(' ').map((_id) => ({ user: { _id } }));

// In the second row Nadia is gone, so Léa gets the third place although she was found first.
it.each([
  ['Clara Samir Nadia', 'Nadia Clara Samir', 'Clara Samir Nadia'],
  ['Clara Samir Nadia', 'Léa Clara Samir', 'Clara Samir Léa'],
  ['Clara Samir Nadia', 'Nadia Clara', 'Clara Nadia'],
  ['Clara', 'Léa Tom Clara', 'Clara Léa Tom'],
])('%s, read again as %s, stand as %s', (known, found, expected) => {
  expect(keepPlaces(people(known), people(found))).toEqual(people(expected));
});
