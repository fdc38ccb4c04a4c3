/*
 * Shows the incentive card twice, once with the default record of `incentiveOf` and once with the
 * type and the kind of participants overridden for team targets.
 */
import { html } from 'lit';
import { IncentiveParticipantType, IncentiveType } from '@helpers/incentive-types';
import { examples } from '../../testing/examples';
import { incentiveOf } from '../../testing/incentives';
import './zux-card-incentive';

export default examples('zux-card-incentive', {
  'A competition': () => html`
    <zux-card-incentive .entry=${incentiveOf()}></zux-card-incentive>
  `,
  'Targets for teams': () => html`
    <zux-card-incentive
      .entry=${incentiveOf({ type: IncentiveType.milestones, partType: IncentiveParticipantType.teams })}
    ></zux-card-incentive>
  `,
});
