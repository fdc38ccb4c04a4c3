import { Injectable, inject } from '@angular/core';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import { renderQrCode } from '@design-system/foundation/helpers/qr-code';

/** Shows a text or a link as a code that another device reads. */
@Injectable({ providedIn: 'root' })
export class CodeFlows {
  private readonly dialog = inject(DialogService);

  /** Whoever scans it opens the record: `mode` says what it is. */
  showEntityQRCode({ _id }: { _id: string }, mode: string, title?: string): Promise<void> {
    const address = `${location.origin}${location.pathname}?mode=${mode}&id=${encodeURIComponent(_id)}`;
    return this.showQRCode(address, title && escapeMarkup(title));
  }

  async showQRCode(code: string, title = 'QRCODE'): Promise<void> {
    const picture = await renderQrCode(code, document.createElement('canvas'), 'large', '', true);
    await this.dialog.alert(title, 'SCANWITHPHONE', null, 'with-code', picture);
  }
}
