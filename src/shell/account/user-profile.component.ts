/*
 * Draws a user's profile either as a section of a larger page or as a page with its own header,
 * using the same two template fragments for both. The buttons for editing, language and password
 * need personalView and are absent during impersonation. Their handlers leave the work to the
 * utils service, and a finished edit comes back through the user model and the profileEdited$
 * stream.
 */
import { NgTemplateOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, input, model } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/people/zux-user-profile';
import type { ProfileItem, ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import '@design-system/widgets/zux-ion-content';
import { BasePage } from '../pages/base.page';
import { PageHeaderComponent } from '../pages/page-header.component';

/** A user's profile. Users can change their own here, but an administrator who acts as somebody else can't. */
@Component({
  selector: 'app-user-profile',
  imports: [NgTemplateOutlet, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { '[class.page]': '!isPart()' },
  template: `
    <ng-template #edit>
      @if (personalView() && !isImpersonating) {
        <zux-button slot="end" fill="transparent" color="app-color" (click)="onEdit()">{{ 'EDIT' | translate }}</zux-button>
      }
    </ng-template>
    <ng-template #card>
      <zux-user-profile [user]="user()" (clicked)="onItemClick($event.detail)"></zux-user-profile>
      @if (personalView() && !isImpersonating) {
        <div class="actions">
          <zux-button color="light" (click)="onChangeLanguage()">{{ 'LANGUAGE' | translate }}</zux-button>
          @if (hasPassword()) {
            <zux-button color="light" (click)="onChangePassword()">{{ 'CHANGEPASSWORD' | translate }}</zux-button>
          }
        </div>
      }
    </ng-template>
    @if (isPart()) {
      <header>
        <h2>{{ 'PERSONAL' | translate }}</h2>
        <ng-container [ngTemplateOutlet]="edit" />
      </header>
      <ng-container [ngTemplateOutlet]="card" />
    } @else {
      <app-page-header (closed)="closeModal()">
        {{ (personalView() ? 'GENERAL' : 'PROFILE') | translate }}
        <ng-container [ngTemplateOutlet]="edit" />
      </app-page-header>
      <zux-ion-content class="page-body">
        <ng-container [ngTemplateOutlet]="card" />
      </zux-ion-content>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
    }
    :host(.page) {
      height: 100%;
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
    h2 {
      margin: 0;
      font-size: var(--font-size-20);
      font-weight: var(--font-weight-900);
    }
    .actions {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: var(--spacing-08);
      padding: var(--spacing-08) var(--spacing-16) var(--spacing-24);
    }
  `,
})
export class AppUserProfileComponent extends BasePage {
  /**
   * A model and not an input, because onEdit writes the changed profile back; a parent with a
   * two-way binding receives it as well.
   */
  readonly user = model<ProfileUser | null>(null);
  /**
   * Off unless the parent sets it, which leaves out the buttons. It also picks the title of the
   * full page: GENERAL when true, PROFILE otherwise.
   */
  readonly personalView = input(false);
  readonly host = input<HTMLElement>();
  /** True within the user's own page; otherwise this component is a page itself. */
  readonly isPart = input(false);
  /**
   * Read once when the component is created, so the buttons don't follow a later change.
   */
  protected readonly isImpersonating = this.authentication.isImpersonating();

  /** Whether the user has a password: in some companies people sign in through their company only. */
  protected hasPassword(): boolean {
    // Only the exact value true rules a password out: without a tenant, or with ssoOnly missing,
    // the button stays as long as the device is online.
    return !this.isOffline() && this.session.tenant?.['ssoOnly'] !== true;
  }

  protected onChangeLanguage(): void {
    void this.utils.changeLanguage(this.host());
  }

  protected onChangePassword(): void {
    void this.utils.changePassword(null, this.host());
  }

  protected async onEdit(): Promise<void> {
    const changed = await this.utils.showProfileEdit(this.host());
    // A falsy answer brings no new profile, so the model keeps its value and nothing is emitted.
    if (!changed) return;
    this.user.set(changed as ProfileUser);
    // The model reaches only this component and its parent; other listeners learn of the edit
    // here.
    this.utils.profileEdited$.emit(changed);
  }

  protected onItemClick({ handler }: ProfileItem): void {
    // An item may come without a handler, and a click on it then does nothing.
    handler?.();
  }
}
