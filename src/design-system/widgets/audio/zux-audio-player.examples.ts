/*
 * Shows the player in its normal, time-only, dark, disabled and failing looks, with a generated
 * tone so that no sound file is needed.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { sampleSound } from '@design-system/testing/sample-sound';
import './zux-audio-player';

/**
 * Made once and shared; each player creates its own address for it, so releasing one leaves the
 * others playable.
 */
const recording = sampleSound(75);
const place = 'max-width:24rem';

export default examples('zux-audio-player', {
  'A recording': () => html`
    <zux-audio-player style=${place} .src=${recording}></zux-audio-player>
    <zux-audio-player style=${place} displayTimeOnly .src=${recording}></zux-audio-player>
  `,
  'On a dark ground': () => html`
    <div style="max-width:24rem;padding:8px;border-radius:8px;background:var(--anthracite)">
      <zux-audio-player class="dark" .src=${recording}></zux-audio-player>
    </div>
  `,
  'Disabled, and a file that is no sound': () => html`
    <zux-audio-player style=${place} disabled .src=${recording}></zux-audio-player>
    <zux-audio-player style=${place} .src=${new Blob(['no sound'])}></zux-audio-player>
  `,
});
