/** The page of a colleague, on the web. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, signal } from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { TranslatePipe } from '@core/services/translate.pipe';
import { Latest } from '@helpers/async';
import { userDisplayName } from '@helpers/text';
import '@design-system/widgets/links/zux-profile-list';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-ion-content';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ProfileComponent, type ShownUser } from '@shell/people/profile/profile.component';
import { AppUserDetailPageComponent } from '@shell/people/user-detail.page';
import { firstValueFrom } from 'rxjs';

@Component({
  selector: 'user-page',
  host: { class: 'page single-column' },
  imports: [FullscreenButtonComponent, PageHeaderComponent, ProfileComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      @if (user(); as user) {
        <zux-breadcrumbs
          [showHome]="true"
          [homeName]="'USERS' | translate"
          [items]="[nameOf(user)]"
          (homeSelected)="goToUsers()"
        />
      }
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (user(); as user) {
        <app-profile
          [user]="user"
          [personalView]="isOwn()"
          [isOnline]="isOnline()"
          (chat)="onChat()"
          (videocall)="onVideoCall()"
          (call)="onCall()"
        >
          <zux-profile-list [user]="user" [hideEmails]="hideEmails" />
        </app-profile>
      } @else if (problem(); as text) {
        <p role="alert">{{ text | translate }}</p>
      }
    </zux-ion-content>
  `,
})
export class UserPageComponent extends AppUserDetailPageComponent implements OnInit {
  /**
   * A translation key. The template shows it only while there is no user, and `onNetworkChange`
   * takes it as the sign that reading again is worthwhile.
   */
  protected readonly problem = signal<string | undefined>(undefined);
  /**
   * A field, because the template can call only members of the class.
   */
  protected readonly nameOf = userDisplayName;
  /**
   * Tells whether an answer still belongs to the read that was started last.
   */
  private readonly reading = new Latest();

  override ngOnInit(): void {
    super.ngOnInit();
    // Reads when the address names somebody other than the user shown. Otherwise a running read is
    // dropped: if the address goes from A to B and back to A before B has arrived, B must not
    // replace A.
    this.followAddress(['id'], ({ id }) => {
      if (id && id !== this.user()?._id) void this.read(id);
      else this.reading.drop();
    });
  }

  /**
   * Ends with either a user or a problem, never both. Failures are caught here, so callers need
   * not wait for the result or handle errors.
   */
  private async read(id: string): Promise<void> {
    // Has to be called before the request, so that each new read outdates the one before it.
    const isLatest = this.reading.start();
    // The text for an answer that arrives without a user. It stays unless the request itself
    // fails, in which case the handler below replaces it.
    let problem: string | undefined = 'NOTFOUNDTEXT';
    const user = await firstValueFrom(this.broker.getById<ShownUser>('user', id)).catch((error: unknown) => {
      problem = isCutOff(error) ? 'NOTSENTOFFLINE' : 'ERROR';
      return null;
    });
    // Another user was opened meanwhile.
    if (!isLatest()) return;
    // If the user does not exist, the answer is an empty object.
    this.user.set(user?._id ? user : undefined);
    // Also clears the message of an earlier attempt once a user has been found.
    this.problem.set(user?._id ? undefined : problem);
  }

  /**
   * Tries again once the device is online, but only if a problem is shown; a user who is already
   * on the page is not read anew. The id comes from the address, because `user` is empty after a
   * failure.
   */
  protected override onNetworkChange(): void {
    super.onNetworkChange();
    const { id } = this.route.snapshot.params;
    if (id && this.problem() && !this.isOffline()) void this.read(id);
  }

  /** A course opens in place of this page, so there is nothing to close. */
  protected override onLeft(): void {}

  goToUsers(): void {
    this.goTo('users');
  }
}
