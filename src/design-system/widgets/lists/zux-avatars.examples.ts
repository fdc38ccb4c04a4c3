/*
 * Shows zux-avatars in its three layouts, with made-up people whose names are split at the space
 * into first and last name.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-avatars';

const names = ['Ana Costa', 'Ben Okafor', 'Chloé Petit', 'Dev Patel', 'Élise Roux', 'Finn Berg'];
const people = names.map((name, index) => {
  const [firstName, lastName] = name.split(' ');
  return { _id: String(index), firstName, lastName };
});
/**
 * Four and six people show where the layouts differ: a stack ends in +1 and +3, while a grid shows
 * four faces, or three and +3.
 */
const row = (layout: 'stack' | 'grid' | 'list') => html`
  <div style="display:flex;align-items:start;gap:32px">
    ${[1, 2, 3, 4, 6].map(
      (count) => html`
        <zux-avatars layout=${layout} .users=${people.slice(0, count)} tooltips></zux-avatars>
      `,
    )}
  </div>
`;

export default examples('zux-avatars', {
  'In a row': () => row('stack'),
  'As a group': () => row('grid'),
  'With names': () => html`
    <zux-avatars layout="list" .users=${people.slice(0, 3)}></zux-avatars>
  `,
  'Small, at most two': () => html`
    <zux-avatars size="extra-small" maxDisplay="2" .users=${people}></zux-avatars>
  `,
});
