/*
 * Shows the shared profile in a modal and turns its events into a chat, a video call, a phone call
 * or the closing of the modal. The user signal drives the page: the id computed from it selects
 * whose presence is followed and tells whether the profile is the reader's own.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { openLink } from '@helpers/open-link';
import '@design-system/widgets/links/zux-profile-list';
import '@design-system/widgets/zux-ion-content';
import type { User } from '@models/user.model';
import { map, switchMap } from 'rxjs';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';
import { ProfileComponent, type ShownUser } from './profile/profile.component';

/** A colleague: who he is, how to reach him, and what he does. */
@Component({
  selector: 'user-detail-page',
  host: { class: 'page' },
  imports: [PageHeaderComponent, ProfileComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon()" (closed)="closeModal()">{{ 'PROFILE' | translate }}</app-page-header>
    <zux-ion-content class="page-body">
      <app-profile
        [user]="user()"
        [personalView]="isOwn()"
        [earnedPoints]="earnedPoints()"
        [isOnline]="isOnline()"
        (chat)="onChat()"
        (videocall)="onVideoCall()"
        (call)="onCall()"
        (left)="onLeft()"
      >
        <zux-profile-list [user]="user()" [hideEmails]="hideEmails" />
      </app-profile>
    </zux-ion-content>
  `,
})
export class AppUserDetailPageComponent extends BasePage {
  // Set by the code that opens the page.
  readonly user = signal<ShownUser | undefined>(undefined);
  readonly earnedPoints = signal<number | null>(null);

  private readonly pubnub = inject(PubnubService);
  private readonly userId = computed(() => this.user()?._id ?? '');
  /**
   * When the id changes, switchMap gives up the former subscription. Each event becomes a new
   * object, because a signal that gets an equal value does not notify its readers, and isOnline
   * would then not be computed again.
   */
  private readonly presence = toSignal(
    toObservable(this.userId).pipe(
      switchMap((id) => this.pubnub.getOnlineStatusChanges(id ? [id] : [])),
      map(() => ({})),
    ),
  );
  protected readonly isOwn = computed(() => this.userId() === this.session.userId);
  protected readonly isOnline = computed(() => {
    // Read only for the dependency. The answer itself comes from the service on the next line.
    this.presence();
    return this.pubnub.isOnline(this.userId());
  });
  /**
   * Read once when the page is created, so a later change of the tenant has no effect on an open
   * profile.
   */
  protected readonly hideEmails = Boolean(this.session.tenant?.['hideEmails']);

  /** On the desktop a course opens as a page, which this modal would cover. */
  protected onLeft(): void {
    if (this.coreConfig.isWeb()) void this.closeModal();
  }

  protected async onChat(): Promise<void> {
    await this.utils.showChat(this.user() as User);
  }

  protected async onVideoCall(): Promise<void> {
    const people = [this.user(), this.session.user] as User[];
    // One's own profile is ruled out first, so the question does not even appear there. The call
    // starts only after a yes.
    if (!this.isOwn() && (await this.utils.confirmVideocall(people))) await this.utils.showVideocall(people);
  }

  protected onCall(): void {
    void openLink(`tel:${this.user()?.telephone}`, '_system');
  }
}
