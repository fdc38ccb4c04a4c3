/*
 * Shows the slider in its main forms for the examples helper: one value, a range, marks, upright,
 * and with input turned off. Numbers and arrays are passed as properties (the dotted names), so
 * they reach the slider without being turned into attribute text.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-slider';

/**
 * Caps the horizontal sliders, which would otherwise fill the width of the page. The upright one
 * has its own size in the stylesheet.
 */
const place = 'max-width:24rem';

export default examples('zux-slider', {
  'A value and a range': () => html`
    <zux-slider style=${place} orientation="horizontal" .value=${40}></zux-slider>
    <br />
    <zux-slider style=${place} orientation="horizontal" sliderType="range" .value=${[20, 65]}></zux-slider>
  `,
  'A ruler with steps': () => html`
    <zux-slider
      style=${place}
      class="ruler"
      orientation="horizontal"
      .minValue=${10}
      .maxValue=${50}
      .step=${5}
      .value=${25}
    ></zux-slider>
  `,
  'Upright, for a size': () => html`
    <zux-slider .minValue=${4} .maxValue=${40} .primaryValue=${12}></zux-slider>
  `,
  'Disabled and readonly': () => html`
    <zux-slider style=${place} orientation="horizontal" disabled .value=${40}></zux-slider>
    <br />
    <zux-slider style=${place} orientation="horizontal" readonly .value=${40}></zux-slider>
  `,
});
