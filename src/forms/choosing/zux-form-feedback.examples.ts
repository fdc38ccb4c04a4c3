/*
 * Supplies three named example pages for the feedback field, each a function that returns a fresh
 * template. Importing `./zux-form-feedback` registers the tag; without it the faces would not be
 * drawn.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/components/zux-button';
import './zux-form-feedback';

/**
 * One entry for each face, from left to right: the third face sends `high`.
 */
const VALUES = ['low', 'medium', 'high'];
/**
 * Headings and captions turn light in the confidence look, so they need a dark ground to be
 * readable.
 */
const page = (content: unknown) => html`
  <div style="padding:32px 16px;border-radius:8px;background:#5557d9">${content}</div>
`;

export default examples('zux-form-feedback', {
  'In a form': () => html`
    <zux-form-feedback .value=${3}></zux-form-feedback>
    <zux-form-feedback readonly .value=${1}></zux-form-feedback>
  `,
  'In a lesson: how sure are you?': () =>
    page(html`
      <zux-form-feedback
        type="confidence"
        shape="circular"
        heading="How sure are you?"
        .confidenceValues=${VALUES}
      ></zux-form-feedback>
    `),
  'Beside the explanation': () =>
    page(html`
      <zux-form-feedback
        type="confidence"
        shape="circular"
        isReadonly
        .confidenceValues=${VALUES}
        .value=${2}
      ></zux-form-feedback>
    `),
});
