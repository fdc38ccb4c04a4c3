/*
 * Builds made-up cards and registers four settings of the board: by stored columns, by an answer
 * with large cards, read-only, and with a thousand cards. Each setting goes through board(), which
 * makes new cards and takes only what differs, so columns, fields and the locked card3 are the
 * same in all four.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import { examples } from '@design-system/testing/examples';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import './zux-kanban';

const COLUMNS = [
  { _id: 'a', title: 'To do', color: 'accent' },
  { _id: 'b', title: 'In progress', color: 'info' },
  { _id: 'c', title: 'To check', color: 'warning' },
  { _id: 'd', title: 'Done', color: 'success' },
];
const TITLES = [
  'Order oak leaves and string lights',
  'Print the price cards in large type',
  'Brief the Saturday teams',
  'Measure the windows',
];
const PEOPLE = [
  { _id: 'u1', firstName: 'Samira', lastName: 'Belkacem' },
  { _id: 'u2', firstName: 'Victor', lastName: 'Rousseau' },
];
const FIELDS: FormField[] = [
  { name: 'size', type: FormFieldType.select, title: 'Size', values: ['Small', 'Large'], showInCard: true },
  { name: 'ready', type: FormFieldType.toggle, title: 'Ready' },
];

/**
 * All values follow from the position, so each call gives equal cards. (at * 7) % 5 runs 0, 2, 4,
 * 1, 3 for the first five cards. COLUMNS has no index 4, so card2 and card7 get no column id and
 * show how a lost card is placed.
 */
const cards = (count: number): GridItem[] =>
  Array.from({ length: count }, (_, at) => ({
    _id: `card${at}`,
    kanbanColumnId: COLUMNS[(at * 7) % 5]?._id,
    user: PEOPLE[at % 2],
    userRef: PEOPLE[at % 2]._id,
    size: [undefined, 'Small', 'Large'][at % 3],
    mission: { _id: `m${at}`, title: TITLES[at % 4], uniqueKeySuffix: at + 1 },
    missiondescription: { uniqueKeyPrefix: 'AW' },
  }));

interface Look {
  readonly?: boolean;
  columnField?: string;
  displaySize?: string;
}

const board = (count: number, { readonly = false, columnField, displaySize }: Look = {}) => html`
  <zux-kanban
    entityType="missiondatas"
    .columns=${COLUMNS}
    .items=${cards(count)}
    .boardFields=${FIELDS}
    .readonly=${readonly}
    .columnField=${columnField}
    .displaySize=${displaySize}
    .lockedIds=${['card3']}
  ></zux-kanban>
`;

export default examples('zux-kanban', {
  'A board of a team': () => board(14),
  'Large cards, by an answer': () => board(6, { columnField: 'size', displaySize: 'large' }),
  'Only to read': () => board(5, { readonly: true }),
  'A thousand cards': () => board(1000),
});
