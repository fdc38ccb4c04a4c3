/*
 * Shows the photo field in many states: empty, filled, readonly, as an earlier answer, in a
 * report, with tags and with recognition. The pictures are drawn as SVG inside data addresses, so
 * no image files are needed. The same three pictures and the same notes go into several examples,
 * so that their looks can be compared.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import type { CaptureExtraData } from './photo-answer';
import './zux-form-capture';

/**
 * The drawing must be encoded, as the # of a colour would otherwise begin the fragment of the
 * address and cut the picture short.
 */
const shelf = (colour: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><rect width="100%" height="100%" fill="${colour}"/>` +
      '<g fill="#fff9"><rect x="40" y="60" width="60" height="90" rx="8"/><rect x="130" y="60" width="60" height="90" rx="8"/>' +
      '<rect x="220" y="60" width="60" height="90" rx="8"/><path d="M0 150h400v12H0zM0 270h400v12H0z"/></g></svg>',
  )}`;
const SHELVES = ['#7577ff', '#fcae49', '#3aa76d'].map(shelf);
/**
 * The keys 0 and 1 are places in SHELVES; the third picture has no entry of its own. The ellipse
 * is centred at 250, 105, the middle of the third box of the shelf (220 + 30, 60 + 45). The dot
 * lies on the first box: 17.5% of 400 is 70, and 35% of 300 is 105.
 */
const NOTES: CaptureExtraData = {
  0: {
    drawings: `data:image/svg+xml,${encodeURIComponent(
      '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><ellipse cx="250" cy="105" rx="60" ry="70" fill="none" stroke="#d94030" stroke-width="8"/></svg>',
    )}`,
    annotations: [
      { _id: 'gap', type: 'dot', text: 'Empty', isNewVersion: true, coords: { middleX: 17.5, middleY: 35 } },
      { _id: 'say', type: 'text', text: 'Fill this up', isNewVersion: true, coords: { percentX: 40, percentY: 65 } },
    ],
  },
  1: { tags: ['Window'] },
  distance: [0.12, 5.2, null],
};

/**
 * Lists and objects are bound as properties, with a dot, since an attribute would turn them into
 * text. A field without "multiple" gets a single address instead of a list.
 */
export default examples('zux-form-capture', {
  'To add photos': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-ion-alert-controller></zux-ion-alert-controller>
    <zux-ion-toast-controller></zux-ion-toast-controller>
    <zux-action-sheet-controller></zux-action-sheet-controller>
    <zux-form-capture required multiple min="2" max="5" allowLibrary></zux-form-capture>
  `,
  'Several, with what belongs to them': () => html`
    <zux-form-capture required multiple allowLibrary min="2" max="5" .value=${SHELVES} .extraData=${NOTES}></zux-form-capture>
  `,
  'One, a video, a sound': () => html`
    <div style="display:grid;grid-template-columns:repeat(auto-fill,6.5rem);gap:16px">
      <zux-form-capture allowLibrary .value=${SHELVES[0]}></zux-form-capture>
      <zux-form-capture type="video"></zux-form-capture>
      <zux-form-capture type="audio"></zux-form-capture>
      <zux-form-capture required invalid></zux-form-capture>
    </div>
  `,
  'With tags, and with recognition': () => html`
    <zux-form-capture multiple allowLibrary .tags=${['Window', 'Shelf', 'Till']}></zux-form-capture>
    <zux-form-capture multiple isImageRecognition .algorithm=${{ server: true }} .value=${SHELVES}></zux-form-capture>
  `,
  'Cropped, and a row of photos that overlap': () => html`
    <zux-form-capture crop="square" maxWidth="400" maxHeight="400"></zux-form-capture>
    <zux-form-capture multiple .algorithm=${{ stitch: true }}></zux-form-capture>
  `,
  'Only read, and an earlier answer': () => html`
    <zux-form-capture readonly multiple .value=${SHELVES} .extraData=${NOTES}></zux-form-capture>
    <zux-form-capture isHistory multiple .value=${SHELVES} .extraData=${NOTES}></zux-form-capture>
  `,
  'In a report': () => html`
    <zux-form-capture detailView multiple .value=${SHELVES} .extraData=${NOTES}></zux-form-capture>
  `,
});
