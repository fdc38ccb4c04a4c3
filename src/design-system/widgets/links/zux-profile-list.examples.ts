/*
 * Shows the account page with a full user, one group of links and three companies. As there is
 * only one group, its title is not drawn above the rows.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-profile-list';
import type { ProfileListConfig } from './zux-profile-list';

/**
 * Has a value for each field that the list can show. Of the five tags, three are visible at once
 * and two are in the part that folds out.
 */
const user = {
  firstName: 'Margaux',
  lastName: 'Mercier',
  email: 'margaux.mercier@marigold.example',
  telephone: '+33 4 72 00 00 00',
  role: 'Store manager',
  description: 'Flowers first.',
  hiringDate: '2019-04-01',
  dateOfBirth: '1988-09-12',
  location: { title: 'Lyon Part-Dieu' },
  tags: ['Trainer', 'First aid', 'English', 'Italian', 'Keys'],
};
const config: ProfileListConfig = {
  links: [
    {
      title: 'Account',
      items: [
        { title: 'Personal', icon: 'user' },
        { title: 'Settings', icon: 'settings' },
        { title: 'Security', icon: 'lock' },
        { title: 'About', icon: 'info' },
      ],
    },
  ],
  terms: { title: 'Terms of use', handler: () => undefined },
  // Must return exactly `false` for the button to appear; leaving the function out hides it.
  hideLogout: () => false,
  logoutText: 'Log out',
  socialPages: { twitter: 'https://example.com/a', linkedin: 'https://example.com/b' },
};
/**
 * Without `imageData`, so each avatar is given only the `company` icon.
 */
const tenants = ['Marigold Stores', 'Boulangerie Arnoux', 'Froid Service'].map((title) => ({ title }));

export default examples('zux-profile-list', {
  'Of an administrator': () => html`
    <zux-profile-list style="max-width:560px" .user=${user} .config=${config} .recentItems=${tenants}></zux-profile-list>
  `,
});
