/*
 * Registers sample footers for zux-form-footer, from a single button to a workflow step with a
 * choice of actions. The samples share a few button objects, so a variant is made by copying one,
 * not by changing it.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { FormFooterButton } from './zux-form-footer';
import './zux-form-footer';

const back: FormFooterButton = { text: 'Back' };
const next: FormFooterButton = { text: 'Next', color: 'app-color' };

const workflow: FormFooterButton[] = [
  { text: 'Send back', dot: '#ff6402', actionType: 'choose' },
  { text: 'Confirm', color: 'app-color' },
];

/**
 * The quiz has 64 of 90 seconds left, which gives one minute and 4 seconds and a circle filled to
 * about 71 percent.
 */
export default examples('zux-form-footer', {
  'The next step': () => html`
    <zux-form-footer .buttons=${[next]}></zux-form-footer>
  `,
  'There and back': () => html`
    <zux-form-footer .buttons=${[back, next]}></zux-form-footer>
  `,
  'Answers are missing': () => html`
    <zux-form-footer .buttons=${[{ text: 'Preview' }, { text: 'Submit', color: 'stable-light' }]}></zux-form-footer>
  `,
  'A quiz against time': () => html`
    <zux-form-footer .buttons=${[{ ...next, disabled: true }]} .countDownStartValue=${90} .countDownValue=${64}></zux-form-footer>
  `,
  'A step of a workflow': () => html`
    <zux-form-footer .buttons=${workflow}></zux-form-footer>
  `,
  'With the maker’s name': () => html`
    <zux-form-footer .buttons=${[next]} showCopyright></zux-form-footer>
  `,
});
