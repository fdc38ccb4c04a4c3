/** Shares a dashboard with colleagues. Usually they all see the same one; only where the company wants it, each gets a copy of his own. */
import { Injectable, inject } from '@angular/core';
import { rolesWith } from '@contract/permissions';
import { BrokerService } from '@core/data/broker.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { newObjectId } from '@helpers/ids';
import { ChartService, iconOf } from '@kpis/chart.service';
import { encodeTabs } from '@kpis/dashboards/stored-form';
import type { Dashboard } from '@models/dashboard.model';
import { is } from '@models/filters';
import { SharingFlows } from '@shell/dialogs/sharing.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

const MOST = 5000;
/** How many copies are saved in one request. */
const TOGETHER = 5;

const together = <T>(list: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(list.length / TOGETHER) }, (_, at) => list.slice(at * TOGETHER, (at + 1) * TOGETHER));

type Copy = Pick<Dashboard, '_id' | 'creatorRef'>;

@Injectable({ providedIn: 'root' })
export class DashboardSharing {
  private readonly accounts = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly charts = inject(ChartService);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly progress = inject(ProgressToast);
  private readonly session = inject(SessionService);
  private readonly sharing = inject(SharingFlows);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  /** Nothing when the user cancels. */
  async publishDashboard(dashboard: Dashboard): Promise<Dashboard | undefined> {
    // Not kept for later, as the dashboard would already say that colleagues have it.
    if (this.network.isOffline()) return void (await this.dialog.alert('MANAGEPERMISSIONS', 'NOTSENTOFFLINE'));
    const handsOutCopies = this.session.tenant?.['dashboardCopies'] === true && !dashboard.isNewSharing;
    const saved = await (handsOutCopies ? this.handOut(dashboard) : this.share(dashboard));
    if (saved) this.utils.dashboardUpsert$.emit(saved);
    return saved;
  }

  /** Opens the dashboard to these people. The backend removes the copies that some of them have. */
  private async share(dashboard: Dashboard): Promise<Dashboard | undefined> {
    const usersRef = await this.readers();
    return this.sharing.share(
      'dashboards',
      dashboard,
      { defaultRole: 'viewers', availableRoles: ['editor', 'viewer'], maxUsersCount: MOST, usersRef },
      ({ isNewSharing, viewersRef, publishedUsersRef }) => ({
        isNewSharing: true,
        viewersRef: isNewSharing ? viewersRef : publishedUsersRef,
      }),
    );
  }

  /** The people who can open dashboards at this moment; others have no way to them in their menus. */
  readers(): Promise<string[]> {
    return firstValueFrom(this.accounts.getUsersFromPermissions([...rolesWith('canViewDashboard')], true));
  }

  private async handOut(dashboard: Dashboard): Promise<Dashboard | undefined> {
    const chosen = await this.sharing.showManagePermissions(
      { ...dashboard, editorsRef: [], viewersRef: dashboard.publishedUsersRef },
      { defaultRole: 'viewers', availableRoles: ['viewer'], maxUsersCount: MOST, usersRef: await this.readers() },
    );
    if (!chosen) return undefined;
    const recipients = [...new Set(chosen.viewers)].filter((id) => id !== this.session.userId);
    const saved = await this.progress.during({ message: 'PUBLISHINGDASHBOARD' }, (progress) =>
      this.publish(dashboard, recipients, (part) => progress.emit(part)),
    );
    this.tellCount(recipients.length);
    return saved;
  }

  /**
   * Sends copies. People who have a copy keep it, and it gets the new charts. So nobody loses his copy or gets two, even if
   * this is interrupted: the next attempt continues from there.
   */
  async publish(dashboard: Dashboard, recipients: readonly string[], tell: (part: number) => void): Promise<Dashboard> {
    const { _id, title, description, tabs = [], filters, tags, isQuelm } = dashboard;
    const lastPublishedDate = new Date().toISOString();
    const source = { _id, published: true, lastPublishedDate, publishedUsersRef: [...recipients] };
    const saved = await firstValueFrom(this.charts.saveDashboard(source));
    const copies = await this.copiesOf(_id);
    const known = new Map(copies.map((copy) => [copy.creatorRef, copy._id]));
    const icon = await iconOf(tabs);
    const content = { title, description, tabs: encodeTabs(tabs), filters, tags, isQuelm, lastPublishedDate, ...icon };
    let done = 0;
    for (const some of together(recipients)) {
      this.mustBeOnline();
      const [kept, added] = [some.filter((id) => known.has(id)), some.filter((id) => !known.has(id))];
      const changed = kept.map((id) => ({ _id: known.get(id), ...content }));
      if (changed.length) await firstValueFrom(this.broker.patchAll('dashboards', changed));
      const made = added.map((creatorRef) => ({ ...content, _id: newObjectId(), originalRef: _id, creatorRef }));
      if (made.length) await this.broker.saveMultiple('dashboards', made, TOGETHER);
      done += some.length;
      tell((100 * done) / recipients.length);
    }
    this.mustBeOnline();
    const current = new Set(recipients.map((id) => known.get(id)));
    const left = copies.flatMap((copy) => (current.has(copy._id) ? [] : copy._id));
    if (left.length) await firstValueFrom(this.broker.deleteAll('dashboards', { where: { _id: { inq: left } } }));
    return saved ?? { ...dashboard, ...source };
  }

  /** Puts a change of the dashboard into all copies. */
  async updatePublished({ _id, title, description, tabs = [], filters }: Dashboard): Promise<void> {
    const copies = await this.copiesOf(_id);
    const content = { title, description, tabs: encodeTabs(tabs), filters, ...(await iconOf(tabs)) };
    const changed = copies.map((copy) => ({ _id: copy._id, ...content }));
    for (const some of together(changed)) await firstValueFrom(this.broker.patchAll('dashboards', some));
    this.tellCount(changed.length);
  }

  /** Fails without a network: requests that wait on this device would make copies beside those of the next attempt. */
  private mustBeOnline(): void {
    if (this.network.isOffline()) throw new Error('The network is gone');
  }

  private async copiesOf(id: string): Promise<Copy[]> {
    this.mustBeOnline();
    const copies = this.broker.getAll<Copy>({
      collectionName: 'dashboards',
      fields: ['_id', 'creatorRef'],
      include: [],
      limit: -1,
      noCount: true,
      filters: [[is('originalRef', 'inq', [id])]],
    });
    return firstValueFrom(copies);
  }

  private tellCount(count: number): void {
    void this.dialog.toast({
      message: this.translate.get('PUBLISHDASHBOARDCOUNT', { smart_count: count }),
      icon: 'check',
      iconColor: 'app-color',
      position: 'bottom',
      duration: 5000,
      showBackdrop: false,
      showCloseButton: false,
    });
  }
}
