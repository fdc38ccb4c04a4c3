/** A colleague as a page of its own, on the web. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/info/zux-profile-summary';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-ion-content';
import type { User } from '@models/user.model';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { LearnerStripsComponent } from '@shell/people/learner-strips.component';
import { firstValueFrom } from 'rxjs';

@Component({
  selector: 'user-page',
  host: { class: 'page single-column' },
  imports: [FullscreenButtonComponent, LearnerStripsComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      @if (selectedUser(); as user) {
        <zux-breadcrumbs
          [showHome]="true"
          [homeName]="'USERS' | translate"
          [truncate]="true"
          [items]="[nameOf(user)]"
          (homeSelected)="goToUsers()"
        />
      }
    </app-page-header>
    <zux-ion-content class="page-body" [forceOverscroll]="false">
      @if (selectedUser(); as user) {
        <app-learner-strips [user]="user" />
      } @else if (isMissing()) {
        <p role="alert">{{ 'NOTFOUNDTEXT' | translate }}</p>
      }
    </zux-ion-content>
  `,
})
export class UserPageComponent extends BasePage implements OnInit {
  protected readonly selectedUser = signal<User | undefined>(undefined);
  protected readonly isMissing = signal(false);
  protected readonly nameOf = userDisplayName;

  override ngOnInit(): void {
    super.ngOnInit();
    this.followAddress(['id'], ({ id }) => {
      if (id && id !== this.selectedUser()?._id) void this.read(id);
    });
  }

  private async read(id: string): Promise<void> {
    const user = await firstValueFrom(this.broker.getById<User>('user', id)).catch(() => null);
    this.selectedUser.set(user ?? undefined);
    this.isMissing.set(!user);
  }

  goToUsers(): void {
    this.goTo('users');
  }
}
