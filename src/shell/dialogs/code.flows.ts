import { Injectable, inject } from '@angular/core';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { UtilsService } from '../utils/utils.service';

/** Shows a text or a link as a code that another device reads. */
@Injectable({ providedIn: 'root' })
export class CodeFlows {
  private readonly utils = inject(UtilsService);

  /** Whoever scans it opens the record: `mode` says what it is. */
  showEntityQRCode({ _id }: { _id: string }, mode: string, title?: string): Promise<void> {
    const address = `${location.origin}${location.pathname}?mode=${mode}&id=${encodeURIComponent(_id)}`;
    return this.showQRCode(address, title);
  }

  async showQRCode(code: string, title = 'QRCODE'): Promise<void> {
    const items = [{ name: 'code', type: FormFieldType.qrcode, hideLabel: true }];
    await this.utils.showFormDynamic({
      data: { code },
      options: { title, slides: [{ title: '', items }], readonly: true, hideSaveButton: true, height: 'auto', noTenant: true }, // prettier-ignore
    });
  }
}
