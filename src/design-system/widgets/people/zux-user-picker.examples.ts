/*
 * Shows zux-user-picker in both layouts: with the filter button before the people and, with
 * usePlusIcon, with small pictures and the plus button after them.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-user-picker';

/**
 * Léa isn't in this list; the picker puts her in front, giving Léa, Karim, Sofia and Tom.
 */
const people = [
  { _id: '2', firstName: 'Karim', lastName: 'Benali' },
  { _id: '3', firstName: 'Sofia', lastName: 'Rossi' },
  { _id: '4', firstName: 'Tom', lastName: 'Weber' },
];
const lea = { _id: '1', firstName: 'Léa', lastName: 'Moreau' };

export default examples('zux-user-picker', {
  'Whose day is shown': () => html`
    <zux-user-picker .currentUser=${lea} .usersList=${people}></zux-user-picker>
  `,
  'In little room': () => html`
    <zux-user-picker usePlusIcon .currentUser=${lea} .usersList=${people}></zux-user-picker>
  `,
});
