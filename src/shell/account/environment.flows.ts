import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';

@Injectable({ providedIn: 'root' })
export class EnvironmentFlows {
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);

  /** Changes to another server. The user has to log in there. */
  async setEnvironment(url: string): Promise<void> {
    this.config.setServer(url);
    await this.coreConfig.reload();
  }
}
