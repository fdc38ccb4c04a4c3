/*
 * Shows the media slides in three set-ups: two bare pictures, a list with details and notes, and
 * the card layout opened at its second item. The pictures are SVG drawings made in code, so they
 * need no image server.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { SlideMediaItem } from './slide-item';
import './zux-slides-media';

/**
 * The encoding turns the # of the colours into %23; a bare one would start the fragment and cut
 * the drawing off. The last # is bare on purpose, which keeps ".png" out of the drawing.
 */
const picture = (color: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="400"><rect width="100%" height="100%" fill="${color}"/><circle cx="300" cy="200" r="120" fill="#fff8"/></svg>`,
  )}#.png`;

/**
 * Builds new objects at each call, since the element writes flags, tags and notes into the items
 * it gets. The first photo, at index 0, has no tags.
 */
const photos = (): SlideMediaItem[] =>
  ['#7577ff', '#3aa76d', '#fcae49'].map((color, index) => ({
    value: picture(color),
    type: 'photo',
    tags: index ? ['garland', 'evening'] : [],
    user: { _id: 'u1', firstName: 'Samira', lastName: 'Belkacem' },
    date: Date.now() - 3_600_000,
    location: { title: 'Lyon Part-Dieu' },
    missiondescription: { title: 'Summer window' },
    fieldTitle: 'From the street',
    annotations: [
      { _id: `d${index}`, type: 'dot', text: 'Please refill', isNewVersion: true, coords: { percentX: 46, percentY: 45 } },
      { _id: `t${index}`, type: 'text', text: 'Well done', isNewVersion: true, coords: { percentX: 5, percentY: 10 } },
    ],
  }));

export default examples('zux-slides-media', {
  'Two pictures': () => html`
    <zux-slides-media
      style="height:20rem"
      hideCloseButton
      .items=${[{ value: picture('#7577ff') }, { value: picture('#3aa76d') }]}
    ></zux-slides-media>
  `,
  'On the phone, with what is known of them': () => html`
    <zux-slides-media style="height:36rem" canAnnotate .items=${photos()}></zux-slides-media>
  `,
  'On the desktop': () => html`
    <zux-slides-media style="height:40rem" displayType="card-media" .items=${photos()} .currentSlideIndex=${1}></zux-slides-media>
  `,
});
