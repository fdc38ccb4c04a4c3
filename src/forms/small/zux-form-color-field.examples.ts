/*
 * Shows the small colour, QR code and search elements in named scenes, each a function that builds
 * its template when it is called. The imports register the elements; the panel needs its own,
 * because the colour field loads it only on opening.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-color-panel';
import './zux-entity-search-recent';
import './zux-form-color-field';
import './zux-form-color-picker';
import './zux-form-qrcode';

/**
 * The first scene mounts a modal controller, since its fields open their palette in a modal. The
 * panel beside them stands in the page itself, so it can be seen without a click.
 */
export default examples('zux-form-color-field', {
  'Out of the palette, any other, and to read': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:16px;max-width:320px">
      <zux-form-color-field></zux-form-color-field>
      <zux-form-color-field allowOther .value=${'#3aa76d'}></zux-form-color-field>
      <zux-form-color-field readonly .value=${'#3aa76d'}></zux-form-color-field>
      <zux-color-panel allowOther color="#3aa76d"></zux-color-panel>
    </div>
  `,
  'The choice of the device': () => html`
    <zux-form-color-picker color="#7577ff"></zux-form-color-picker>
    <zux-form-color-picker class="large" color="#fcae49"></zux-form-color-picker>
  `,
  'A QR code': () => html`
    <zux-form-qrcode .value=${'https://www.example.com/store/12'}></zux-form-qrcode>
    <zux-form-qrcode size="medium" readonly .value=${'https://www.example.com/store/12'}></zux-form-qrcode>
  `,
  'Recent searches': () => html`
    <zux-entity-search-recent .values=${['Lyon', 'window display', 'labels']}></zux-entity-search-recent>
  `,
});
