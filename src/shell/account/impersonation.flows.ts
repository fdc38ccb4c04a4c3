/** Lets administrators use the client as one of their colleagues, and the operator look after another company. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { Persist } from '@core/platform/persist';
import { CoreConfigService } from '@core/services/core-config.service';
import type { InPerson } from '@core/session/account-calls';
import { AuthenticationService } from '@core/session/authentication.service';
import type { SessionTenant, SessionUser } from '@core/session/session-state';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { type Observable, firstValueFrom } from 'rxjs';
import type { SessionEndFlows } from '../frame/session-end.flows';
import { serverErrorOf } from '../utils/outcome.flows';
import { UtilsService } from '../utils/utils.service';

interface NewIdentity {
  token?: string;
  user?: EntityBase;
  tenant?: EntityBase;
  wayBack?: string;
}

type Change = Exclude<Parameters<SessionEndFlows['mayLeave']>[0], 'LOGOUT'>;

/** The fields of a company that are stored for the list of recent ones. */
const KEPT_FIELDS = ['_id', 'name', 'title', 'icon'];
/** Milliseconds without use after which acting as somebody else ends. */
const LONGEST_REST = 3_600_000;
const MINUTE = 60_000;
/** The key under which the way back is stored while the page loads anew. */
const WAY_BACK = 'session.wayBack';
/** Events that show that somebody uses the page. */
const USES = ['pointerdown', 'keydown', 'wheel'];

@Injectable({ providedIn: 'root' })
export class ImpersonationFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  /** When somebody has last used a page, in any tab. */
  @Persist('acting.lastUse', false, undefined, true) private lastUse!: number | null;
  /**
   * Companies by the user who has chosen them. They are stored apart from the session, as that is emptied with each change
   * of company.
   */
  @Persist('recentTenants', false, undefined, true) private tenantsByUser!: Record<string, EntityBase[]> | null;

  /**
   * Lets an administrator who acts as somebody else return to his own account without his password. It is lost when the page
   * is closed, as somebody else may use the device later.
   */
  private wayBack = sessionStorage.getItem(WAY_BACK) ?? undefined;

  constructor() {
    sessionStorage.removeItem(WAY_BACK);
  }

  /** The companies that the user has looked after, the latest first. */
  get recentTenants(): EntityBase[] {
    return this.tenantsByUser?.[this.session.userId ?? ''] ?? [];
  }

  async impersonate(reload = false, host?: HTMLElement): Promise<void> {
    const chosen = await this.utils.showUserSelection({ saveText: 'CONTINUE' }, undefined, host);
    const username = chosen?.data?.username;
    if (username) await this.change('IMPERSONATE', (proof) => this.authentication.impersonate(username, proof), reload);
  }

  async impersonateEnd(): Promise<void> {
    await this.change('ENDIMPERSONATE', (proof) => this.authentication.impersonateEnd(proof));
  }

  /** Ends the session of an administrator who acts as somebody else when nobody has touched a page of it for an hour. */
  watchImpersonation(): void {
    const look = (isUsed: boolean): void => {
      const now = Date.now();
      const rest = now - (this.lastUse ?? now);
      if (rest > LONGEST_REST) void this.authentication.logout({ error: 'SESSIONENDED' });
      else if (isUsed && (!this.lastUse || rest > MINUTE)) this.lastUse = now;
    };
    look(true);
    for (const use of USES) addEventListener(use, () => look(true), { capture: true, passive: true });
    setInterval(() => look(false), MINUTE);
  }

  /**
   * Changes to a company that the user picks. The answer is always false: either nothing was chosen, or the page is about to
   * load anew.
   */
  async impersonateTenantAdmin(reload = false, host?: HTMLElement): Promise<false> {
    if (await this.isAlone()) {
      // The operator creates the first company, and continues in it.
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
    const ask = (proof: InPerson) => this.authentication.impersonateTenantAdmin(tenant._id, proof);
    await this.change('IMPERSONATETENANTADMIN', ask, reload);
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

  /** Work that waits is sent first. Otherwise it would wait until somebody is in this account again. */
  private async change(change: Change, ask: (proof: InPerson) => Observable<NewIdentity>, reload = false): Promise<void> {
    if (!(await this.utils.mayLeave(change))) return;
    let isDone = false;
    while (!isDone) {
      const proof = await this.proveIdentity(change);
      isDone = !proof || (await this.goOn(ask(proof), reload));
    }
  }

  /** False when the backend needs another proof. */
  private async goOn(asked: Observable<NewIdentity>, reload: boolean): Promise<boolean> {
    this.utils.loading$.emit(true);
    try {
      const { token, user, tenant, wayBack } = (await firstValueFrom(asked)) ?? {};
      if (!token || !(user?._id || tenant)) this.utils.loading$.emit(false);
      else {
        await this.authentication.continueAs(token, user as SessionUser, tenant as SessionTenant | undefined);
        if (wayBack) sessionStorage.setItem(WAY_BACK, wayBack);
        await this.coreConfig.reload(reload);
      }
      return true;
    } catch (error) {
      this.utils.loading$.emit(false);
      const isRefused = serverErrorOf(error).message === 'INCORRECTPASSWORD';
      if (isRefused && !this.wayBack) await this.dialog.alert('ERROR', 'INCORRECTPASSWORD', 'rejected', 'danger');
      else if (!isRefused) await this.utils.showGenericError(error);
      if (isRefused) this.wayBack = undefined;
      return !isRefused;
    }
  }

  /**
   * Proves that the user is the administrator who acts as somebody else. The page knows that until it loads anew; after that
   * he has to enter his password, or to log in again where people have none. Undefined when he does not continue.
   */
  private async proveIdentity(title: Change): Promise<InPerson | undefined> {
    const { authentication, session } = this;
    if (!authentication.isImpersonating()) return {};
    if (this.wayBack) return { wayBack: this.wayBack };
    if (session.tenant?.['ssoOnly'] === true) {
      const question = { header: title, message: 'BACKBYLOGIN', acceptText: 'LOGOUT', cancelText: 'CANCEL' };
      if (await this.dialog.confirm(question)) await authentication.logout();
      return undefined;
    }
    const name = session.decodeToken(session.token).impersonatorName;
    const field = { type: FormFieldType.password, required: true, name: 'ownPassword', title: 'PASSWORD', description: name };
    const isWeb = this.coreConfig.isWeb();
    const options = { title, saveText: 'CONTINUE', formDefinition: [field], noTenant: true, width: 480 };
    const answer = await this.utils.showFormDynamic({ options, topLeftIcon: isWeb ? 'close' : 'left' });
    return answer?.data as InPerson | undefined;
  }
}
