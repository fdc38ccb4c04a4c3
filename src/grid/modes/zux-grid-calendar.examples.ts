/*
 * Shows the calendar with the same few missions in three ways: by people, with opening hours and
 * as a month. The dates are worked out from today, so that the entries stay near the present day.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-grid-calendar';

const today = new Date();
/**
 * A day outside the month rolls over into the one before or after, as `Date` does by itself.
 */
const at = (days: number, hour: number) => new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, hour);
const people = [
  { ownerRef: 'samir', ownerDisplayName: 'Samir Barbier', location: { title: 'Lyon Part-Dieu' } },
  { ownerRef: 'mei', ownerDisplayName: 'Mei Kerbrat', location: { title: 'Grenoble Centre' } },
];
/**
 * The index spreads them out: the first is two days ago at 9:00, the last in two days at 13:00.
 * The two people take turns.
 */
const missions = [
  'Store audit',
  'Winter window display',
  'Weekly cold-chain check',
  'Price labels, aisle 4',
  'Opening checklist',
].map((title, index) => ({
  _id: title,
  title,
  status: 'booked',
  duedate: at(index - 2, 9 + index),
  duration: 90,
  ...people[index % 2],
}));
const hours = { isOpen: true, periods: [{ from: '09:00', to: '19:00' }] };
const openingHours = { mon: hours, tue: hours, wed: hours, thu: hours, fri: hours, sat: hours, sun: { isOpen: false } };

export default examples('zux-grid-calendar', {
  'A week by people': () => html`
    <zux-grid-calendar .events=${missions} entityType="missions" dateField="duedate" showResourcesView></zux-grid-calendar>
  `,
  'With the hours of a store': () => html`
    <zux-grid-calendar .events=${missions} dateField="duedate" editable .openingHours=${openingHours}></zux-grid-calendar>
  `,
  'A month': () => html`
    <zux-grid-calendar .events=${missions} dateField="duedate" calendarDefaultView="month"></zux-grid-calendar>
  `,
});
