/** Lets administrators use the client as one of their colleagues, and the operator look after another company. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { Persist } from '@core/platform/persist';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { SessionTenant, SessionUser } from '@core/session/session-state';
import { SessionService } from '@core/session/session.service';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { type Observable, firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

interface NewIdentity {
  token?: string;
  user?: EntityBase;
  tenant?: EntityBase;
}

/** The fields of a company that are stored for the list of recent ones. */
const KEPT_FIELDS = ['_id', 'name', 'title', 'icon'];

@Injectable({ providedIn: 'root' })
export class ImpersonationFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  /**
   * Companies by the user who has chosen them. They are stored apart from the session, as that is emptied with each change
   * of company.
   */
  @Persist('recentTenants', false, undefined, true) private tenantsByUser!: Record<string, EntityBase[]> | null;

  /** The companies that the user has looked after, the latest first. */
  get recentTenants(): EntityBase[] {
    return this.tenantsByUser?.[this.session.userId ?? ''] ?? [];
  }

  async impersonate(reload = false, host?: HTMLElement): Promise<void> {
    const chosen = await this.utils.showUserSelection({ saveText: 'CONTINUE' }, undefined, host);
    const username = chosen?.data?.username;
    if (username) await this.change(this.authentication.impersonate(username), reload);
  }

  async impersonateEnd(): Promise<void> {
    // Changes made in the colleague's name are sent now. Otherwise they would wait until somebody acts as him again.
    await this.utils.uploadDatabase();
    await this.change(this.authentication.impersonateEnd());
  }

  /**
   * Changes to a company that the user picks. The answer is always false: either nothing was chosen, or the page is about to
   * load anew.
   */
  async impersonateTenantAdmin(reload = false, host?: HTMLElement): Promise<false> {
    if (await this.isAlone()) {
      // The operator makes the first company there, and goes on in it.
      await this.utils.showConfiguration('tenants', true);
      if (await this.isAlone()) return false;
    }
    const chosen = await this.showTenantSelection(host);
    return this.impersonateTenantAdminSub(chosen?.data, reload);
  }

  /** Whether the operator has no company beside his own. All others see a single one anyway. */
  private async isAlone(): Promise<boolean> {
    if (!this.authentication.isImpersonateTenantAdminRequired()) return false;
    const companies = this.broker.getAll<EntityBase>({ collectionName: 'tenants', limit: 2, include: [], noCount: true });
    return (await firstValueFrom(companies).catch(() => [])).length === 1;
  }

  showTenantSelection(host?: HTMLElement): Promise<DismissDetail<EntityBase> | null> {
    return this.utils.showEntityGrid({
      collectionName: 'tenants',
      title: 'SELECTTENANT',
      saveText: 'CONTINUE',
      showSearch: true,
      required: true,
      host,
      multiple: false,
      keepSelection: true,
      hideAdvancedFilters: true,
      sorts: [{ colId: 'title', sort: 'asc' }],
    });
  }

  async impersonateTenantAdminSub(tenant?: EntityBase | null, reload = false): Promise<false> {
    if (!tenant?._id) return false;
    // The user has chosen the company in which he is already. A reload would only ask him again.
    if (tenant._id === this.session.tenant?._id && !this.authentication.isImpersonating()) return false;
    this.remember(tenant);
    await this.change(this.authentication.impersonateTenantAdmin(tenant._id), reload);
    return false;
  }

  private remember(tenant: EntityBase): void {
    const { userId } = this.session;
    if (!userId) return;
    const kept = Object.fromEntries(Object.entries(tenant).filter(([field]) => KEPT_FIELDS.includes(field))) as EntityBase;
    // A company chosen from the recent ones comes without its picture, so the stored one is kept.
    const before = this.recentTenants.find(({ _id }) => _id === tenant._id);
    const others = this.recentTenants.filter((other) => other !== before);
    this.tenantsByUser = { ...this.tenantsByUser, [userId]: [{ ...before, ...kept }, ...others] };
  }

  private async change(asked: Observable<NewIdentity>, reload = false): Promise<void> {
    this.utils.loading$.emit(true);
    try {
      const { token, user, tenant } = (await firstValueFrom(asked)) ?? {};
      if (!token || !(user?._id || tenant)) return this.utils.loading$.emit(false);
      await this.authentication.continueAs(token, user as SessionUser, tenant as SessionTenant | undefined);
      await this.coreConfig.reload(reload);
    } catch (error) {
      this.utils.loading$.emit(false);
      await this.utils.showGenericError(error);
    }
  }
}
