import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { isCutOff } from '@core/data/failures';
import { UrlShortnerService } from '@core/services/outside/url-shortner.service';
import { DialogService } from '@core/ui/dialog.service';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { FeatureDirectory } from '../menus/feature-directory';
import { FEATURES, rowsOf } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';

/** The type of record for each `mode` of a code. */
const RECORDS: Record<string, string> = {
  mission: 'mission',
  aisle: 'aisle',
  location: 'location',
};

/** Scans a code and opens what it stands for: a record, something that a feature recognises, or otherwise a product. */
@Injectable({ providedIn: 'root' })
export class ScanFlows {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly directory = inject(FeatureDirectory);
  private readonly features = inject(FEATURES);
  private readonly links = inject(UrlShortnerService);
  private readonly utils = inject(UtilsService);

  async showBarcodeScanner(): Promise<unknown> {
    const text = await this.showBarcodeScannerRaw();
    if (!text) return undefined;
    return this.onBarcodeResult(isShortLink(text) ? await firstValueFrom(this.links.getDetail(text)) : text);
  }

  showBarcodeScannerRaw(): Promise<string | undefined> {
    return scanBarcode();
  }

  async onBarcodeResult(text: string): Promise<unknown> {
    const code = paramsOf(text);
    const { mode, id } = code;
    if (!mode && !id) {
      const isProduct = text && !/^https?:/i.test(text) && this.utils.getPermissions().canViewProductBatch;
      return isProduct ? this.utils.onCheckProductBatch(text) : this.tellUnknown();
    }
    if (!mode || !id) return this.tellUnknown();
    if (mode === 'campaign') return this.startRequest(id);
    const open = rowsOf(this.features, 'scanCodes')[mode];
    if (open) return open(this.utils, code);
    const type = RECORDS[mode];
    if (!type) return this.tellUnknown();
    return this.utils.openerOf(type)?.openById ? this.utils.showEntityDetailById(type, id) : this.directory.tellMissing();
  }

  /** Starts a request from its code. Only campaigns that people may start themselves have codes. */
  private async startRequest(id: string): Promise<unknown> {
    try {
      const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
      if (campaign?.type === 'service') return await this.utils.afterShowServiceCreate(campaign);
    } catch (error) {
      if (isCutOff(error)) return this.utils.showGenericError(error);
    }
    return this.tellUnknown();
  }

  /** Tells the user that the code opens nothing. Otherwise he would scan it again and again. */
  private async tellUnknown(): Promise<void> {
    await this.dialog.createToast({
      message: 'CODEOPENSNOTHING',
      icon: 'scan',
      position: 'top',
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
  }
}

const isShortLink = (text: string): boolean => URL.canParse(text) && new URL(text).pathname.startsWith('/s/');

/** The parameters of a code, which holds either a link or only the part after its question mark. */
function paramsOf(text: string): Record<string, string> {
  const start = text.indexOf('?');
  return Object.fromEntries(new URLSearchParams(start > 0 ? text.slice(start) : text));
}
