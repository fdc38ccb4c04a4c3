/*
 * Supplies two examples of the permissions element: a short list with different roles, and a very
 * long one that reaches its limit of people. Both take generated users and are placed in the same
 * frame.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import type { SharingRole } from './sharing';
import './zux-form-permissions';

const NAMES = ['Maya Rowe', 'Owen Park', 'Lena Sol', 'Tom Birch', 'Iris Vale'].map((name) => name.split(' '));
/**
 * The offset shifts names and ids alike, which keeps the lists of one example free of shared ids:
 * people(2, 1) gives u1 "Owen Park 1" and u2 "Lena Sol 2". Names start again after the fifth, but
 * the number keeps them apart.
 */
const people = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => {
    const [firstName, lastName] = NAMES[(index + from) % NAMES.length];
    return { _id: `u${from + index}`, firstName, lastName: `${lastName} ${from + index}` };
  });

/**
 * The fixed height gives the element, which is 100% high, something to fill.
 */
const shared = (content: unknown) => html`
  <zux-ion-modal-controller></zux-ion-modal-controller>
  <div style="height:600px">${content}</div>
`;

export default examples('zux-form-permissions', {
  'A few people': () =>
    shared(html`
      <zux-form-permissions
        canChangeOwner
        .owner=${people(1)[0]}
        .editors=${people(2, 1)}
        .viewers=${people(1, 3)}
        .undefinedUserRoles=${people(1, 4)}
      ></zux-form-permissions>
    `),
  '5,000 people': () =>
    shared(html`
      <zux-form-permissions
        .owner=${people(1)[0]}
        .viewers=${people(5000, 1)}
        .availableRoles=${['editor', 'viewer'] satisfies SharingRole[]}
        .maxUsersCount=${5000}
      ></zux-form-permissions>
    `),
});
