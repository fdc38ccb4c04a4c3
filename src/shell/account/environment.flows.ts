import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';

@Injectable({ providedIn: 'root' })
export class EnvironmentFlows {
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);

  /** Goes on with another server, for which somebody has to log in anew. */
  async setEnvironment(url: string): Promise<void> {
    this.config.setServer(url);
    await this.coreConfig.reload();
  }
}
