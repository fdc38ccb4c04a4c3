/*
 * Shows the barcode dialog for single codes, several codes, printed text and a price read on
 * request.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-barcode-dialog';

/**
 * The examples that read text set hasScandit, because without it the ocr mode offers the keyboard
 * alone and no camera would appear.
 */
export default examples('zux-form-barcode-dialog', {
  'A code': () => html`
    <div style="height:600px"><zux-form-barcode-dialog></zux-form-barcode-dialog></div>
  `,
  'Several codes at once': () => html`
    <div style="height:600px"><zux-form-barcode-dialog mainMode="matrix" hasScandit></zux-form-barcode-dialog></div>
  `,
  'A printed date': () => html`
    <div style="height:600px"><zux-form-barcode-dialog mainMode="ocr" hasScandit></zux-form-barcode-dialog></div>
  `,
  'A price, when the button is pressed': () => html`
    <div style="height:600px">
      <zux-form-barcode-dialog mainMode="ocr" hasScandit manualOCR priceCheckMode></zux-form-barcode-dialog>
    </div>
  `,
});
