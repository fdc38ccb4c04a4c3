/** Several charts below each other, such as one for each aisle of a store. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal } from '@angular/core';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/overlays/zux-modal';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import { BasePage } from '@shell/pages/base.page';

/**
 * Puts a chart below the other for each entry of definitions, inside a modal that scrolls. On the
 * web they are drawn at once; elsewhere they wait until isAnimationFinished() is true, and until
 * then the modal is empty. Charts keep a height of 25rem, so a long list scrolls. One without an
 * _id is tracked by its position in the list.
 */
@Component({
  selector: 'app-kpis-dialog-page',
  imports: [AppKpiComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-modal [heading]="heading()" (closed)="closeModal()">
      <div class="content">
        @if (isWeb || isAnimationFinished()) {
          @for (definition of definitions(); track definition._id ?? $index) {
            <app-kpi [definition]="definition" noBorder isFullHeight />
          }
        }
      </div>
    </zux-modal>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--surface);
    }
    .content {
      height: 100%;
      overflow-y: auto;
    }
    app-kpi {
      height: 25rem;
      border-bottom: var(--border-width-01) solid var(--line);
    }
  `,
})
export class AppKpisDialogPageComponent extends BasePage {
  // Inputs
  readonly definitions = signal<ChartDefinition[]>([]);
  readonly title = signal('DETAILS');

  protected readonly isWeb = this.coreConfig.isWeb();
  /**
   * Follows the title signal, so a title that is set after the page was created still reaches the
   * modal.
   */
  protected readonly heading = computed(() => translateStoredText(this.translate.get(this.title())));
}
