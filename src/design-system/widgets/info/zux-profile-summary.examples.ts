/*
 * Shows the summary twice, for a colleague and as one's own page. The colleague gets all three
 * contact buttons, the phone one because the user has a number. The own page has an edit button in
 * the corner, and its single point shows the unit in the singular.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-profile-summary';

const user = {
  _id: 'camille',
  firstName: 'Camille',
  lastName: 'Bernard',
  role: 'Store manager',
  company: 'Marigold Stores',
  location: { title: 'Lyon Part-Dieu' },
  telephone: '+33 4 72 00 00 00',
};
const card = 'max-width:36rem;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)';

export default examples('zux-profile-summary', {
  'A colleague': () => html`
    <zux-profile-summary
      style=${card}
      .user=${user}
      .earnedPoints=${420}
      isOnline
      showUserActions
      canChatSingle
      canVideoCall
    ></zux-profile-summary>
  `,
  'One’s own profile': () => html`
    <zux-profile-summary
      style=${card}
      .user=${user}
      .earnedPoints=${1}
      personalView
      .rightHeaderButtons=${[{ icon: 'edit', shape: 'circular', fill: 'transparent', color: 'dark-to-light' }]}
    ></zux-profile-summary>
  `,
});
