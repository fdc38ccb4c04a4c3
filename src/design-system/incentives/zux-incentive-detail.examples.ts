/*
 * Gives the example pages two states of the challenge element: a plain record, and one with
 * milestone targets and sales. The sales appear in the web layout only, as the narrow one has no
 * box for them.
 */
import { html } from 'lit';
import { IncentiveType } from '@helpers/incentive-types';
import { examples } from '../testing/examples';
import { TARGETS, incentiveOf } from '../testing/incentives';
import './zux-incentive-detail';

const sales = [
  { product: { title: 'House blend' }, amount: 41, weight: 1 },
  { product: { title: 'Mug' }, amount: 14, weight: 2 },
];

export default examples('zux-incentive-detail', {
  'A competition': () => html`
    <zux-incentive-detail .incentive=${incentiveOf()}></zux-incentive-detail>
  `,
  'With targets, and what was sold': () => html`
    <zux-incentive-detail
      .incentive=${incentiveOf({ type: IncentiveType.milestones, targets: TARGETS })}
      .salesBreakdown=${sales}
    ></zux-incentive-detail>
  `,
});
