/*
 * Registers two demos of the gap game, one to be played and one with a readonly answer, both using
 * the same sentence.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-missing-word';

/**
 * The marked words come in the same order as in `answer`, which links each gap to its correct
 * word.
 */
const SENTENCE =
  'New cheese goes to the ((back)) of the shelf, and the oldest to the ((front)). Look at each ((date)) before you open.';

export default examples('zux-form-missing-word', {
  'With gaps': () => html`
    <zux-form-missing-word
      .sentence=${SENTENCE}
      .answer=${['back', 'front', 'date']}
      .values=${['date', 'side', 'back', 'price', 'front']}
    ></zux-form-missing-word>
  `,
  Answered: () => html`
    <zux-form-missing-word
      readonly
      .sentence=${SENTENCE}
      .answer=${['back', 'front', 'date']}
      .value=${['back', 'front', '']}
    ></zux-form-missing-word>
  `,
});
