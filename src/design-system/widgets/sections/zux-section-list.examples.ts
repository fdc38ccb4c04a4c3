/*
 * Hands `examples` three uses of the section list: for an owner with columns and actions, with a
 * first section that can't be moved, and for a viewer. The sections come from functions, so each
 * call gives new arrays; the list changes its arrays in place when something is moved.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { Section } from './section-list-types';
import './zux-section-list';

/**
 * The three columns stand in the order of the last three `headers`: kind, points, duration.
 */
const lesson = (title: string, text: string, points: number, duration: string) => ({
  title,
  text,
  columns: [
    { icon: 'lesson', value: 'Quiz' },
    { icon: 'star', value: points },
    { icon: 'recent', value: duration },
  ],
});
const lessons = (): Section[] => [
  {
    uid: '1',
    title: 'Welcome',
    items: [
      lesson('Our <b>story</b>', 'Where we come from', 10, '5 min'),
      lesson('The first day', 'What to bring, whom to ask', 20, '12 min'),
      lesson('Safety in the store room', 'Ladders, knives, exits', 30, '8 min'),
    ],
  },
  { uid: '2', title: 'At the till', items: [lesson('Cash and cards', 'The till from opening to closing', 25, '15 min')] },
  { uid: '3', title: 'For later', items: [] },
];
/**
 * The first section has no `uid`, so the list knows it by its title. `isSortable: false` takes
 * away its grip, and `hasActions: false` its menu.
 */
const people = (): Section[] => [
  {
    title: 'Backlog',
    isSortable: false,
    hasActions: false,
    items: ['Ana Costa', 'Ben Okafor'].map((name) => ({
      user: { _id: name, firstName: name.split(' ')[0], lastName: name.split(' ')[1] },
    })),
  },
  { uid: 'a', title: 'Lyon', items: [{ title: 'Order baskets', text: 'Before Friday' }] },
];
const actions = [{ text: 'Edit', handler: () => undefined }];

export default examples('zux-section-list', {
  'Lessons of a course': () => html`
    <zux-section-list
      isOwner
      icon="folder"
      countSuffix="lessons"
      .headers=${['Lessons', 'Kind', 'Points', 'Duration']}
      .sections=${lessons()}
      .itemActions=${actions}
    ></zux-section-list>
  `,
  'The first section keeps its place': () => html`
    <zux-section-list disableBatchActions .sections=${people()} .itemActions=${actions}></zux-section-list>
  `,
  'For those who only look': () => html`
    <zux-section-list isReadonly isViewer countSuffix="lessons" .sections=${lessons().slice(1, 2)}></zux-section-list>
  `,
});
