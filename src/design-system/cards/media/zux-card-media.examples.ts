/*
 * Shows the media card as a grid of tiles, as a large video, as a fullscreen frame and as a sound.
 * Each entry is a function that returns a template. The tiles run from one with nearly every
 * detail to one without any property, so the empty look can be seen too. The fullscreen frame gets
 * its picture through the slot 'main', because the card does not draw `src` in that mode.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import { sampleSound } from '../../testing/sample-sound';
import './zux-card-media';

/**
 * The markup has to be encoded: a bare '#' would begin the fragment of the address and cut the
 * drawing off. '#7577ff' becomes '%237577ff'.
 */
const drawing = (color: string): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 6"><path fill="${color}" d="M0 0h8v6H0z"/><path fill="#fff8" d="m0 6 3-4 2 3 1-1 2 2z"/></svg>`)}`;
const actions = [{ text: 'Download', icon: 'download', handler: () => undefined }];
/**
 * Months count from 0, so 5 is June.
 */
const date = new Date(2026, 5, 12);

export default examples('zux-card-media', {
  Tiles: () => html`
    <div style="display:grid;grid-template-columns:repeat(2,minmax(0,12rem));gap:16px">
      <zux-card-media
        .src=${drawing('#7577ff')}
        headline="Summer window"
        userFullName="Samira Belkacem"
        location="17 Rue du Docteur Bouchut, 69003 Lyon"
        .date=${date}
        .validated=${true}
        .tags=${['garland', 'evening']}
        .actions=${actions}
        flagged
        annotated
      ></zux-card-media>
      <zux-card-media .src=${drawing('#3aa76d')} type="video" mode="selection" headline="Opening" selected></zux-card-media>
      <zux-card-media .src=${drawing('#fc459e')} headline="On the picture" .date=${date} overlaid></zux-card-media>
      <zux-card-media></zux-card-media>
    </div>
  `,
  'Large, with a count of its tags': () => html`
    <div style="max-width:20rem">
      <zux-card-media
        .src=${drawing('#276ef1')}
        type="video"
        size="large"
        .validated=${false}
        .tags=${['garland', 'evening']}
      ></zux-card-media>
    </div>
  `,
  'Over the whole screen': () => html`
    <div style="height:18rem">
      <zux-card-media
        mode="fullscreen"
        headline="Store audit"
        subheading="Shelf"
        userFullName="Samira Belkacem"
        locationTitle="Lyon Part-Dieu"
        .date=${date}
        .tags=${['garland']}
        .actions=${actions}
      >
        <img slot="main" alt="" src=${drawing('#fcae49')} style="width:100%;height:100%;object-fit:cover" />
      </zux-card-media>
    </div>
  `,
  'A sound': () => html`
    <div style="height:10rem">
      <zux-card-media
        class="no-footer"
        type="audio"
        mode="fullscreen"
        size="small"
        .src=${URL.createObjectURL(sampleSound(3))}
      ></zux-card-media>
    </div>
  `,
});
