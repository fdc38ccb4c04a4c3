/*
 * Registers three demos of the ranking game: a right order that is shuffled before play, items
 * without a right order that appear as given, and a readonly answer.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-ranking';

export default examples('zux-form-ranking', {
  'To be put in order': () => html`
    <zux-form-ranking .answer=${['Listen', 'Apologise', 'Offer a solution', 'Thank them']}></zux-form-ranking>
  `,
  'Without a right order': () => html`
    <zux-form-ranking .values=${['Apples', 'Pears', 'Plums']}></zux-form-ranking>
  `,
  Answered: () => html`
    <zux-form-ranking readonly .value=${['Pears', 'Apples', 'Plums']}></zux-form-ranking>
  `,
});
