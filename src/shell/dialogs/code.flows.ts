import { Injectable, inject } from '@angular/core';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@helpers/markup';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import { renderQrCode } from '@helpers/qr-code';

/** Shows a text or a link as a code that another device reads. */
@Injectable({ providedIn: 'root' })
export class CodeFlows {
  private readonly dialog = inject(DialogService);

  /** Shows a code that opens a record when it is scanned. `mode` is the type of the record, as in links. */
  showEntityQRCode({ _id }: { _id: string }, mode: string, title?: string): Promise<void> {
    const address = `${location.origin}${location.pathname}?mode=${mode}&id=${encodeURIComponent(_id)}`;
    return this.showQRCode(address, title && escapeMarkup(title));
  }

  /** Shows a text as a code. With `canCopy` people can also copy it or send it to others. */
  async showQRCode(code: string, title = 'QRCODE', canCopy = false): Promise<void> {
    const img = await renderQrCode(code, document.createElement('canvas'), 'large', '', true);
    if (!canCopy) return void (await this.dialog.alert(title, 'SCANWITHPHONE', null, 'with-code', img));
    const texts = { header: title, message: 'SCANORSEND', acceptText: 'COPYLINK', cancelText: 'CLOSE' };
    if ((await this.dialog.confirm({ ...texts, cssClass: 'with-code', img })) === true) await copyTextToClipboard(code);
  }
}
