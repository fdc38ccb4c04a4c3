/*
 * Checks with tables of rows how reminderFor fills a name and a number into a template, and
 * whether mayGiveRoles lets a set of own roles hand out others.
 */
import { mayGiveRoles } from '@contract/permissions';
import { reminderFor } from './late-learner.flows';

describe('The people of courses', () => {
  // A name of $1 must come out literally, not as a replacement pattern of String.replace.
  it.each([
    ['{{name}} , you have {{number}} to do', 'Ann', 2, 'Ann, you have 2 to do'],
    ['{{name}}, you have {{number}} to do', 'Ann', 2, 'Ann, you have 2 to do'],
    ['{{name}} is late: {{name}} ', 'Ann', 1, 'Annis late: {{name}} '],
    ['{{name}} , hello', undefined, undefined, ', hello'],
    ['{{name}} , $& {{number}}', '$1', 3, '$1, $& 3'],
  ])('are addressed by name: %s', (template, name, late, text) => expect(reminderFor(template, name, late)).toBe(text));

  it.each([
    [['manager', 'team'], ['team', 'store', 'aisle'], true],
    [['manager', 'team'], ['team', 'store', 'storemanager'], true],
    [['storemanager', 'team'], ['manager'], false],
    [['manager'], ['clientadmin'], false],
  ])('%o may give %o: %s', (own, given, isAllowed) => expect(mayGiveRoles(own, given)).toBe(isAllowed));
});
