/*
 * Draws each pair of display type and entity type in `CARDS` with three difficult records, and
 * checks that the expected card appears with content, without errors and without running a script
 * from the record. Every test mounts an app, gives it a session and only then mounts the entity
 * that brings the card. Errors reach the shared list `errors` through listeners on the window, so
 * those that no promise of the test reports count as well.
 */
import { html } from 'lit';
import '../foundation/components/zux-app';
import type { HostBridge } from '@helpers/host-bridge';
import { mount, settled, unmountAll } from '../testing/mount';
import './learning/zux-card-lesson';
import './list/zux-card-list-collapsible';
import './list/zux-card-list-color';
import './small/zux-card-cell';
import './small/zux-card-file';
import './small/zux-card-image';
import './small/zux-card-kanban';
import './small/zux-card-menu';
import './small/zux-card-notification';
import './small/zux-card-plan';
import './small/zux-card-template';
import './zux-entity';

// prettier-ignore
const CARDS: [displayType: string, entityType: string, tag: string][] = [
  ['card-list', 'lessons', 'zux-card-lesson'], ['card-map', 'locations', 'zux-card-list-collapsible'],
  ['card-list-color', 'missions', 'zux-card-list-color'], ['card-list-color', 'missiondescriptions', 'zux-card-list-color'],
  ['card-kanban', 'missions', 'zux-card-kanban'], ['card-plan', 'plans', 'zux-card-plan'], ['card-image', 'custommodels', 'zux-card-image'],
  ['card-cell', 'users', 'zux-card-cell'], ['card-cell', 'photos', 'zux-card-cell'], ['card-cell', 'anything', 'zux-card-cell'],
  ['card-menu', 'folders', 'zux-card-menu'], ['card-template', 'missiondescriptiontemplates', 'zux-card-template'],
  ['card-file', 'files', 'zux-card-file'], ['card-notification', 'notifications', 'zux-card-notification'],
];

// Markup with a script, put into every field of a record that cards read.
const EVIL = `"><img src=x onerror="window.hacked=1"><script>window.hacked=1</script>&lt;b&gt;`;
// prettier-ignore
const [TEXTS, LISTS, PARTS] = [
  ['title', 'name', 'firstName', 'lastName', 'text', 'address', 'description', 'body', '_filename', 'lessonType', 'type', 'priority', 'color'],
  ['tags', 'kpiData', 'users', 'infos', 'tagElements'],
  ['user', 'owner', 'location', 'missiondescription', 'mission', 'plan', 'data', 'aisle'],
];
const PICTURES = ['icon', 'processIcon', 'imageData', 'background', 'value', '_downloadURL', 'url'];

/**
 * Gives every name the same value: `['tags', 'users']` with null makes `{ tags: null, users: null
 * }`. An object passed as the value is shared by all the names, not copied.
 */
const recordOf = (names: string[], value: unknown): object => Object.fromEntries(names.map((name) => [name, value]));
const evil = { ...recordOf(TEXTS, EVIL), ...recordOf(PICTURES, 'javascript:window.hacked=1') };
/**
 * The keys complete the titles of the tests. The last check below also compares with "hostile
 * texts", so renaming that key means changing both.
 */
const RECORDS: Record<string, object> = {
  'nothing but an id': { _id: '1' },
  'nothing in its lists and parts': { _id: '1', ...recordOf([...TEXTS, ...LISTS, ...PARTS, ...PICTURES], null) },
  'hostile texts': {
    _id: '1',
    ...evil,
    ...recordOf(PARTS, { ...evil }),
    tags: [EVIL],
    kpiData: [{ category: EVIL, extraSymbol: EVIL }],
  },
};

const errors: unknown[] = [];
/**
 * A rejected promise carries its cause in `reason`, a thrown error in `error`. `preventDefault`
 * stops the browser's own report, as the test judges the list itself.
 */
const collect = (event: ErrorEvent | PromiseRejectionEvent): void => {
  event.preventDefault();
  errors.push('reason' in event ? event.reason : event.error);
};
beforeAll(() => {
  addEventListener('error', collect);
  addEventListener('unhandledrejection', collect);
});
afterAll(() => {
  removeEventListener('error', collect);
  removeEventListener('unhandledrejection', collect);
});
afterEach(unmountAll);

/**
 * `textContent` and `querySelectorAll` both stop at a shadow root, so this goes into each one and
 * calls itself on the children there. Style elements directly inside a root add no text.
 */
const insides = (element: Element): string =>
  [element, ...element.querySelectorAll('*')]
    .map((part) => (part.shadowRoot ? [...part.shadowRoot.children].map(insides).join(' ') : ''))
    .join(' ') + (element.localName === 'style' ? '' : element.textContent);

describe.each(Object.keys(RECORDS))('a record with %s', (name) => {
  it.each(CARDS)('stands as "%s" of "%s"', async (displayType, entityType, tag) => {
    // Emptied in place, because `collect` pushes to this same array.
    errors.length = 0;
    const app = await mount<HTMLElement & HostBridge>(html`
      <zux-app></zux-app>
    `);
    app.getSession = () => ({ userId: 'me' });
    const entity = await mount(html`
      <zux-entity .displayType=${displayType} .entityType=${entityType} .item=${RECORDS[name]}></zux-entity>
    `);
    // `waitFor` tries again as long as the callback throws, for up to 5 seconds; returning null
    // would end the wait at once.
    const card = await vi.waitFor(() => {
      const found = entity.shadowRoot?.querySelector(tag);
      if (!found) throw new Error('It has not come yet');
      return found;
    }, 5000);
    await settled(card);
    // Picture errors and rejections arrive after rendering, so they get a moment before the check.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(card.shadowRoot?.childElementCount).toBeGreaterThan(0);
    // Nothing removes `hacked` from the window: once a script has set it, the later tests fail
    // too.
    expect([errors, 'hacked' in window]).toEqual([[], false]);
    // Shows that the markup was drawn as plain characters. Without this, a card that left the
    // texts out would pass.
    if (name === 'hostile texts' && entityType !== 'photos') expect(insides(card)).toMatch(/<img src=x|&lt;b&gt;/i);
  });
});
