/*
 * Shows the sorting game with eight words and two groups that have room for four each. One word is
 * already placed in each group, so six are offered as free words.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-categorize-words';

export default examples('zux-form-categorize-words', {
  'Two groups': () => html`
    <zux-form-categorize-words
      .categories=${['Cold room', 'Stockroom']}
      .values=${['Honey', 'Butter', 'Rice', 'Cream', 'Coffee beans', 'Fresh pasta', 'Candles', 'Smoked trout']}
      .answer=${[
        ['Butter', 'Cream', 'Fresh pasta', 'Smoked trout'],
        ['Honey', 'Rice', 'Coffee beans', 'Candles'],
      ]}
      .value=${[['Butter'], ['Honey']]}
    ></zux-form-categorize-words>
  `,
});
