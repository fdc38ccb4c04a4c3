/*
 * Draws the track, the bar and the knobs from shares between 0 and 1 that the template sets
 * inline: `--at` for a knob, `--from` and `--to` for the bar. Shares are multiplied by the track
 * length less one knob, so a knob stays inside the track at both ends. `shareAt` in the component
 * reverses this sum for the pointer, so the two must change together. On a horizontal track
 * `pan-y` leaves vertical swipes to the page, while `none` on the knobs stops the browser from
 * taking over a drag.
 */
import { css } from '../../foundation/theme/css';

/**
 * On a horizontal track of 24rem with a knob of 1.5rem, share 0.4 puts the knob's near edge at 0.4
 * * 22.5 = 9rem and its centre at 9.75rem. A bar from 0 to 0.4 is 9 + 0.75 = 9.75rem long, so it
 * ends under that centre. The touch area has an inset of (1.5 - 2.5) / 2 = -0.5rem, which makes it
 * 2.5rem wide; `min` with 0 keeps it from getting smaller than a larger knob. The `.gliding`
 * transition lasts as long as `GLIDE` in the component when `--motion` is 1.
 */
export const sliderStyles = css`
  :host {
    --knob: 1.5rem;
    --trail: 0.25rem;
    display: block;
    width: 100%;
    font-size: var(--font-size-12);
  }
  :host([knobSize='small']) {
    --knob: 0.875rem;
  }
  :host([orientation='vertical']) {
    width: 2.5rem;
    height: 12rem;
  }
  /* A slider has no frame like other fields. */
  .input-container,
  .input-container:focus-within {
    display: block;
    height: 100%;
    min-height: 0;
    padding: 0;
    border: 0;
    box-shadow: none;
    background: none;
    font-size: var(--font-size-12);
    cursor: pointer;
  }
  :host([disabled]) .input-container {
    background: none;
  }
  .input-container.has-threshold {
    padding-top: 1.25rem;
  }
  .slider-wrapper {
    position: relative;
    height: max(2rem, var(--knob));
    touch-action: pan-y;
  }
  .slider-wrapper::before,
  .active-bar {
    content: '';
    position: absolute;
    top: calc(50% - var(--trail) / 2);
    height: var(--trail);
    border-radius: var(--border-radius-02);
  }
  .slider-wrapper::before {
    inset-inline: 0;
    background: var(--slider-trail-color, var(--line));
  }
  .active-bar {
    inset-inline-start: calc(var(--from) * (100% - var(--knob)));
    width: calc((var(--to) - var(--from)) * (100% - var(--knob)) + var(--knob) / 2);
    background: var(--slider-color, var(--app-color));
  }

  .knob-tap-container {
    position: absolute;
    top: calc(50% - var(--knob) / 2);
    inset-inline-start: calc(var(--at) * (100% - var(--knob)));
    width: var(--knob);
    height: var(--knob);
    outline: none;
    touch-action: none;
    cursor: grab;
  }
  /* Fingers need a larger area than the knob. */
  .knob-tap-container::before {
    content: '';
    position: absolute;
    inset: min(0rem, (var(--knob) - 2.5rem) / 2);
  }
  .gliding :is(.knob-tap-container, .active-bar) {
    transition: all calc(var(--motion) * 0.35s);
  }
  .knob {
    width: 100%;
    height: 100%;
    border: 2px solid var(--slider-color, var(--app-color));
    border-radius: 50%;
    background: var(--surface);
    box-shadow: var(--shadow-01);
    transition: scale calc(var(--motion) * 0.15s);
  }
  :host([knobSize='small']) .knob {
    background: var(--slider-color, var(--app-color));
  }
  .animated .held .knob {
    scale: 1.2;
  }
  .knob-tap-container:focus-visible .knob {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .value {
    position: absolute;
    bottom: calc(100% + 0.125rem);
    left: 50%;
    translate: -50%;
    font-weight: var(--font-weight-700);
    font-variant-numeric: tabular-nums;
    pointer-events: none;
  }

  .threshold-labels,
  .dividers {
    display: flex;
    justify-content: space-between;
    color: var(--ink-soft);
    font-variant-numeric: tabular-nums;
  }
  :is(.ruler, .dividers) > span {
    width: var(--knob);
    text-align: center;
  }
  .dividers {
    font-size: 0.5rem;
    line-height: 1;
  }

  /* Vertical: wider towards the greater values. */
  :host([orientation='vertical']) .slider-wrapper {
    height: 100%;
    touch-action: none;
  }
  :host([orientation='vertical']) .slider-wrapper::before {
    inset: 0 calc(50% - 0.5rem);
    height: auto;
    clip-path: polygon(0 0, 100% 0, 50% 100%);
    background: var(--slider-trail-color, var(--stable-alt));
  }
  :host([orientation='vertical']) .knob-tap-container {
    top: auto;
    inset-inline-start: calc(50% - var(--knob) / 2);
    bottom: calc(var(--at) * (100% - var(--knob)));
  }

  :host(:is([disabled], .readonly)) :is(.input-container, .knob-tap-container) {
    cursor: default;
  }
  :host([disabled]) {
    opacity: 0.5;
  }
`;
