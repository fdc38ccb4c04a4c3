/*
 * Three demos of the photo editor, which share one generated picture so that no image file has to
 * be fetched: a plain photo, a photo with notes, and a readonly one with a description.
 */
import { html } from 'lit';
import type { PhotoAnnotation } from '@helpers/annotations';
import { examples } from '@design-system/testing/examples';
import './zux-photo-editor';

/**
 * Draws one row of four boxes; map passes the index of the colour as the row. The last box of row
 * 3 spans x 930 to 1100 and y 1260 to 1490, so everything fits within 1200 by 1600.
 */
const shelf = (color: string, row: number): string =>
  [0, 1, 2, 3]
    .map((at) => `<rect x="${at * 280 + 90}" y="${row * 380 + 120}" width="170" height="230" rx="24" fill="${color}"/>`)
    .join('');
const photo = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="1600"><rect width="1200" height="1600" fill="#d5dbe7"/>${['#7577ff', '#fcae49', '#276ef1', '#d44333'].map(shelf).join('')}</svg>`,
)}`;
const annotations: PhotoAnnotation[] = [
  { _id: 'a', type: 'dot', text: 'Refill these', isNewVersion: true, coords: { percentX: 60, percentY: 20 } },
  { _id: 'b', type: 'text', text: 'Well done', isNewVersion: true, coords: { percentX: 10, percentY: 60 }, styles: {} },
];

export default examples('zux-photo-editor', {
  'A photo to draw on': () => html`
    <div style="height:720px"><zux-photo-editor src=${photo}></zux-photo-editor></div>
  `,
  'With notes': () => html`
    <div style="height:720px"><zux-photo-editor src=${photo} .annotations=${annotations}></zux-photo-editor></div>
  `,
  'To look at': () => html`
    <div style="height:720px">
      <zux-photo-editor src=${photo} description="Aisle 4" .isReadonly=${true} .annotations=${annotations}></zux-photo-editor>
    </div>
  `,
});
