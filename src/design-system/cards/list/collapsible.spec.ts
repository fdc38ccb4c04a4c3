/*
 * Mounts the collapsible list card in a real DOM and checks how it folds, what it reports and
 * which words it shows. The `card` helper gathers calls and events in arrays while a test taps the
 * control. Animations are a switch shared by the tests, so it is put back after each of them.
 */
import { html } from 'lit';
import { disableAnimations } from '@helpers/timelines';
import { mount, settled, unmountAll } from '../../testing/mount';
import type { CardEntry } from '../card-entry';
import './zux-card-list-collapsible';
import type { ZuxCardListCollapsibleComponent } from './zux-card-list-collapsible';

// The 'still' case turns animations off; without this reset the tests after it would run without
// them too.
afterEach(() => {
  unmountAll();
  disableAnimations(false);
});

/**
 * Mounts one card and returns the means to drive and observe it. `states` is passed in with the
 * template and so also catches a call during mounting, whereas `reports` starts once the card is
 * mounted.
 */
async function card(entry: CardEntry, isCollapsed = false) {
  const states: boolean[] = [];
  const element = await mount<ZuxCardListCollapsibleComponent>(html`
    <zux-card-list-collapsible
      .entry=${entry}
      .isCollapsed=${isCollapsed}
      .whenCollapsed=${(state: boolean) => states.push(state)}
    ></zux-card-list-collapsible>
  `);
  const reports: { collapsed: boolean; cardHeight: number }[] = [];
  element.addEventListener('listCollapsed', (event) => reports.push((event as CustomEvent).detail));
  // Looks up the control on each tap, so a new rendering in between does no harm. If there is no
  // control, nothing happens and the expectations after it have to notice.
  const tap = () => element.shadowRoot?.querySelector<HTMLElement>('.control')?.click();
  // Turns runs of white space into single blanks, because `.` in the patterns below does not match
  // a line break.
  const words = () => element.shadowRoot?.textContent.replace(/\s+/g, ' ') ?? '';
  return { element, states, reports, tap, words };
}
/**
 * Three decimals, to show that the change is rounded: 12.345 is expected as 12.35.
 */
const kpiData = [{ category: 'sales', value: 92, variation: 12.345, extraSymbol: '%' }];

// The first false in `states` comes from mounting and the true from the tap. With no figures to
// fold, no listCollapsed event is expected.
it('folds at once and silently without figures', async () => {
  const { element, states, reports, tap } = await card({ heading: 'Lyon', isCollapsible: true });
  tap();
  await settled(element);
  expect([states, element.classList.contains('collapsed'), reports]).toEqual([[false, true], true, []]);
});

it.each(['moving', 'still'])('tells its height while the figures fold, %s', async (way) => {
  disableAnimations(way === 'still');
  const { element, reports, tap } = await card({ heading: 'Lyon', isCollapsible: true, kpiData });
  // Measured before the first tap, as both the folded and the reopened height are compared with
  // it.
  const open = element.clientHeight;
  tap();
  await vi.waitFor(() => expect(reports.at(-1)?.collapsed).toBe(true), 2000);
  expect(reports.at(-1)?.cardHeight).toBeLessThan(open);
  // Emptied so that the last check covers the unfolding alone: no report on the way back may still
  // say collapsed.
  reports.length = 0;
  tap();
  await vi.waitFor(() => expect(reports.at(-1)).toMatchObject({ collapsed: false, cardHeight: open }), 2000);
  expect(reports.every(({ collapsed }) => !collapsed)).toBe(true);
});

// Visits disappear just when the card is both folded and on a map, so the three cards change one
// condition at a time.
it('shows figures with their change, and hides visits while it is folded over a map', async () => {
  const entry = { heading: 'Lyon', subheadings: ['Visit on Monday', 'Rue 1'], isMap: true, isCollapsible: true, kpiData };
  expect((await card(entry)).words()).toMatch(/Visit on Monday.*Rue 1.*92%.*12\.35%/);
  expect((await card(entry, true)).words()).not.toContain('Visit');
  expect((await card({ ...entry, isMap: false }, true)).words()).toContain('Visit');
  // Covers the edges: a value that is no number shows a dash, a fall of 3 shows without its sign,
  // a missing change shows nothing, and the health score has no percent sign after its change.
  const odd = [
    { category: 'a', value: 'x', variation: -3, extraSymbol: '€' },
    { category: 'b', value: 321, extraSymbol: 'people' },
    { category: 'healthscore', value: 80, variation: 2 },
  ];
  expect((await card({ kpiData: odd })).words()).toMatch(/– .*3%.*321 people.*80 .*2 /);
});
