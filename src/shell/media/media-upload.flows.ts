import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { UploadedMedia } from '@design-system/foundation/helpers/media-url';

/** Sends what somebody took or chose while writing. */
@Injectable({ providedIn: 'root' })
export class MediaUploadFlows {
  private readonly broker = inject(BrokerService);

  /** Fails when the file does not arrive. */
  async onProcessMediaData(medium: unknown): Promise<UploadedMedia> {
    return this.broker.upload({ file: await this.broker.prepareUpload(medium), withDimensions: true });
  }
}
