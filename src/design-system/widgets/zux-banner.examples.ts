/*
 * Demo scenes for the banner: a message, a prompt with a button, and forms that fit in one line.
 * Classes on the element choose the colour and the layout, while attributes carry the texts, the
 * icon and the close button.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-banner';

export default examples('zux-banner', {
  'Something is wrong': () => html`
    <zux-banner
      class="danger"
      icon="warning"
      heading="You are offline"
      text="What you enter is kept and sent later."
    ></zux-banner>
  `,
  'Something to do': () => html`
    <zux-banner
      heading="A new version is ready"
      text="It takes less than a minute."
      footerBtnText="Update"
      closeable
    ></zux-banner>
  `,
  'In one line': () => html`
    <zux-banner class="light-orange" icon="warning" heading="3 visitors are not registered"></zux-banner>
    <br />
    <zux-banner class="danger embedded centered" text="The e-mail or the password is wrong." closeable></zux-banner>
  `,
});
