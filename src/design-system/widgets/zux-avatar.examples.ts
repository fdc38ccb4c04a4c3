/*
 * Draws the avatar in its sizes, with different people, with its marks and without a person. All
 * groups but the first put their avatars into one `row`, and the first uses two, for initials and
 * for pictures. The last group also shows the fallbacks: an avatar without any data, and a picture
 * that cannot be loaded and gives way to initials.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-avatar';

const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;align-items:center;gap:16px">${content}</div>
`;
const SIZES = ['extra-small', 'small', 'medium', 'large', 'extra-large'];
const lea = { _id: '1', firstName: 'Léa', lastName: 'Moreau' };
/**
 * The encoding is needed because a bare `#` in the colours would end the image data there. The
 * `#.png` behind it is a fragment: it does not belong to the drawing and only lets the address end
 * like that of a picture file.
 */
const face = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="#f4c9a8"/><path d="M6 18a14 14 0 0 1 28 0v-8H6z" fill="#5b3a29"/><circle cx="20" cy="21" r="10" fill="#e8ad85"/><path d="M4 40a16 12 0 0 1 32 0" fill="#7577ff"/></svg>',
)}#.png`;

export default examples('zux-avatar', {
  Sizes: () => html`
    ${row(
      SIZES.map(
        (size) => html`
          <zux-avatar size=${size} .user=${lea}></zux-avatar>
        `,
      ),
    )}
    <br />
    ${row(
      SIZES.map(
        (size) => html`
          <zux-avatar size=${size} imgSrc=${face}></zux-avatar>
        `,
      ),
    )}
  `,
  People: () =>
    row(
      ['Ana Costa', 'Ben Okafor', 'Chloé Petit', 'Dev Patel', 'Élise Roux', 'Finn Berg'].map((name) => {
        // These people have no `_id`, so the ground of their initials is worked out from the name.
        const [firstName, lastName] = name.split(' ');
        return html`
          <zux-avatar .user=${{ firstName, lastName }}></zux-avatar>
        `;
      }),
    ),
  'Presence, news, stories': () =>
    row(html`
      <zux-avatar .user=${lea} isOnline></zux-avatar>
      <zux-avatar .user=${lea} hasNotifications></zux-avatar>
      <zux-avatar size="large" .user=${lea} .notificationCount=${12}></zux-avatar>
      <zux-avatar size="large" imgSrc=${face} hasStoryToView></zux-avatar>
      <zux-avatar size="large" imgSrc=${face} hasViewedStory hasRecordedVideo></zux-avatar>
      <zux-avatar size="large" imgSrc=${face} hasLiveVideo></zux-avatar>
      <zux-avatar size="large" imgSrc=${face} isVip></zux-avatar>
    `),
  'What is no person': () =>
    row(html`
      <zux-avatar icon="store" color="success" frame="square"></zux-avatar>
      <zux-avatar iconText="+3"></zux-avatar>
      <zux-avatar></zux-avatar>
      <zux-avatar imgSrc="./assets/no-such.png" .user=${lea}></zux-avatar>
    `),
});
