/*
 * Fits the form dialog to the web: it adds a fullscreen switch, a comments panel beside the form
 * and a "Next" button that can share the footer with "Save". The footer rule in `hasOneFooter`
 * drives both the settings handed to the form and the page number kept for the button, so the two
 * must stay in step. Resizing goes through the modal element that holds the page, while the
 * signals here carry the state.
 */
import { NgComponentOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, computed, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormSettings } from '@forms/app/form-inputs';
import { CommentsButtonComponent } from '../comments/comments-button.component';
import { AppCommentsPageComponent } from '../comments/comments.page';
import '@design-system/foundation/components/zux-icon-button';
import { lateCode } from '../pages/late-code';
import { FormDialogButtonsComponent } from './form-dialog-buttons.component';
import { BaseFormDynamicDialogPage } from './form-dialog.page';

const COMMENTS_WIDTH = 320;

@Component({
  selector: 'app-form-dynamic-dialog-page',
  imports: [
    AppCommentsPageComponent,
    AppFormDynamicComponent,
    CommentsButtonComponent,
    FormDialogButtonsComponent,
    NgComponentOutlet,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './form-dialog.web.html',
  host: { class: 'web' },
  styleUrls: ['../comments/commented.page.css', './form-dialog.css'],
})
export class FormDialogWebPageComponent extends BaseFormDynamicDialogPage {
  protected readonly buttonSize = 'medium';
  protected readonly hasCommentsButton = lateCode(() => import('../comments/comments-button.component'));
  protected readonly hasComments = lateCode(() => import('../comments/comments.page'));
  protected readonly isFullscreen = signal(false);
  protected readonly nextPage = signal<number | undefined>(undefined);
  /** The form changes its answers in place, so a new object tells the component beside it about the change. */
  protected readonly besideInputs = computed(() => ({ answers: { ...this.answers() } }));
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  protected override ownSettings(): FormSettings {
    // Unset parts drop out before joining: in fullscreen with no other classes the result is
    // "fitted fullscreen".
    const extraClass = ['fitted', this.isFullscreen() && 'fullscreen', this.extraClass, this.modalCssClass()]
      .filter(Boolean)
      .join(' ');
    // Copied rather than changed, so the extra options that were passed in stay as they are.
    const formExtraOptions = this.hasOneFooter ? { ...this.formExtraOptions, hasOwnNext: true } : this.formExtraOptions;
    return { extraClass, forceToolbar: this.showSaveAsAdvancedFooter, ...(formExtraOptions && { formExtraOptions }) };
  }

  /** Whether "Next" stands beside "Save" in the dialog's footer, instead of in a row of its own above it. */
  private get hasOneFooter(): boolean {
    return this.hasSave && !this.showSaveAsAdvancedFooter;
  }

  /**
   * Takes a snapshot of the form's next page, so it has to run again after the form has moved.
   * With separate footers it clears the number.
   */
  protected lookForNextPage(): void {
    this.nextPage.set(this.hasOneFooter ? this.form?.nextPage : undefined);
  }

  protected async goToNextPage(): Promise<void> {
    const page = this.form?.nextPage;
    // Compared with undefined because page 0 is a valid target that a truthiness test would skip.
    if (page !== undefined) await this.form?.goToSlide(page);
  }

  protected toggleSize(): void {
    this.isFullscreen.update((isFullscreen) => !isFullscreen);
    // Runs after the update, so the modal gets the new state.
    this.modalElement?.setFullscreen(this.isFullscreen());
  }

  /** Opens or closes the comments. The dialog becomes wider by their width. */
  protected async toggleComments(): Promise<void> {
    const { commentsEntityRef = '', commentsEntityType = '' } = this;
    const [panel, box] = [this.panel()?.nativeElement, this.modalElement?.dialogElement];
    // Leaves before the width changes, otherwise the dialog would grow with nothing to fill the
    // room.
    if (!panel) return;
    // The sign comes from the state before the toggle: a box of 900 px opens to 1220 px, and
    // closing takes it back to 900 px.
    const room = this.showComments() ? -COMMENTS_WIDTH : COMMENTS_WIDTH;
    if (box) box.style.width = `${box.offsetWidth + room}px`;
    await this.onToggleComments(panel, commentsEntityRef, commentsEntityType);
  }

  protected override async confirmLeaving(): Promise<void> {
    const isLeaving = await this.dialog.confirm({ header: 'FORMISDIRTY', message: 'FORMISDIRTYCONFIRM', cssClass: 'danger' });
    // Reached only after a "Yes"; otherwise the dialog stays open with its answers.
    if (isLeaving) await this.closeModal();
  }
}
