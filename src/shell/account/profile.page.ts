import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NoConnection } from '@core/data/failures';
import { unsentWorkChanged$ } from '@core/data/offline/unsent-changes';
import { TranslatePipe } from '@core/services/translate.pipe';
import { loadAhead } from '@helpers/load-ahead';
import type { LinksMenuItem } from '@design-system/widgets/links/zux-links-menu';
import '@design-system/widgets/links/zux-profile-list';
import type { RecentTenant } from '@design-system/widgets/links/zux-profile-list';
import '@design-system/widgets/zux-ion-content';
import { firstValueFrom } from 'rxjs';
import { BasePage } from '../pages/base.page';
import { lateCode } from '../pages/late-code';
import { ProfileComponent, type ShownUser } from '../people/profile/profile.component';
import { AppUpdateBannerComponent } from './app-update-banner.component';
import { ImpersonationFlows } from './impersonation.flows';
import { ProfileLinks } from './profile-links';
import { type SettingsArea, SettingsAreaComponent } from './settings-area.component';

/** The area for each link, in the order of the links, including hidden ones. */
const AREAS: SettingsArea[] = ['PERSONAL', 'SETTINGS', 'SECURITY', 'ABOUT'];

/** The user's own page: his profile, his points, and all settings. */
@Component({
  selector: 'app-profile-page',
  imports: [AppUpdateBannerComponent, ProfileComponent, SettingsAreaComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './profile.page.html',
  styleUrl: './profile.page.css',
})
export class AppProfilePageComponent extends BasePage {
  /** Set by the code that opens the page in a dialog and wants no banner there. */
  disableAppUpdateBanner = false;
  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly record = signal(this.session.user);
  /** The user with his role, which a renewed session lacks. */
  protected readonly user = computed(() => {
    const user = this.record();
    return user && ({ aclRole: this.session.allRoles.find(({ _id }) => _id === user['aclRoleRef']), ...user } as ShownUser);
  });
  protected readonly earnedPoints = signal<number | null | undefined>(
    !this.isOffline() && this.permissions.canViewMicrolearning ? undefined : null,
  );
  protected readonly hideEmails = Boolean(this.session.tenant?.['hideEmails']);
  private readonly impersonation = inject(ImpersonationFlows);
  private readonly links = inject(ProfileLinks);
  private readonly waiting = signal(0);
  private readonly theme = toSignal(this.utils.toggleDarkMode$);
  protected readonly hasSettings = lateCode(() => import('./settings-area.component'));
  protected readonly selectedIndex = signal(0);
  protected readonly config = computed(() => {
    this.translate.version();
    this.isOffline();
    this.theme();
    return this.links.create(this.user(), this.waiting());
  });
  protected readonly area = computed(() => AREAS[this.selectedIndex()] ?? 'PERSONAL');
  /** Changing the company needs a network. */
  protected readonly recentTenants = computed((): RecentTenant[] => {
    if (this.isOffline() || !this.authentication.isAdmin()) return [];
    return this.impersonation.recentTenants.map(({ _id, title, name, icon }) => ({
      _id,
      title: String(title ?? name ?? ''),
      imageData: (icon as { _downloadURL?: string } | undefined)?._downloadURL,
    }));
  });

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.authentication.profileUpdated$, (user) => this.record.set(user));
    this.addSubscription(unsentWorkChanged$, () => void this.updateOfflineEntitiesCount());
    void this.updateOfflineEntitiesCount();
    loadAhead(async () => this.keepRead(['lessons', 'courses'], () => this.readPoints()));
  }

  /** On the desktop the links of the account open their area beside them. */
  protected onItemClick(item: LinksMenuItem): void {
    const place = this.config().links?.[0]?.items.findIndex(({ title }) => title === item.title) ?? -1;
    if (this.isWeb && AREAS[place]) this.selectedIndex.set(place);
    else item.handler?.(item);
  }

  /** Reads the points. The page is shown before they are there. */
  private async readPoints(): Promise<void> {
    const { userId } = this.session;
    if (!userId || !this.permissions.canViewMicrolearning) return;
    if (this.isOffline()) throw new NoConnection('the points');
    const { UsersService } = await import('@core/services/users.service');
    const { earnedPoints } = await firstValueFrom(this.injector.get(UsersService).getMainInfoData(userId));
    this.earnedPoints.set(earnedPoints);
  }

  private async updateOfflineEntitiesCount(): Promise<void> {
    // The user can log out, too, when the database of his device fails.
    this.waiting.set(await this.utils.getOfflineEntitiesCount().catch(() => this.waiting()));
  }
}
