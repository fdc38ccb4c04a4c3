/*
 * Shows the states of zux-reset-password: the request for a reset mail, the request for a log-in
 * link and, because a token is given, the two password fields.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-reset-password';

/**
 * Gives the form a width and a background, as it sets neither for itself.
 */
const panel = (content: unknown) => html`
  <div style="max-width:360px;padding:24px;background:var(--surface)">${content}</div>
`;

export default examples('zux-reset-password', {
  'Forgotten password': () =>
    panel(html`
      <zux-reset-password
        instruction="Tell us your e-mail address. We send you a link with which you choose a new password."
      ></zux-reset-password>
    `),
  'Link to log in': () =>
    panel(html`
      <zux-reset-password isMagicLink instruction="We send you a link that logs you in at once."></zux-reset-password>
    `),
  'New password': () =>
    panel(html`
      <zux-reset-password token="from-the-mail" instruction="Choose a new password."></zux-reset-password>
    `),
});
