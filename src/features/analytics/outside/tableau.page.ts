/** One view of the outside service for charts, on a page of its own or beside the menu of the insights. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, model, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { OUTSIDE_VIEWS } from './outside-views';

@Component({
  selector: 'tableau-page',
  host: { class: 'page' },
  imports: [FullscreenButtonComponent, OutsideViewComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isWeb || isModal()) {
      <app-page-header [isClosable]="isModal()" closeIcon="left" (closed)="closeModal()">
        @if (!isModal()) {
          <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        }
        {{ view()?.title ?? 'TABLEAU' | translate }}
      </app-page-header>
    }
    @if (path(); as path) {
      <app-outside-view [path]="path" [title]="view()?.title ?? '' | translate" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--page);
    }
    app-outside-view {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class TableauPageComponent extends BasePage {
  /** Input; without it, the address names the view. */
  readonly id = model<string>();
  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly named = signal<string | undefined>(undefined);
  protected readonly view = computed(() => OUTSIDE_VIEWS.find(({ id }) => id === (this.id() ?? this.named())));
  protected readonly path = computed(() => {
    const view = this.view();
    return view && `${this.dataConfig.isDemo ? 'demo' : ''}${view.path}`;
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // The page may be kept while others are open: only changes of its own address count.
    if (!this.id()) this.followAddress(['id'], ({ id }) => this.named.set(id));
  }
}
