/*
 * Registers two demos of the tagging creator: one without a value, which offers the capture
 * control, and one with a picture that already carries a labelled dot.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-image-tagging-creator';

/**
 * An inline SVG needs no request. Its `#` signs are written as `%23`, because a bare one would end
 * the data URL.
 */
const PICTURE =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='600' height='450'%3E%3Crect width='100%25' height='100%25' fill='%233aa76d'/%3E%3Ccircle cx='300' cy='225' r='120' fill='%23fff8'/%3E%3C/svg%3E";

export default examples('zux-form-image-tagging-creator', {
  'Without a picture': () => html`
    <zux-form-image-tagging-creator></zux-form-image-tagging-creator>
  `,
  'With a label': () => html`
    <zux-form-image-tagging-creator
      .value=${{
        imageUrl: PICTURE,
        annotations: [
          { _id: 'a', type: 'dot' as const, text: 'Eye level', isNewVersion: true, coords: { percentX: 20, percentY: 20 } },
        ],
      }}
    ></zux-form-image-tagging-creator>
  `,
});
