import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { DialogButton } from './form-dialog.page';

/** The buttons below or within the form of a dialog. The one that saves comes last. */
@Component({
  selector: 'app-form-dialog-buttons',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (button of buttons(); track button.action) {
      <zux-button
        [attr.class]="button.cssClass"
        [color]="button.color ?? ''"
        [size]="button.size ?? ''"
        [shape]="button.shape ?? ''"
        [fill]="button.fill ?? ''"
        [rippleType]="button.rippleType ?? ''"
        [animated]="button.animated === true"
        [disabled]="button.disabled === true"
        (click)="pressed.emit(button)"
      >
        @if (button.icon) {
          <zux-icon [attr.slot]="button.iconSlot" [name]="button.icon" size="small"></zux-icon>
        }
        {{ button.text }}
      </zux-button>
    }
    @if (saveText(); as text) {
      <zux-button
        class="save"
        color="app-color"
        [fill]="hasNext() ? 'outline' : 'solid'"
        [size]="size()"
        [animated]="true"
        [disabled]="!canSave()"
        (click)="saved.emit()"
      >
        {{ text }}
      </zux-button>
    }
    @if (hasNext()) {
      <zux-button color="app-color" [size]="size()" (click)="continued.emit()">{{ 'ZUVEXANEXT' | translate }}</zux-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: var(--spacing-08);
    }
    :host(.wide) {
      --button-width-container: 100%;
    }
    :host(.wide) zux-button {
      flex: 1 1 0;
    }
  `,
})
export class FormDialogButtonsComponent {
  readonly buttons = input<DialogButton[]>([]);
  /** The text of the save button; without it there is none. */
  readonly saveText = input<string | null>();
  readonly canSave = input(false);
  readonly size = input('medium');
  /** The form has further pages, so the last button leads to the next page instead of saving. */
  readonly hasNext = input(false);
  /** Listening is optional. */
  readonly continued = output<void>();
  readonly pressed = output<DialogButton>();
  readonly saved = output<void>();
}
