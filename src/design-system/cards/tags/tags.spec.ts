/*
 * Checks the tag functions of this folder, and the score, progress and count helpers used with
 * them, mostly by the words that a reader would see. Before each test a zux-app is mounted that
 * reports the user id "me", which the ownership cases depend on. The helper words turns one tag
 * into plain text and said joins a list of them with spaces, so one string can state which tags
 * come and in what order. The expected strings hold text keys such as BOOKED instead of translated
 * phrases.
 */
import '../../foundation/components/zux-app';
import type { HostBridge } from '@helpers/host-bridge';
import { BATCH_CASES, type BatchCase, batchOf } from '../../testing/batch-cases';
import { mount, unmountAll } from '../../testing/mount';
import { html, render } from 'lit';
import type { TagElement } from '../../widgets/render-tag';
import { formatCount } from '../entries/count';
import { getProductBatchStatusTag } from './batch-tags';
import { getCampaignTags } from './campaign-tags';
import { type MissionState, getMissionStatusTags, getScoreWords, getWorkflowProgress } from './mission-tags';
import { dueTag } from './due-tag';
import { getAclRoleTags, getOwnershipRoleTags } from './role-tags';
import { getLatestWaitlistMessageDate, getWaitlistVisitTags } from './visit-tags';

beforeEach(async () => {
  const app = await mount<HTMLElement & HostBridge>(html`
    <zux-app></zux-app>
  `);
  // Missions and records with the creatorRef "me" count as the user's own because of this id;
  // "you" stands for somebody else.
  app.getSession = () => ({ userId: 'me' });
});
afterEach(unmountAll);

/** The words that a person reads on a tag; for an icon alone, the icon's name. */
function words(tag: TagElement | undefined): string {
  if (!tag) return 'none';
  // An icon alone has no innerHTML to render, so its name in brackets takes the place of a text.
  if (tag.icon) return `(${tag.icon})`;
  // innerHTML may be a string or a lit template, and rendering it into a detached element handles
  // both. A string that holds markup comes back with its brackets, since lit inserts strings as
  // text.
  const box = document.createElement('div');
  render(tag.innerHTML, box);
  // A date tag is reduced to the word "date", which keeps the expectations free of time zone and
  // date format.
  return (tag.isDate ? 'date' : (box.textContent ?? '')).trim();
}
const said = (tags: (TagElement | undefined)[]): string => tags.map(words).join(' ');

const day = '2026-03-04T08:00:00Z';
/**
 * The title with markup proves that a step's title is shown literally. The position in this list
 * also matters for the progress test.
 */
const steps = [{ _id: 'start' }, { _id: 'check', title: 'Check' }, { _id: 'sign', title: '<b>Sign</b>' }, { _id: 'end' }];
const workflow = { hasWorkflow: true, description: { workflow: { steps } } };

it('names the scores that a campaign wants on its cards, behind the main one', () => {
  const main = { title: 'Quality', isActive: true, isPercentage: true };
  const others = [{ title: 'Safety', isPercentage: true, showInCard: true }, { title: 'Order' }];
  const scored: MissionState = {
    status: 'finished',
    score: { value: 86.4 },
    extraScores: { Safety: { value: 92 }, Order: { value: 5 } },
  };
  // The main scoring stands last in the list but comes first in the text. Order has a value of 5
  // but no showInCard, so it is left out.
  expect(getScoreWords({ ...scored, description: { scoring: [...others, main] } })).toBe('Quality 86 % · Safety 92 %');
  // Neither a main scoring alone nor a campaign without scorings gives a text.
  expect([{ scoring: [main] }, {}].map((description) => getScoreWords({ ...scored, description }))).toEqual(['', '']);
});

// Each row pairs a mission with its tags in display order. Several rows fix a precedence, such as
// an archived visit that still says APPROVED, or a finished mission whose duedate is not shown.
it.each<[MissionState, string]>([
  [{ type: 'kanban', vip: true, priority: 2 }, ''],
  [
    {
      status: 'booked',
      validFrom: day,
      vip: true,
      priority: 2,
      uniqueKeySuffix: 7,
      description: { uniqueKeyPrefix: 'WIN' },
    },
    'WIN-7 P2 ZUVEXAVIP date BOOKED',
  ],
  [{ status: 'finished', finishedDate: day, validated: false, duedate: day }, 'date REJECTED'],
  [{ status: 'finished' }, 'PENDINGVALIDATION'],
  [{ status: 'archived', _ect: day }, 'PAUSEDMISSION'],
  [{ status: 'booked', isAssigned: true, creatorRef: 'me' }, 'ASSIGNED'],
  [{ status: 'booked', isAssigned: true, creatorRef: 'you', republishCount: 1 }, 'BOOKED REPUBLISHED'],
  [{ type: 'visit', status: 'archived', validated: true }, 'APPROVED'],
  [{ type: 'service', _id: 'offline_1', creatorRef: 'me' }, 'PENDINGOFFLINE'],
  [{ type: 'todo', progress: { value: 20 } }, 'BOOKED'],
  [{ _ect: new Date() }, 'date ZUVEXANEW'],
  [{ _ect: day, duedate: day }, 'date date'],
  [{ ...workflow, status: 'booked', workflowState: { stepId: 'start' } }, 'BOOKED SENTBACK'],
  [{ ...workflow, workflowState: { stepId: 'sign' } }, '<b>Sign</b>'],
  [{ ...workflow, workflowState: { stepId: 'gone' } }, ''],
  [{ ...workflow, status: 'finished', finishedDate: day, workflowHistory: [{ state: 'rejected' }] }, 'date REJECTED'],
])('tells of the mission %o: %s', (mission, expected) => {
  // Both flags are on, so the reference and the VIP text appear wherever the mission has them.
  expect(said(getMissionStatusTags(mission, true, true))).toBe(expected);
});

it.each([
  [-30, 'late', 'DAYSLATE'],
  [-1, 'late', 'TODAY, 11:00'],
  [6, 'soon', 'TODAY, 18:00'],
  [14, 'soon', 'TOMORROW, 02:00'],
  [48, 'later', '08/03/2026 12:00'],
])('tells of what is due %i hours from noon: %s', (hours, due, text) => {
  // Fakes only Date, so timers go on as usual while "now" stays at noon on 6 March 2026; the month
  // index 2 is March.
  vi.useFakeTimers({ now: new Date(2026, 2, 6, 12), toFake: ['Date'] });
  try {
    // The Date constructor carries hours beyond a day: 12 + 14 = 26 becomes 02:00 on the next day,
    // and 12 - 30 = -18 becomes 06:00 on the day before.
    expect(dueTag(new Date(2026, 2, 6, 12 + hours))).toMatchObject({ due, innerHTML: text });
  } finally {
    // Has to run even when the expectation fails, or the frozen clock would leak into later tests.
    vi.useRealTimers();
  }
});

// Of the four steps, "sign" has two before it, which gives 50. "start" has none, and "gone" is not
// in the list.
it.each([
  ['sign', 50],
  ['start', 0],
  ['gone', 0],
])('counts the steps before "%s" as progress', (stepId, value) => {
  expect(getWorkflowProgress({ ...workflow, workflowState: { stepId } })).toEqual({ value });
});

it('tells what a campaign is and whether it runs', () => {
  expect(said(getCampaignTags({ type: 'mission', uniqueKeyPrefix: 'WIN', active: true }))).toBe('WIN (1x) MISSION ACTIVE');
  // Both archived and active are set, and the expected text shows that archived wins.
  const paused = { type: 'todo', recurrenceType: 'recurring', archived: true, active: true, hasWorkflow: true };
  expect(said(getCampaignTags(paused))).toBe('(repeat) TODO PAUSEDCAMPAIGN WORKFLOW');
  expect(said(getCampaignTags({ type: 'kanban', uniqueKeyPrefix: 'B', active: true }))).toBe('B');
});

/**
 * Works out the expected word from the case itself. The order counts: a missing date is asked
 * first, then archived, then isOutOfStock, and only then the state.
 */
const tagOf = ({ date, isOutOfStock, archived, due, state }: BatchCase): string => {
  if (date === undefined && !isOutOfStock) return 'PRODUCTBATCHNEWCLICK';
  if (archived) return 'TREATED';
  if (isOutOfStock) return due ? 'OUTOFSTOCKSINCE' : 'OUTOFSTOCK';
  return state.toUpperCase();
};

it('tells of each batch what has to happen to it', () => {
  const found = BATCH_CASES.map((entry) => {
    const text = words(getProductBatchStatusTag(batchOf(entry)));
    // Cuts everything up to " - PRODUCTBATCH" and everything from the next space on, which leaves
    // the bare state for comparison with tagOf. The name of the case goes along so that a failure
    // shows which one it was.
    return [entry.is, text.replace(/^.* - PRODUCTBATCH| .*$/g, '')];
  });
  expect(found).toEqual(BATCH_CASES.map((entry) => [entry.is, tagOf(entry)]));
  // Without a network its aisle may be unknown, and with it the days that it is taken off before.
  const [old, young] = [-1, 1].map((days) => ({ date: new Date(Date.now() + days * 86_400_000) }));
  // One batch is dated a day back and one a day ahead; only the past one has a text with " - " in
  // it.
  expect([old, young].map((batch) => / - /.test(words(getProductBatchStatusTag(batch))))).toEqual([true, false]);
});

it('tells of a visit what the layout does not show elsewhere', async () => {
  // A duration of 900 seconds is expected as 15 minutes on the phone.
  const visit = { state: 'WAITING', partySize: 3, callType: 'videocall', duration: 900, waitlistTime: new Date() };
  const [web, phone] = [
    await mount(
      html`
        <p></p>
      `,
      'web',
    ),
    await mount(
      html`
        <p></p>
      `,
      'mobile',
    ),
  ];
  // On the web only the call icon is left; the phone adds party size, duration and waiting time.
  expect(said(getWaitlistVisitTags(visit, web))).toBe('(videocamera)');
  expect(said(getWaitlistVisitTags(visit, phone))).toMatch(/^3 \(videocamera\) 15MINUTESABBRV WAITED: /);
});

it('finds the last alert that reached somebody who still waits', () => {
  const alert = (created: string, state?: string, type = 'NEXT') => ({ created, state, type });
  // The 09:00 alert failed and the one from 2027 has a type that does not count, so 08:05 is the
  // latest that remains.
  const messages = [
    alert(day),
    alert('2026-03-04T09:00:00Z', 'FAILED'),
    alert('2026-03-04T08:05:00Z'),
    alert('2027-01-01', '', 'HELLO'),
  ];
  expect(getLatestWaitlistMessageDate({ state: 'WAITING', messages })?.toISOString()).toBe('2026-03-04T08:05:00.000Z');
  expect(getLatestWaitlistMessageDate({ state: 'SERVING', messages })).toBeUndefined();
});

it('tells roles and counts', () => {
  expect(said(getAclRoleTags({ aclRole: { title: 'Head & <i>hands</i>' } }))).toBe('Head & <i>hands</i>');
  expect(said(getOwnershipRoleTags({ creatorRef: 'me', editorsRef: ['me'] }))).toBe('ROLEOWNER');
  expect(said(getOwnershipRoleTags({ creatorRef: 'you' }))).toBe('ROLEVIEWER');
  // Zero and null both give an empty text, and only 1 takes the singular.
  expect([formatCount(1), formatCount(3), formatCount(0), formatCount(null)]).toEqual(['1 ZUVEXALIKE', '3 ZUVEXALIKES', '', '']);
});
