/*
 * Shows the signature field in its states side by side: empty, signed, required and invalid,
 * readonly, and from the history. The modal controller in the first example is there for the
 * dialog that a click on a tile opens.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-signature-pad';

/**
 * The drawing has to be encoded, because a bare # as in #fff would start the fragment and cut the
 * SVG off. The final '#.png' stays outside the encoding, so it is a real fragment: the address
 * ends in .png and the picture is unaffected.
 */
const SIGNATURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><rect width="100%" height="100%" fill="#fff"/><path d="M40 120c30-80 60-80 50-20s-30 40 0 0 40-60 40-20 20 20 40-10 20 40 90-10" fill="none" stroke="#000" stroke-width="4"/></svg>',
)}#.png`;

export default examples('zux-form-signature-pad', {
  'To sign, and signed': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:flex;gap:16px">
      <zux-form-signature-pad></zux-form-signature-pad>
      <zux-form-signature-pad .value=${SIGNATURE}></zux-form-signature-pad>
      <zux-form-signature-pad required invalid></zux-form-signature-pad>
    </div>
  `,
  'Readonly, and an earlier answer': () => html`
    <div style="display:flex;gap:16px">
      <zux-form-signature-pad readonly .value=${SIGNATURE}></zux-form-signature-pad>
      <zux-form-signature-pad isHistory .value=${SIGNATURE}></zux-form-signature-pad>
    </div>
  `,
});
