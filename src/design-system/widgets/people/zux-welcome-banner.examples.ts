/*
 * Shows the two forms of the banner: a user without own texts gets greeting and date, own texts
 * replace both.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-welcome-banner';

export default examples('zux-welcome-banner', {
  'At the top of the home page': () => html`
    <zux-welcome-banner .user=${{ _id: '1', firstName: 'Margaux' }}></zux-welcome-banner>
  `,
  'Beside a list': () => html`
    <zux-welcome-banner mainText="Everybody who matters to your store" subText="Choose one on the left"></zux-welcome-banner>
  `,
});
