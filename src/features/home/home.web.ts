/*
 * Shows one home widget at a time on the web, chosen by the selected tab. The definitions that
 * have a tab and may be shown are filtered and sorted once, when the page is constructed. From
 * then on a change of the selected tab picks the definition and merges its inputs anew.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import type { HomeTab, HomeWidgetDefinition } from '@shell/utils/feature';
import { HomeWidgetComponent } from './home-widget.component';
import { HomePage } from './home.page';

/** A widget that is shown on a tab. */
type TabWidget = HomeWidgetDefinition & { tab: HomeTab };

@Component({
  selector: 'home-page',
  host: { class: 'page single-column' },
  imports: [FullscreenButtonComponent, HomeWidgetComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './home.web.html',
  styleUrl: './home.web.css',
})
export class HomeWebPageComponent extends HomePage {
  protected readonly title = this.isStoreManager ? 'WIDGETS' : 'ZUVEXAMORE';

  /**
   * A tab without an isShown check counts as shown. The sort works on the array that filter has
   * made, so the definitions themselves keep their order.
   */
  private readonly tabWidgets = this.definitions
    .filter((definition): definition is TabWidget => Boolean(definition.tab))
    .filter(({ tab }) => tab.isShown?.(this.authentication) ?? true)
    .sort((one, other) => one.tab.position - other.tab.position);

  /**
   * Undefined when the selected tab matches none of the shown widgets.
   */
  protected readonly tabWidget = computed(() => {
    const definition = this.tabWidgets.find(({ tab }) => tab.value === this.selectedTab()?.value);
    if (!definition) return undefined;
    const { inputs } = this.withInputs(definition);
    const ofTab = { isWidget: false, isFramed: false, hasStore: false, editable: true, useAdvancedFilters: true };
    // Later spreads win: the inputs of the tab override the fixed ones in ofTab, and these
    // override the general inputs of the widget.
    return { definition, inputs: { ...inputs, ...ofTab, ...definition.tab.inputs }, createText: definition.tab.createText };
  });
  private readonly place = viewChild(HomeWidgetComponent);

  override ngOnInit(): void {
    if (!this.isStoreManager) {
      // The tabs have to be set before the selection is initialised, and both happen before the
      // start of the base class.
      this.tabs.set(this.tabWidgets.map(({ tab: { title, value } }) => ({ title: this.translate.get(title), value })));
      this.initSelectedTab();
    }
    super.ngOnInit();
  }

  /**
   * Does nothing while no widget is rendered.
   */
  protected onCreateRecord(): void {
    void this.place()?.create();
  }
}
