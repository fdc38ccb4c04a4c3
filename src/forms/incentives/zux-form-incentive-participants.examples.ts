/*
 * Shows the participants field without targets, with targets, with an empty list of targets and as
 * read-only text. Three of the examples share one value, so they differ only in the attributes
 * that they set.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { TARGETS } from '@design-system/testing/incentives';
import './zux-form-incentive-participants';

/**
 * The entries have a participantRef but no participantReq, so without targets the field builds a
 * selection of "m" and "h" with a total of 2. The nested records supply the names.
 */
const value = [
  { participantRef: 'm', target: 'old', participant: { _id: 'm', firstName: 'Margaux', lastName: 'Mercier' } },
  { participantRef: 'h', target: 'new', participant: { _id: 'h', firstName: 'Hugo', lastName: 'Marchand' } },
];

export default examples('zux-form-incentive-participants', {
  'Of a competition': () => html`
    <zux-form-incentive-participants partType="individual" .value=${value}></zux-form-incentive-participants>
  `,
  'For each target': () => html`
    <zux-form-incentive-participants partType="individual" .targets=${TARGETS} .value=${value}></zux-form-incentive-participants>
  `,
  'Before there are targets': () => html`
    <zux-form-incentive-participants partType="teams" .targets=${[]}></zux-form-incentive-participants>
  `,
  'To read': () => html`
    <zux-form-incentive-participants readonly partType="individual" .value=${value}></zux-form-incentive-participants>
  `,
});
