import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';

@Injectable({ providedIn: 'root' })
export class EnvironmentFlows {
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly authentication = inject(AuthenticationService);

  /** Changes to another server, where the user has to log in. Here he is logged out. */
  async setEnvironment(url: string): Promise<void> {
    if (this.authentication.isAdmitted()) return this.authentication.logout({ server: url });
    this.config.setServer(url);
    await this.coreConfig.reload();
  }
}
