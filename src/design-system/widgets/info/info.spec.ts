/*
 * Mounts the date, location, podium and profile widgets and checks what they put in their shadow
 * roots, which events they send and how much room they take. The timer tests step a faked clock,
 * so that the expected figures can be worked out beforehand. The visibility and height checks need
 * an environment that really lays out the page.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-date';
import type { ZuxDate } from './zux-date';
import './zux-location-info';
import type { ZuxLocationInfo } from './zux-location-info';
import './zux-podium';
import './zux-profile-summary';
import type { ZuxProfileSummary } from './zux-profile-summary';
import type { ZuxPodium } from './zux-podium';

describe('timer', () => {
  // Only the clock and the intervals are faked; promises stay real, so that waiting for an update
  // still works.
  beforeEach(() => vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date('2026-03-02T10:00:00') }));
  afterEach(() => {
    unmountAll();
    vi.useRealTimers();
  });

  const draw = async (startTime: number) => {
    const timer = await mount<ZuxDate>(html`
      <zux-date timerMode .startTime=${startTime}></zux-date>
    `);
    // Moves the clock on and waits for the redraw before reading; without the wait it would read
    // the text of the step before.
    const pass = async (seconds: number) => {
      vi.advanceTimersByTime(seconds * 1000);
      await timer.updateComplete;
      return timer.shadowRoot!.textContent!.trim();
    };
    return { timer, pass };
  };

  it('runs from its start, counts pauses, and begins again at 0 only while it stands', async () => {
    const { timer, pass } = await draw(Date.now() - 65_000);
    expect(await pass(0)).toBe('00:00');
    // The first tick comes after 200 ms: 65.2 s round to 65, hence 01:05.
    expect(await pass(0.2)).toBe('01:05');
    await timer.pauseTimer();
    expect(await pass(5)).toBe('01:05');
    await timer.resetTimer();
    expect(await pass(5)).toBe('00:00');
    await timer.resumeTimer();
    await timer.resumeTimer();
    // Since the start 65 + 0.2 + 5 + 5 + 0.2 = 75.4 s have passed, pauses included, hence 01:15.
    expect(await pass(0.2)).toBe('01:15');
    timer.remove();
    // This would be 1 if the second resume had left the interval of the first one running.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('is drawn once a second', async () => {
    const { timer, pass } = await draw(Date.now());
    const drawn = vi.spyOn(timer as unknown as { render(): unknown }, 'render');
    // Ten seconds in 50 ticks: the rounded second changes at 0.6, 1.6 and so on up to 9.6, which
    // makes ten draws.
    for (let tick = 0; tick < 50; tick++) await pass(0.2);
    expect(drawn).toHaveBeenCalledTimes(10);
  });
});

describe('small info', () => {
  afterEach(unmountAll);

  it('shows of a store what it has, and runs no script of it', async () => {
    const box = await mount<ZuxLocationInfo>(html`
      <zux-location-info></zux-location-info>
    `);
    expect(box.checkVisibility()).toBe(false);
    box.location = { info: 'By the <b>back</b> door<img src=x onerror="window.broken = true">' };
    await vi.waitFor(() => expect(box.shadowRoot!.querySelector('b')?.textContent).toBe('back'));
    expect([box.shadowRoot!.querySelector('h3'), box.shadowRoot!.querySelector('[onerror]')]).toEqual([null, null]);
    box.location = { contactemail: 'lyon@marigold.example' };
    await settled(box);
    expect(box.shadowRoot!.querySelector('a')?.href).toBe('mailto:lyon@marigold.example');
  });

  it('puts the second to the left of the first, and tells who was chosen', async () => {
    const ranked = [1, 2].map((rank) => ({ rank, user: { firstName: `Person ${rank}` } }));
    const podium = await mount<ZuxPodium>(html`
      <zux-podium .usersRanked=${ranked}></zux-podium>
    `);
    const chosen = vi.fn();
    podium.addEventListener('selected', (event) => chosen((event as CustomEvent).detail));
    for (const place of podium.shadowRoot!.querySelectorAll<HTMLElement>('.left, .center, .right')) place.click();
    // The clicks go in document order, so rank 2 comes first; rank 3 has no entry, and its bare
    // step sends nothing.
    expect(chosen.mock.calls).toEqual([[ranked[1]], [ranked[0]]]);
  });
});

it('a profile keeps what stands below it in its place while the job and the points are on their way', async () => {
  const person = { firstName: 'Léa', lastName: 'Bernard', company: 'Marigold', aclRoleRef: 'seller' };
  const summary = await mount<ZuxProfileSummary>(html`
    <zux-profile-summary personalView .user=${person}></zux-profile-summary>
  `);
  // Measured while the role is only a reference and the points are undefined, so that both lines
  // are hidden placeholders.
  const before = summary.offsetHeight;
  summary.user = { ...person, aclRole: { title: 'Seller' } };
  summary.earnedPoints = 141;
  await settled(summary);
  expect(summary.offsetHeight).toBe(before);
  unmountAll();
});
