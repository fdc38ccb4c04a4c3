import { Injectable, inject } from '@angular/core';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import { FEATURES, rowsOf } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';

/** Scans a code and opens what it stands for: a record, whatever a feature knows of it, or else a product. */
@Injectable({ providedIn: 'root' })
export class ScanFlows {
  private readonly features = inject(FEATURES);
  private readonly utils = inject(UtilsService);

  async showBarcodeScanner(): Promise<unknown> {
    const text = await this.showBarcodeScannerRaw();
    return text ? this.onBarcodeResult(text) : undefined;
  }

  showBarcodeScannerRaw(): Promise<string | undefined> {
    return scanBarcode();
  }

  async onBarcodeResult(text: string): Promise<unknown> {
    const code = paramsOf(text);
    const { mode, id } = code;
    if (!mode && !id)
      return this.utils.getPermissions().canViewProductBatch && text ? this.utils.onCheckProductBatch(text) : undefined;
    if (!mode || !id) return undefined;
    const open = rowsOf(this.features, 'scanCodes')[mode];
    if (open) return open(this.utils, code);
    return this.utils.openerOf(mode)?.openById ? this.utils.showEntityDetailById(mode, id) : undefined;
  }
}

/** Codes hold links, or what stands in one behind its question mark. */
export function paramsOf(text: string): Record<string, string> {
  const query = text.slice(text.lastIndexOf('?') + 1);
  return Object.fromEntries(new URLSearchParams(query));
}
