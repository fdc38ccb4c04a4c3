/*
 * Shows the ripple on a plain card instead of a button. The card is positioned, because the effect
 * fills its nearest positioned ancestor.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-ripple-effect';
import type { ZuxRippleEffect } from './zux-ripple-effect';

/**
 * `currentTarget` is the card that has the listener, wherever in it the press landed. addRipple()
 * expects page coordinates, not those of the window.
 */
const press = (event: MouseEvent) =>
  (event.currentTarget as Element).querySelector<ZuxRippleEffect>('zux-ripple-effect')?.addRipple(event.pageX, event.pageY);

export default examples('zux-ripple-effect', {
  'Press anywhere': () => html`
    <div
      style="position:relative;height:96px;padding:16px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)"
      @click=${press}
    >
      A card that answers
      <zux-ripple-effect></zux-ripple-effect>
    </div>
  `,
});
