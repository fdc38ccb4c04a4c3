import { Injectable, inject } from '@angular/core';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { UtilsService } from '../utils/utils.service';

/** Shows a text or a link as a code that another device reads. */
@Injectable({ providedIn: 'root' })
export class CodeFlows {
  private readonly utils = inject(UtilsService);

  async showQRCode(code: string): Promise<void> {
    const items = [{ name: 'code', type: FormFieldType.qrcode, hideLabel: true }];
    await this.utils.showFormDynamic({
      data: { code },
      options: { title: 'QRCODE', slides: [{ title: '', items }], readonly: true, hideSaveButton: true, height: 'auto', noTenant: true }, // prettier-ignore
    });
  }
}
