/*
 * Sample settings of zux-healthscore, each under the name of what it shows. The first two draw the
 * same score and parts, in full and compact, while the last brings its own score with numbers
 * instead of cards.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-healthscore';

/**
 * The last part has a score of null, so the examples also show a card without a figure.
 */
const parts = [
  { title: 'Visits', score: 93, change: 4 },
  { title: 'Operations', score: 86, change: 1 },
  { title: 'Stock', score: null, allowNAProgressValue: true },
].map((part) => ({ ...part, scoreUnit: 'none', textBeforeLine: true }));
/**
 * Holds no change, so the first example adds one and the compact one goes without.
 */
const score = { globalScore: 87, globalScoreUnit: 'none', subScore: 79, subScoreTitleTK: 'NETWORK' };

export default examples('zux-healthscore', {
  'With its change': () => html`
    <zux-healthscore
      style="max-width:22rem"
      .overviewProgressConfig=${{ ...score, change: -2, helpDescriptionTK: 'HEALTHSCOREDESCRIPTION' }}
      .cardsProgressConfig=${parts}
      showViewDetails
    ></zux-healthscore>
  `,
  Compact: () => html`
    <zux-healthscore displayMode="compact" .overviewProgressConfig=${score} .cardsProgressConfig=${parts}></zux-healthscore>
  `,
  'What is done today': () => html`
    <zux-healthscore
      style="max-width:22rem"
      .overviewProgressConfig=${{ globalScore: 62, subScore: '41/66', subScoreTitleTK: 'SCANNED', flipScoreDisplay: true }}
      .numbersDisplayConfig=${[
        { title: 'withdrawal', value: 6, colorClass: 'danger' },
        { title: 'markdown', value: 14, colorClass: 'warning' },
        { title: 'outofstock', value: 5, colorClass: 'black' },
      ]}
    ></zux-healthscore>
  `,
});
