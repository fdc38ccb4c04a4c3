/** Decides whether somebody who has signed in may use this client. */
import { Injectable, inject } from '@angular/core';
import type { AppType } from '@core/platform/settings';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom } from 'rxjs';

/** The tenant of the operator's own people, who may use the builds of all tenants. */
const OPERATOR_TENANT = 'zuvexa';
const REQUIRED_ROLES: Partial<Record<AppType, string[]>> = { tolvarin: ['team'], quelm: ['academy'] };

@Injectable({ providedIn: 'root' })
export class LoginChecks {
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly network = inject(NetworkService);

  /** The key of the text that says why the user is refused; undefined when he may go on. */
  async run(): Promise<string | undefined> {
    const loaded = this.authentication.hasNewSession() || (await firstValueFrom(this.authentication.getCurrentSession()));
    // Without the user's roles the checks are not possible.
    if (!loaded && !this.session.roles.length) return this.network.isOffline() ? 'HTTPERRORRESPONSE' : 'REQUESTERROR';
    if (!this.hasRequiredRoles()) return 'NoAccess';
    return this.isInOwnBuild() ? undefined : 'NoAccessTenant';
  }

  private hasRequiredRoles(): boolean {
    const { authentication, config, coreConfig } = this;
    const isLegacy = config.isProduction && coreConfig.getAppId() === this.constants.legacyAppId;
    const required = REQUIRED_ROLES[coreConfig.getAppType()] ?? (isLegacy ? ['zuvexa'] : []);
    return authentication.isAdmin() || authentication.hasAllRoles(required);
  }

  /** Whether the user may use this build. Some tenants allow only their own people in theirs. */
  private isInOwnBuild(): boolean {
    const { restrictLogin, tenantName } = this.coreConfig.getTenantConfig() ?? {};
    const { tenant, user } = this.session;
    if (!this.config.isProduction || !restrictLogin || tenant?.name === tenantName) return true;
    const { reviewerDomain } = this.constants;
    return tenant?.name === OPERATOR_TENANT || Boolean(reviewerDomain && user?.username?.endsWith(`@${reviewerDomain}`));
  }
}
