/*
 * Draws the comment button with its number and a dot for unread comments. It keeps no state of its
 * own: the parent sets the inputs and decides what a press does.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/zux-badge';

/** The button in the head of a page that opens the comments. It shows their number and whether there are new ones. */
@Component({
  selector: 'app-comments-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-button
      size="medium"
      fill="transparent"
      [color]="isOpen() ? 'app-color' : 'ink'"
      [attr.aria-label]="('COMMENTS' | translate: { smart_count: 2 }) + ' ' + (count() || '')"
      [attr.aria-pressed]="isOpen()"
      (click)="pressed.emit()"
    >
      {{ count() || '' }}
      <zux-icon slot="end" name="comment" />
    </zux-button>
    @if (hasUnread()) {
      <zux-badge shape="dot" color="danger" size="small" />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: inline-flex;
    }
    zux-badge {
      position: absolute;
      inset-block-start: var(--spacing-04);
      inset-inline-end: var(--spacing-08);
      pointer-events: none;
    }
  `,
})
export class CommentsButtonComponent {
  /**
   * Zero is left out of both the button and its label, since 0 || '' gives an empty text; 3 is
   * shown as 3.
   */
  readonly count = input(0);
  readonly isOpen = input(false);
  readonly hasUnread = input(false);
  /**
   * Emitted for a click in either state, so the parent has to do the toggling and pass the new
   * isOpen back.
   */
  readonly pressed = output<void>();
}
