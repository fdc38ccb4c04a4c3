/*
 * Calls cardFor with made-up views and checks the plain description it returns: the entry, the
 * classes and the listeners of a card. Before each test an app is mounted and given a session, and
 * the shared emit mock is emptied. The helper cardOf then puts a host into that app, fills in a
 * whole view and hands back the card. Listeners are called directly with events made by hand, so
 * the card elements themselves are not drawn.
 */
import { html } from 'lit';
import '../foundation/components/zux-app';
import { addToDate } from '@helpers/dates';
import type { HostBridge } from '@helpers/host-bridge';
import { mount, unmountAll } from '../testing/mount';
import type { EntityView } from './card-view';
import { cardFor } from './other-cards';

/**
 * One mock serves the hosts of all tests, so its calls would pile up from test to test if it were
 * not cleared before each.
 */
const emit = vi.fn();
let app: HTMLElement & HostBridge;
beforeEach(async () => {
  emit.mockClear();
  app = await mount(html`
    <zux-app></zux-app>
  `);
  // The post test uses the same id as userRef, to make a post one of the viewer's own.
  app.getSession = () => ({ userId: 'me' });
});
afterEach(unmountAll);

/**
 * The host joins the app before the card is built, as builders receive it in the view. The given
 * view is spread last, so a test can replace any default.
 */
function cardOf(displayType: string, entityType: string, item: object, view: Partial<EntityView> = {}) {
  const host = Object.assign(document.createElement('div'), { emit });
  app.append(host);
  const card = cardFor(displayType)({
    item: item as EntityView['item'],
    entityType,
    host,
    classes: new Set<string>(),
    index: 0,
    offers: {},
    isGridCell: false,
    profileSummary: false,
    selected: false,
    useCellOverlay: false,
    ...view,
  });
  // A Card may return something without a tag. Such a result becomes undefined, which lets the
  // tests read properties and listeners without a cast.
  return card && 'tag' in card ? card : undefined;
}

/**
 * Counted from the moment of the run, so that it stays in the future.
 */
const tomorrow = addToDate(new Date(), 'day', 1);
const workflow = { steps: [{ _id: 'a' }, { _id: 'b' }] };
/**
 * The state points to the second of two steps, for which the colour row expects a progress of 50.
 * The prefix WIN and the suffix 7 make the reference WIN-7, and the icon zu-image is expected as
 * image.
 */
const mission = {
  title: 'Window',
  hasWorkflow: true,
  workflowState: { stepId: 'b' },
  uniqueKeySuffix: 7,
  owner: { firstName: 'Ada' },
  description: { processIcon: 'zu-image', color: '#123456', uniqueKeyPrefix: 'WIN', workflow },
};

// A row holds the display type, the entity type, the record and the part of the entry that must be
// there. Keys that are not listed are not compared: the course without a plan, with its empty
// expectation, only has to yield an entry at all. The last row takes a display type that has no
// card of its own and gets the entry of a list row.
it.each([
  ['card-kanban', 'missions', mission, { title: 'Window', reference: 'WIN-7', user: { firstName: 'Ada' } }],
  ['card-list-color', 'missions', mission, { heading: 'Window', iconTopLeft: 'image', color: '#123456', progress: 50 }],
  [
    'card-plan',
    'plans',
    { title: 'Cheese', archived: true },
    { heading: 'Cheese', tagElements: [{ innerHTML: 'ARCHIVED', color: 'stable' }] },
  ],
  [
    'card-image',
    'plans',
    { title: 'Cheese', icon: { _downloadURL: 'https://a.example/i.png' } },
    { imgSrc: 'https://a.example/i.png' },
  ],
  [
    'card-sticky',
    'courses',
    { plan: { title: 'Cheese', timeConstraintMode: 'calendar', availableFrom: tomorrow } },
    { isLocked: true },
  ],
  [
    'card-sticky',
    'courses',
    { plan: { title: 'Cheese', timeConstraintMode: 'timeperiod', availableAfter: 5 } },
    { isLocked: false },
  ],
  ['card-sticky', 'courses', {}, {}],
  ['card-course', 'courses', { plan: { title: 'Cheese' }, earnedPoints: 3 }, { earnedPoints: 3, isLocked: false }],
  [
    'card-feed',
    'photos',
    { value: 'https://a.example/i.png', user: { email: 'a@b.c' } },
    { mediaSrc: ['https://a.example/i.png'], subheadings: ['a@b.c'] },
  ],
  ['unheard-of', 'missions', { title: 'Window' }, { heading: 'Window' }],
])('gives "%s" what it shows of "%s"', (displayType, entityType, item, entry) => {
  // A missing card or entry gives undefined, which toMatchObject rejects, so no row can pass by
  // yielding nothing.
  expect(cardOf(displayType, entityType, item)?.properties['entry']).toMatchObject(entry);
});

it('marks a post that has to be read, or comes later', () => {
  const post = { description: 'Hello', requireReadReceipts: true, userRef: 'you', postType: 'schedule', startDate: tomorrow };
  const badges = (item: object) => cardOf('card-sticky', 'feeds', item)?.properties['entry'];
  expect(badges(post)).toMatchObject({ mediaBadges: [{ text: 'TOREAD' }, { icon: 'calendar' }] });
  // Arrays must agree in length here, so the empty list means that no badge is left once both the
  // author and the start are replaced.
  expect(badges({ ...post, userRef: 'me', startDate: '2026-01-01' })).toMatchObject({ mediaBadges: [] });
});

it('tells which part of a medium was tapped, and not the list behind', () => {
  const listeners = cardOf('card-media', 'photos', { value: 'https://a.example/i.png' })?.listeners;
  // The same event goes to both listeners, so the count of 2 means that each of them stopped it
  // once.
  const event = new CustomEvent('click');
  const stopped = vi.spyOn(event, 'stopPropagation');
  listeners?.['checkboxClicked']?.(event);
  listeners?.['click']?.(event);
  expect([emit.mock.calls, stopped.mock.calls.length]).toEqual([
    [
      ['mediaSelected', true],
      ['mediaSelected', false],
    ],
    2,
  ]);
});

it('runs the chosen action of a template on it', () => {
  const action = cardOf('card-template', 'templates', { title: 'Audit' })?.listeners?.['action'];
  const handler = vi.fn();
  // The event brings the function to run as its detail. It has to receive the record, while a
  // detail that is no function is passed over without an error.
  action?.(new CustomEvent('action', { detail: handler }));
  action?.(new CustomEvent('action', { detail: 'nothing to run' }));
  expect(handler.mock.calls).toEqual([[{ title: 'Audit' }]]);
});

it('fills the words of a notification, and marks a new one', () => {
  // There are no params on the item itself, so those under data fill the title: "Hello %{name}"
  // becomes "Hello Ada".
  const item = { title: 'Hello %{name}', body: 'Now', data: { customParams: { name: 'Ada' } } };
  expect(cardOf('card-notification', 'notifications', item)).toMatchObject({
    classes: 'unread',
    properties: { notificationTitle: 'Hello Ada' },
  });
  expect(cardOf('card-notification', 'notifications', { ...item, isViewedByMe: true })?.classes).toBe('');
});
