/*
 * Shows zux-user-profile with a rich record and with a name alone. The second has no role, tags or
 * contact values, so only the header with picture and name remains.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-user-profile';

/**
 * Has no dateOfBirth, so five rows appear and the birthday is left out.
 */
const lea = {
  _id: '1',
  firstName: 'Léa',
  lastName: 'Moreau',
  email: 'lea.moreau@marigold.example',
  telephone: '+33 6 12 34 56 78',
  company: 'Marigold Stores',
  aclRole: { title: 'Store manager' },
  location: { title: 'Lyon Part-Dieu' },
  hiringDate: '2019-04-01',
  tags: ['first aid', 'trainer'],
};

export default examples('zux-user-profile', {
  'All that is known': () => html`
    <zux-user-profile .user=${lea}></zux-user-profile>
  `,
  'A name alone': () => html`
    <zux-user-profile .user=${{ firstName: 'Ben', lastName: 'Okafor' }}></zux-user-profile>
  `,
});
