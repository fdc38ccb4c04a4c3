/*
 * Example rows for the ranking card: each entry goes into its own element through the `entry`
 * property. The data covers a person and a team sharing a position, and a row without a
 * participant.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-incentive-rank';
import type { RankEntry } from './zux-card-incentive-rank';

const margaux = { _id: 'margaux', firstName: 'Margaux', lastName: 'Mercier' };
/**
 * The shared position shows that a place can occur twice; the last entry sets neither participant
 * nor `isWinner`, so its name stays empty and no star appears.
 */
const rows: RankEntry[] = [
  { participant: margaux, position: 1, isWinner: true, textResult: '48 pieces' },
  { participant: { _id: 'lyon', title: 'Lyon Bellecour' }, position: 1, isWinner: true, textResult: '48 pieces' },
  { position: 2, textResult: '21 pieces' },
];

export default examples('zux-card-incentive-rank', {
  'Two who are level, and somebody who has left': () =>
    rows.map(
      (entry) => html`
        <zux-card-incentive-rank .entry=${entry}></zux-card-incentive-rank>
      `,
    ),
});
