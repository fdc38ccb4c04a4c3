import { html } from 'lit';
import type { ZuxCardIncentiveRankComponent } from '../cards/incentives/zux-card-incentive-rank';
import '../cards/incentives/zux-card-incentive';
import '../cards/incentives/zux-card-incentive-rank';
import { IncentiveParticipantType, IncentiveType } from '@helpers/incentive-types';
import { mount } from '../testing/mount';
import type { IncentiveRecord } from './incentive-parts';
import './zux-incentive-detail';
import type { ZuxIncentiveDetailComponent } from './zux-incentive-detail';

/**
 * A day in milliseconds: 24 × 60 × 60 × 1000. The record starts one day ago and ends one day
 * ahead, so it is running whenever the tests run.
 */
const DAY = 86_400_000;
/**
 * The values are neither rising nor falling, so a missing sort shows up in the expected rows.
 */
const milestones = [10, 40, 20].map((value) => ({ value, reward: `Reward ${value}` }));
/**
 * The target with the lower top milestone, 10 against 40, comes first here, while the page has to
 * show it last.
 */
const targets = [
  { id: 'low', title: 'New', milestones: [{ value: 10, reward: 'Tea' }] },
  { id: 'high', title: 'Old', milestones },
];
const incentive: IncentiveRecord = {
  title: 'Race',
  type: IncentiveType.milestones,
  partType: IncentiveParticipantType.individual,
  unit: 'pairs',
  startDate: new Date(Date.now() - DAY),
  endDate: new Date(Date.now() + DAY),
  targets,
  participants: [
    { participantRef: 'ada', sum: 25, target: 'high' },
    { participantRef: 'ben', sum: 10, target: 'low' },
  ],
};

let bridge: HTMLElement | undefined;
/**
 * Removes the earlier element first, so that only one session is in the document at a time.
 */
const signIn = (userId: string, groups: string[] = []): void => {
  bridge?.remove();
  bridge = Object.assign(document.createElement('zux-app'), { getSession: () => ({ userId, groups }) });
  document.body.append(bridge);
};
afterEach(() => bridge?.remove());

const draw = async (record: IncentiveRecord, layout: 'web' | 'mobile') => {
  const element = await mount<ZuxIncentiveDetailComponent>(html`
    <zux-incentive-detail .incentive=${record}></zux-incentive-detail>
  `, layout); // prettier-ignore
  const root = element.shadowRoot!;
  // Line breaks and indentation of the templates end up in the text, so runs of white space become
  // one space before comparing.
  const texts = (selector: string) =>
    [...root.querySelectorAll(selector)].map((one) => one.textContent.replace(/\s+/g, ' ').trim());
  return { element, root, texts };
};

it('A participant sees the own target, what is left of it, and which rewards are reached', async () => {
  signIn('ada');
  const { element, texts, root } = await draw(incentive, 'mobile');
  expect(texts('.target b')).toEqual(['Old']);
  // Ada has 25 of the 40 pairs of her target, which leaves 15. The milestones 20 and 10 are behind
  // her.
  expect(texts('.reached-so-far span')).toEqual(['15 pairs INCENTIVELEFT']);
  expect(texts('th')).toEqual(['Reward 40', 'Reward 20', 'Reward 10']);
  expect(texts('.reached th')).toEqual(['Reward 20', 'Reward 10']);
  // The record's own list keeps its order, which a form may show.
  expect(milestones.map(({ value }) => value)).toEqual([10, 40, 20]);

  // A new object is needed, as the element prepares its data only when the property gets another
  // reference. Ada is no longer among the participants, so her target, place and progress must all
  // go.
  Object.assign(element, { incentive: { ...incentive, participants: [{ participantRef: 'ben', sum: 10, target: 'low' }] } });
  await element.updateComplete;
  expect(root.querySelector('.target, .place, .reached-so-far')).toBeNull();
});

it('Head office sees all targets, the own one open, and closes it again', async () => {
  signIn('ada');
  const { root, texts } = await draw(incentive, 'web');
  expect(texts('.target b')).toEqual(['Old', 'New']);
  const buttons = [...root.querySelectorAll<HTMLElement>('.target')];
  // Reads the attributes at each call, so that the poll below sees the state after the animation
  // has ended.
  const states = () => buttons.map((button) => button.getAttribute('aria-expanded'));
  expect(states()).toEqual(['true', 'false']);
  buttons[0].click();
  await expect.poll(states).toEqual(['false', 'false']);
});

// An own row is matched either by the user's id or, for a team, by one of the groups of the
// session. An entry without a participant must still draw, with an empty name and no mark.
it.each<[string, object, string, boolean]>([
  ['the own row', { participant: { _id: 'ada', firstName: 'Ada', lastName: 'Low' } }, 'Ada Low', true],
  ["somebody else's", { participant: { _id: 'ben', firstName: 'Ben', lastName: 'Ott' } }, 'Ben Ott', false],
  ['the own team', { participant: { _id: 'shoes', title: 'Shoes' } }, 'Shoes', true],
  ['nobody', {}, '', false],
])('The ranking marks %s', async (_, entry, name, isOwn) => {
  signIn('ada', ['shoes']);
  const card = await mount<ZuxCardIncentiveRankComponent>(html`
    <zux-card-incentive-rank .entry=${{ position: 1, textResult: '7 pairs', ...entry }}></zux-card-incentive-rank>
  `);
  const root = card.shadowRoot!;
  expect([root.querySelector('.name')!.textContent.trim(), root.querySelector('.active') !== null]).toEqual([name, isOwn]);
});
