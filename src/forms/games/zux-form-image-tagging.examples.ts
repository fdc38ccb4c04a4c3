/*
 * Registers two demos of the tagging game, one being played and one answered, which share a
 * picture and two dots.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-image-tagging';

/**
 * Measures 600 by 450, which is the same 4 to 3 that the field assumes before loading.
 */
const PICTURE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='600' height='450'%3E%3Crect width='100%25' height='100%25' fill='%237577ff'/%3E%3Ccircle cx='300' cy='225' r='120' fill='%23fff8'/%3E%3C/svg%3E";
/**
 * The dots carry no text: their labels come from `answer` by position. The second lies beyond 60
 * percent, so its label stands before the dot.
 */
const DOTS = [
  { _id: 'a', type: 'dot' as const, isNewVersion: true, coords: { percentX: 20, percentY: 20 } },
  { _id: 'b', type: 'dot' as const, isNewVersion: true, coords: { percentX: 70, percentY: 60 } },
];

export default examples('zux-form-image-tagging', {
  'Labels to place': () => html`
    <zux-form-image-tagging
      .image=${{ _downloadURL: PICTURE }}
      .annotations=${DOTS}
      .answer=${['Eye level', 'Front row']}
      .values=${['Front row', 'Display stand', 'Eye level']}
    ></zux-form-image-tagging>
  `,
  // The first label is right. The second differs from "Front row", so that is shown as expected.
  Answered: () => html`
    <zux-form-image-tagging
      readonly
      .image=${{ _downloadURL: PICTURE }}
      .annotations=${DOTS}
      .answer=${['Eye level', 'Front row']}
      .value=${['Eye level', 'Display stand']}
    ></zux-form-image-tagging>
  `,
});
