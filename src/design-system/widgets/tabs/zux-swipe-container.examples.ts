/*
 * Shows the two modes of the container, each writing what it reports into the paragraph inside.
 * The first listens for the four swipe events, the second for `panned` with its offsets.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-swipe-container';

/**
 * Looks for the paragraph in `currentTarget`, which is set only while the event is being
 * dispatched, so the returned handler must run at once and not after an await.
 */
const tell = (text: string) => (event: Event) => {
  const box = (event.currentTarget as Element).querySelector('p');
  if (box) box.textContent = text;
};

export default examples('zux-swipe-container', {
  'Swiped in four directions': () => html`
    <zux-swipe-container
      showSwipeControl
      style="background:var(--surface)"
      @swipedUp=${tell('Up')}
      @swipedDown=${tell('Down')}
      @swipedLeft=${tell('To the left')}
      @swipedRight=${tell('To the right')}
    >
      <p style="margin:0;padding:48px;text-align:center">Swipe</p>
    </zux-swipe-container>
  `,
  'Follows the finger': () => html`
    <zux-swipe-container
      pan
      style="background:var(--surface)"
      @panned=${(event: CustomEvent<{ x: number; y: number }>) =>
        tell(`${Math.round(event.detail.x)} · ${Math.round(event.detail.y)}`)(event)}
    >
      <p style="margin:0;padding:48px;text-align:center">Pull</p>
    </zux-swipe-container>
  `,
});
