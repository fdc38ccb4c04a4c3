/** A user's profile: who he is, how to reach him, and a tab for each kind of work. The page provides the content of the first tab. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, output, signal } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { NetworkService } from '@core/services/network.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/info/zux-profile-summary';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import '@design-system/widgets/tabs/zux-tabs';
import { userDisplayName } from '@helpers/text';
import type { TabChange } from '../../pages/base.page';
import { UtilsService } from '../../utils/utils.service';
import { lateCode } from '../../pages/late-code';
import { ProfileActivityComponent } from './profile-activity.component';
import { type ProfileTab, profileTabsOf } from './profile-tabs';

export type ShownUser = ProfileUser & { _id: string; hasAccess?: boolean; hasLeft?: boolean };

@Component({
  selector: 'app-profile',
  imports: [ProfileActivityComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-profile-summary
      [user]="user()"
      [personalView]="personalView()"
      [earnedPoints]="earnedPoints()"
      [isOnline]="isOnline()"
      [isImpersonating]="isImpersonating"
      [showUserActions]="!personalView() && hasAccess() && !hasLeft()"
      [canChatSingle]="permissions.canChatSingle"
      [canVideoCall]="permissions.canVideoCall"
      (chat)="$event.stopPropagation(); chat.emit()"
      (videocall)="$event.stopPropagation(); videocall.emit()"
      (call)="$event.stopPropagation(); call.emit()"
      (edit)="onEdit()"
    />
    @if (!hasAccess() && !hasLeft()) {
      <p>{{ 'HASNOACCESS' | translate }}</p>
    } @else {
      @if (tabs().length > 1) {
        <zux-tabs [tabs]="tabs()" [initialIndex]="index()" (tabSelected)="onTab($event)" />
      }
      @let shown = tab();
      @switch (shown) {
        @case ('account') {
          @if (hasLeft()) {
            <p>{{ 'USERDEACTIVATED' | translate }}</p>
          }
          <ng-content />
        }
        @default {
          @if (user(); as person) {
            @defer (when hasActivity()) {
              <app-profile-activity [user]="person" [tab]="shown" [personalView]="personalView()" (left)="left.emit()" />
            } @placeholder {
              @if (isOffline()) {
                <p role="alert">{{ 'PROFILEOFFLINE' | translate }}</p>
              } @else {
                <zux-loader class="absolute" />
              }
            }
          }
        }
      }
    }
    <ng-content select="app-update-banner" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      position: relative;
    }
    zux-tabs {
      display: block;
      margin-block-end: var(--spacing-16);
    }
    p {
      color: var(--ink-soft);
      text-align: center;
    }
  `,
})
export class ProfileComponent {
  readonly user = input<ShownUser | null>();
  /** True for the profile of the user himself. */
  readonly personalView = input(false);
  /** Undefined while the points are being read. */
  readonly earnedPoints = input<number | null | undefined>(null);
  readonly isOnline = input(false);
  // These have the names of the summary's events, which are stopped so that the page does not get them twice.
  /** Listening is optional. */
  readonly chat = output<void>();
  /** Listening is optional. */
  readonly videocall = output<void>();
  /** Listening is optional. */
  readonly call = output<void>();
  /** Emitted when something opens in place of the page. Listening is optional. */
  readonly left = output<void>();

  protected readonly hasActivity = lateCode(() => import('./profile-activity.component'));
  protected readonly isOffline = inject(NetworkService).offline;
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly isWeb = inject(CoreConfigService).isWeb();
  protected readonly permissions = this.authentication.getPermissions();
  protected readonly isImpersonating = this.authentication.isImpersonating();
  protected readonly index = signal(0);
  private readonly plans = profileTabsOf(this.permissions);
  protected readonly tab = computed((): ProfileTab => this.plans[this.index()]?.value ?? 'account');
  protected readonly hasAccess = computed(() => this.personalView() || this.user()?.hasAccess !== false);
  /** Of people who were deleted not even the name is left. */
  protected readonly hasLeft = computed(() => {
    const user = this.user();
    return !!user && !this.personalView() && (user.hasLeft === true || (!userDisplayName(user) && !this.isOffline()));
  });

  /** Phones have no room for icons in the tabs. */
  protected readonly tabs = computed(() => {
    this.translate.version();
    return this.plans.map(({ value, icon, title }) => {
      const label = this.translate.get(title);
      return { value, title: label, ...(this.isWeb && { icon, iconColor: 'app-color' }) };
    });
  });

  constructor() {
    inject(EventTrackingService).trackEvent('generalProfile');
  }

  /** A tap on the user's own picture lets him change it. */
  protected async onEdit(): Promise<void> {
    const changed = await this.utils.showProfileEdit();
    if (changed) this.utils.profileEdited$.emit(changed);
  }

  protected onTab({ detail }: TabChange): void {
    this.index.set(detail.nextIndex);
  }
}
