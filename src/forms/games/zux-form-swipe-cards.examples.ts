/*
 * Shows zux-form-swipe-cards in three states: on its instructions, in play with pictures, and
 * readonly next to an answer. Each state is a function that returns a Lit template, and all share
 * the same two sides and three texts.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-swipe-cards';

const SIDES = ['No refund', 'Refund'];
const TEXTS = ['Opened last year', 'Candle, not lit, with receipt', 'Broken by the customer'];
const PICTURE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='600' height='450'%3E%3Crect width='100%25' height='100%25' fill='%23fcae49'/%3E%3Ccircle cx='300' cy='225' r='120' fill='%23fff8'/%3E%3C/svg%3E";

export default examples('zux-form-swipe-cards', {
  'Before the start': () => html`
    <zux-form-swipe-cards .categories=${SIDES} .values=${TEXTS}></zux-form-swipe-cards>
  `,
  'Cards with pictures': () => html`
    <zux-form-swipe-cards
      mode="textimage"
      .showInstructionView=${false}
      .categories=${SIDES}
      .images=${TEXTS.map((_filename) => ({ _filename, _downloadURL: PICTURE }))}
    ></zux-form-swipe-cards>
  `,
  // The value puts the third text on the right while the answer lists it on the left, so one card
  // of three disagrees with the answer.
  Answered: () => html`
    <zux-form-swipe-cards
      readonly
      .categories=${SIDES}
      .values=${TEXTS}
      .value=${[[TEXTS[0]], [TEXTS[1], TEXTS[2]]]}
      .answer=${[[TEXTS[0], TEXTS[2]], [TEXTS[1]]]}
    ></zux-form-swipe-cards>
  `,
});
