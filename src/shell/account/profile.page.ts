import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { unsentWorkChanged$ } from '@core/data/offline/unsent-changes';
import '@design-system/widgets/info/zux-profile-summary';
import type { LinksMenuItem } from '@design-system/widgets/links/zux-links-menu';
import '@design-system/widgets/links/zux-profile-list';
import type { RecentTenant } from '@design-system/widgets/links/zux-profile-list';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import '@design-system/widgets/zux-ion-content';
import { BasePage } from '../pages/base.page';
import { AppUpdateBannerComponent } from './app-update-banner.component';
import { ImpersonationFlows } from './impersonation.flows';
import { ProfileLinks } from './profile-links';

/** The user's own page: who one is, and all that can be set. */
@Component({
  selector: 'app-profile-page',
  imports: [AppUpdateBannerComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-ion-content class="page-body" [forceOverscroll]="false">
      <div class="column">
        <zux-profile-summary
          [user]="user()"
          [personalView]="true"
          [isOnline]="!isOffline()"
          [isImpersonating]="isImpersonating"
        ></zux-profile-summary>
        @if (!disableAppUpdateBanner) {
          <app-update-banner />
        }
        <zux-profile-list
          [config]="config()"
          [user]="user() ?? undefined"
          [hideEmails]="hideEmails"
          [recentItems]="recentTenants()"
          (clicked)="onItemClick($any($event).detail)"
          (seeAll)="utils.impersonateTenantAdmin(true)"
          (avatarClicked)="utils.impersonateTenantAdminSub($any($event).detail, true)"
          (logout)="onLogout()"
        ></zux-profile-list>
      </div>
    </zux-ion-content>
  `,
  styles: `
    .column {
      max-width: 35rem;
      margin: auto;
      --banner-side: 0;
    }
  `,
})
export class AppProfilePageComponent extends BasePage {
  /** Whoever opens the page in a dialog may hide it. */
  disableAppUpdateBanner = false;
  protected readonly user = signal(this.session.user as ProfileUser | null);
  protected readonly isImpersonating = this.authentication.isImpersonating();
  protected readonly hideEmails = Boolean(this.session.tenant?.['hideEmails']);
  private readonly impersonation = inject(ImpersonationFlows);
  private readonly links = inject(ProfileLinks);
  private readonly waiting = signal(0);
  private readonly theme = toSignal(this.utils.toggleDarkMode$);
  protected readonly config = computed(() => {
    this.translate.version();
    this.isOffline();
    this.theme();
    return this.links.create(this.user(), this.waiting());
  });
  /** Nobody changes the company without a network. */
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
    this.addSubscription(this.authentication.profileUpdated$, (user) => this.user.set(user as ProfileUser));
    this.addSubscription(unsentWorkChanged$, () => void this.updateOfflineEntitiesCount());
    void this.updateOfflineEntitiesCount();
  }

  protected onItemClick(item: LinksMenuItem): void {
    item.handler?.(item);
  }

  protected onLogout(): void {
    void this.authentication.logout();
  }

  private async updateOfflineEntitiesCount(): Promise<void> {
    this.waiting.set(await this.utils.getOfflineEntitiesCount());
  }
}
