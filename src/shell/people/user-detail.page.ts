import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { openLink } from '@design-system/foundation/helpers/open-link';
import '@design-system/widgets/info/zux-profile-summary';
import '@design-system/widgets/links/zux-profile-list';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import '@design-system/widgets/zux-ion-content';
import { is } from '@models/filters';
import type { User } from '@models/user.model';
import { BasePage } from '../pages/base.page';
import { type LiveList, LiveListComponent } from '../pages/live-list.component';
import { PageHeaderComponent } from '../pages/page-header.component';
import { LearnerStripsComponent } from './learner-strips.component';

/** A colleague: who it is, how to reach them, and what they did last. */
@Component({
  selector: 'user-detail-page',
  host: { class: 'page' },
  imports: [LearnerStripsComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="closeModal()">{{ 'PROFILE' | translate }}</app-page-header>
    <zux-ion-content class="page-body" [forceOverscroll]="false">
      <zux-profile-summary
        [user]="user()"
        [earnedPoints]="earnedPoints()"
        [isOnline]="isOnline()"
        [showUserActions]="!isOwn()"
        [canChatSingle]="permissions.canChatSingle"
        [canVideoCall]="permissions.canVideoCall"
        (chat)="onChat()"
        (videocall)="onVideoCall()"
        (call)="onCall()"
      />
      <zux-profile-list [user]="user()" [hideEmails]="hideEmails" />
      @if (permissions.canViewMicrolearning && user(); as learner) {
        <app-learner-strips [user]="$any(learner)" (left)="onLeft()" />
      }
      @if (missions(); as list) {
        <app-live-list [list]="list" />
      }
      @if (posts(); as list) {
        <app-live-list [list]="list" />
      }
    </zux-ion-content>
  `,
  styles: `
    app-live-list,
    app-learner-strips {
      margin-block-start: var(--spacing-16);
    }
  `,
})
export class AppUserDetailPageComponent extends BasePage {
  // Given by whoever opens the page.
  readonly user = signal<(ProfileUser & { _id: string }) | undefined>(undefined);
  readonly earnedPoints = signal<number | null>(null);

  private readonly pubnub = inject(PubnubService);
  private readonly feeds = inject(FeedsService);
  protected readonly isOwn = computed(() => this.user()?._id === this.session.userId);
  protected readonly isOnline = computed(() => this.pubnub.isOnline(this.user()?._id ?? ''));
  protected readonly hideEmails = Boolean(this.session.tenant?.['hideEmails']);

  protected readonly missions = computed<LiveList | undefined>(() => {
    const user = this.user();
    if (!user || !this.permissions.hasTolvarin) return undefined;
    return {
      settings: {
        ...{ heading: 'LASTACTIVITY', collectionName: 'missions', isFramed: true, hideIfEmpty: true, progressCss: 'black' },
        headerClickFn: () => this.utils.showUserMissions(user._id),
        ...{
          filters: [[is('ownerRef', 'eq', user._id), is('status', 'eq', 'finished')]],
          sorts: [{ colId: 'finishedDate', sort: 'desc' }],
        },
      },
      onSelected: (mission) => this.utils.showEntityDetail('mission', mission),
    };
  });

  protected readonly posts = computed<LiveList | undefined>(() => {
    const user = this.user();
    if (!user || !this.permissions.canViewFeed) return undefined;
    return {
      settings: {
        ...{ heading: 'ZUVEXAFEED', collectionName: 'feeds', isFramed: true, hideIfEmpty: true },
        ...{
          filters: this.feeds.getFeedFilters({ ignoreType: true, userId: user._id }),
          sorts: [{ colId: '_ect', sort: 'desc' }],
        },
        headerClickFn: () => this.utils.showUserFeed(user._id),
      },
      onSelected: (post) => this.utils.showEntityDetail('feeds', post),
    };
  });

  /** On the desktop a course is a page of its own, which this one would cover. */
  protected onLeft(): void {
    if (this.coreConfig.isWeb()) void this.closeModal();
  }

  protected async onChat(): Promise<void> {
    await this.utils.showChat(this.user() as unknown as User);
  }

  protected async onVideoCall(): Promise<void> {
    const people = [this.user(), this.session.user] as unknown as User[];
    if (await this.utils.confirmVideocall()) await this.utils.showVideocall(people);
  }

  protected onCall(): void {
    void openLink(`tel:${this.user()?.telephone}`, '_system');
  }
}
