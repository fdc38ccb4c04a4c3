/** Texts of tasks, contacts and notes on a store's desk. */
import type { DemoTenant } from '../../backend';

interface Desk {
  /**
   * All values go by position. The due day is relative, so no date is fixed here: 0 is the day
   * itself, 5 lies five days ahead, and -1 is already a day late. An open task leaves the last
   * value out, because the type allows true there but not false.
   */
  tasks: [list: string, title: string, description: string, dueInDays: number, done?: true][];
  /**
   * All five values are strings, so the compiler does not notice when two of them change places.
   * Keep the order of the labels.
   */
  contacts: [firstName: string, lastName: string, company: string, note: string, tag: string][];
  notes: string[];
}

/**
 * A list exists only through the name that its tasks repeat: three say Store, two Team and two
 * Head office. A name spelled differently would count as a list of its own.
 */
const marigold: Desk = {
  tasks: [
    ['Store', 'Order till rolls', 'Two boxes, the narrow ones.', 1],
    ['Store', 'Call the baker about Sunday', 'Ten more loaves than last week.', 0],
    ['Store', 'Water the plants by the door', '', 0, true],
    ['Team', 'Plan the holidays', 'Everybody has sent their weeks.', 5],
    ['Team', 'First-aid course: who goes?', 'Two people, in the morning.', 9],
    ['Head office', 'Send the photos of the new shelf', '', 2],
    ['Head office', 'Check the price list', 'Page 4 still shows the old oil.', -1],
  ],
  contacts: [
    ['Jeanne', 'Arnoux', 'Boulangerie Arnoux', 'Delivers at 6:30; the dog is friendly.', 'supplier'],
    ['Marc', 'Delaunay', 'Froid Service', 'Fridges. Answers at night too.', 'repairs'],
    ['Sonia', 'Belkacem', 'Les Ruchers du Pilat', 'Honey and candles.', 'supplier'],
    ['Philippe', 'Hardy', 'Hardy Vitrages', 'Windows and locks.', 'repairs'],
    ['Clémence', 'Vial', 'Association des commerçants', 'Market days and street lights.', 'neighbours'],
  ],
  notes: [
    'The street is closed on the first Sunday of the month. Deliveries come to the back door.',
    'Customers ask for gluten-free bread about twice a day.',
    'The lamp above the scales flickers. Reported.',
  ],
};

const quill: Desk = {
  tasks: [
    ['Shop', 'Call customers whose books are in', 'The list lies by the phone.', 0],
    ['Shop', 'Order blue bags', 'Large ones only.', 2],
    ['Shop', 'Wind the clock', '', 0, true],
    ['Events', 'Chairs for Thursday', 'Forty, the church lends them.', 3],
    ['Events', 'Poster for the story hour', 'With the snail.', 6],
    ['Head office', 'Count the signed copies', '', -1],
  ],
  contacts: [
    ['Margaret', 'Loxley', 'Loxley Wholesale', 'Orders before noon come the next day.', 'supplier'],
    ['Tom', 'Ashdown', 'Ashdown Joinery', 'Built the shelves; knows every screw.', 'repairs'],
    ['Ifeoma', 'Bright', 'Primary school', 'Brings a class every other Tuesday.', 'schools'],
    ['Callum', 'Reeve', 'Reeve & Daughter Printing', 'Posters within the hour.', 'supplier'],
  ],
  notes: [
    'The window gets the sun until eleven: no old covers there.',
    'Two readers asked for large print this week.',
    'The back door sticks when it rains.',
  ],
};

/**
 * Every edition other than 'tolvarin' gets quill, without an error. The result is the constant
 * itself and not a copy, so a caller that sorts or changes it changes it for later calls, too.
 */
export const deskOf = (edition: DemoTenant['edition']): Desk => (edition === 'tolvarin' ? marigold : quill);
