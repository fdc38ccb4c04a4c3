/*
 * Registers sample ratings with stars and with numbered buttons, in their editable, readonly,
 * disabled and history states.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-star-rating';

/**
 * The buttons begin at 0, so max="11" draws eleven of them, numbered 0 to 10.
 */
export default examples('zux-form-star-rating', {
  Stars: () => html`
    <zux-form-star-rating .value=${3}></zux-form-star-rating>
    <zux-form-star-rating starSize="extra-large" .value=${4}></zux-form-star-rating>
    <zux-form-star-rating required invalid></zux-form-star-rating>
  `,
  'Numbered buttons, more than fit on a phone': () => html`
    <zux-form-star-rating type="button" max="11" .value=${7}></zux-form-star-rating>
  `,
  'Readonly, disabled and an earlier answer': () => html`
    <zux-form-star-rating readonly .value=${4}></zux-form-star-rating>
    <zux-form-star-rating disabled .value=${4}></zux-form-star-rating>
    <zux-form-star-rating isHistory .value=${4}></zux-form-star-rating>
  `,
});
