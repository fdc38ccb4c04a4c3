/*
 * Draws course rows from small records and compares the visible points, date and progress with
 * what is expected, then checks that a locked course holds back clicks. Dates are set relative to
 * now, so the expected texts do not depend on the day of the run.
 */
import { html } from 'lit';
import { mount } from '../../testing/mount';
import type { CourseRecord } from './course-card';
import './zux-card-course-row';

const DAY = 86_400_000;
const ago = (days: number): Date => new Date(Date.now() - days * DAY);
/**
 * Spreading the string gives eight entries, hence eight lessons.
 */
const plan = { title: 'Fresh', availablePoints: 80, missiondescriptionsRef: [...'12345678'] };
/**
 * Open from the assignment on, for seven days.
 */
const week = { ...plan, timeConstraintMode: 'timeperiod', availableAfter: 0, availableFor: 7 };

const draw = async (entry: CourseRecord) => {
  const card = await mount(html`
    <zux-card-course-row .entry=${entry}></zux-card-course-row>
  `);
  const text = (name: string) => card.shadowRoot!.querySelector(name)?.textContent?.trim();
  const bar = card.shadowRoot!.querySelector('zux-progress-bar') as { progressValue?: number } | null;
  // A part that was not drawn gives `undefined`, so the table below also checks what must be
  // absent.
  return { card, facts: [text('.points'), text('.date'), bar?.progressValue] };
};

// Assigned nine days ago with seven days to take it, the course is late; with all 8 lessons done,
// the same dates show neither a date nor a bar. The offered plan is passed as the entry itself.
it.each<[string, CourseRecord, unknown[]]>([
  [
    'under way',
    { plan: week, assignmentDate: ago(2), finishedLessonsCount: 3, earnedPoints: 29.5 },
    ['30/80', 'in 5 days', 37.5],
  ],
  ['late', { plan: week, assignmentDate: ago(9) }, ['80', 'DAYSLATE', undefined]],
  ['ahead', { plan: { ...week, availableAfter: 4 }, assignmentDate: ago(1) }, ['80', 'COURSEOPENS in 3 days', undefined]],
  ['done', { plan: week, assignmentDate: ago(9), finishedLessonsCount: 8, earnedPoints: 80 }, ['80/80', undefined, undefined]],
  ['only offered', plan, ['80', undefined, undefined]],
])('A course that is %s says what is to know', async (_, entry, facts) => {
  expect((await draw(entry)).facts).toEqual(facts);
});

it('A course that is not open yet stays shut, also when its row is given to another one', async () => {
  const { card } = await draw({ plan, isLocked: true });
  let opened = 0;
  // Listens on the parent, because a locked card stops the click at its own host.
  card.parentElement!.addEventListener('click', () => opened++);
  (card.shadowRoot!.querySelector('.title') as HTMLElement).click();
  expect(opened).toBe(0);
  Object.assign(card, { entry: { plan, isLocked: true, forceUnlocked: true } });
  // Clicks without waiting for a redraw, so the lock must be read from the new entry at the time
  // of the click.
  (card.shadowRoot!.querySelector('.title') as HTMLElement).click();
  expect(opened).toBe(1);
});
