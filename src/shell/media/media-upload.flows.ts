import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { UploadedMedia } from '@helpers/media-url';

/** Uploads media that people take or choose while they write. */
@Injectable({ providedIn: 'root' })
export class MediaUploadFlows {
  private readonly broker = inject(BrokerService);

  /** Uploads a picture or video. Fails when that is not possible. */
  async onProcessMediaData(medium: unknown): Promise<UploadedMedia> {
    return this.broker.upload({ file: await this.broker.prepareUpload(medium), withDimensions: true });
  }
}
