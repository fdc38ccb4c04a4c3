/*
 * Shows the progress card in both display modes with the same three entries: a rise, a fall and an
 * unknown score. A last example puts a count beside the title and the title before the circle.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { ProgressCardEntry } from './zux-card-progress';
import './zux-card-progress';

const parts: ProgressCardEntry[] = [
  { title: 'Sales', score: 92, scoreUnit: 'none', change: 1.2, helpDescriptionTK: 'PROGRESS' },
  { title: 'Visits', score: 34, scoreUnit: 'none', change: -8 },
  { title: 'Learning', score: null, scoreUnit: 'none', allowNAProgressValue: true },
];
/**
 * `score` is the share in percent, not the count: 12 of 31 is about 38.7. The title row reads
 * "12/31".
 */
const aisle: ProgressCardEntry = {
  title: 'Dairy',
  score: 38.7,
  maxScore: 31,
  scoreTitle: '12',
  showScoreInTitle: true,
  textBeforeLine: true,
};
const cards = (displayMode: 'large' | 'compact', entries: ProgressCardEntry[]) => html`
  <div style="display:flex;flex-wrap:wrap;gap:24px">
    ${entries.map(
      (entry) => html`
        <zux-card-progress .entry=${entry} displayMode=${displayMode}></zux-card-progress>
      `,
    )}
  </div>
`;

export default examples('zux-card-progress', {
  'Parts of a score': () => cards('large', parts),
  Compact: () => cards('compact', parts),
  'What was done of all': () => cards('large', [aisle]),
});
