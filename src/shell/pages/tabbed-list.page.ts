/**
 * A page that is one list, or one for each of its tabs. It only says which:
 *
 *     @Component({ selector: 'requests-page', imports: [LIST_IMPORTS], schemas: LIST_SCHEMAS, template: LIST_TEMPLATE })
 *     export class RequestsPageComponent extends TabbedListPage {
 *       protected readonly title = 'REQUESTS';
 *       protected getLists = (): ListTab[] => [{ title: 'OPEN', value: 'open', list: { settings: { … } } }, …];
 *     }
 */
import { CUSTOM_ELEMENTS_SCHEMA, Directive, type OnInit, computed, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-tooltip';
import type { GridSettings } from '../lists/grid-inputs';
import { BasePage, type PageTab, type PullEvent, type TabChange } from './base.page';
import { FullscreenButtonComponent } from './fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { type LiveList, LiveListComponent } from './live-list.component';
import { PageHeaderComponent } from './page-header.component';

export interface ListTab extends PageTab {
  list: LiveList;
}

@Directive({ host: { class: 'page', style: '--page-edge: var(--spacing-24)' } })
export abstract class TabbedListPage extends BasePage implements OnInit {
  /** The key of the title. */
  protected abstract readonly title: string;
  protected readonly isWeb = this.coreConfig.isWeb();
  /** False for pages that always open with their first tab. */
  protected readonly keepsTab: boolean = true;
  protected readonly lists = signal<ListTab[]>([]);
  protected readonly shown = computed(() => this.lists().filter(({ value }) => value === this.selectedTab()?.value));
  protected readonly list = viewChild(LiveListComponent);

  /** Head office works through many records in a table; people in stores see cards, as on the phone. */
  protected readonly tableOrCards: GridSettings =
    this.isWeb && this.permissions.canViewManagerHome
      ? { displayType: 'card-grid', displayTypes: ['card-grid', 'card-list'] }
      : { displayType: 'card-list' };

  /** On the web: a button beside the title. */
  protected readonly create?: { text: string; icon?: string; handler(): unknown };

  /** On the web: a menu beside the title. */
  protected readonly getMore?: () => ButtonConfig[];

  protected abstract getLists(): ListTab[];

  override ngOnInit(): void {
    super.ngOnInit();
    this.lists.set(this.getLists().map((tab, at) => (at ? tab : this.withFirstSteps(tab))));
    // Titles of tabs are in the plural.
    this.tabs.set(this.lists().map(({ title, value }) => ({ title: this.translate.get(title, { smart_count: 2 }), value })));
    if (this.keepsTab) this.tabsKeptAs ??= `${this.title.toLowerCase()}.selectedTabIndex`;
    this.initSelectedTab();
  }

  /** Actions that an empty list offers, such as creating the first record. */
  protected readonly firstSteps = (): GridSettings['emptyStateActions'] => this.create && [this.create];

  private withFirstSteps({ list, ...tab }: ListTab): ListTab {
    const emptyStateActions = this.isWeb && !this.isModal() ? this.firstSteps() : undefined;
    return { ...tab, list: { ...list, settings: { emptyStateActions, ...list.settings } } };
  }

  protected get createIcon(): string {
    return this.create?.icon ?? 'plus';
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    // Draws the new list at once, so that a text typed from now on filters that one.
    this.appRef.tick();
  }

  protected onShowMore(event: Event): void {
    void openActionSheet(this.getMore?.() ?? [], '', {}, event.currentTarget as Element, event, 'below');
  }

  protected onPull({ target }: PullEvent): void {
    const list = this.list();
    if (list) void this.onPullToRefresh(list, target);
  }
}

export const LIST_IMPORTS = [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe] as const;
// Exported, as the compiler looks for these components in the file with their list.
export { FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe };
export const LIST_SCHEMAS = [CUSTOM_ELEMENTS_SCHEMA];
const TABS = `
  @if (tabs().length > 1) {
    <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
  }
`;
export const LIST_TEMPLATE = `
  @if (isModal() || isWeb) {
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon()" (closed)="closeModal()">
      @if (!isModal()) {
        <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      }
      {{ title | translate }}
      @if (!isModal() && create) {
        <zux-button slot="end" color="app-color" (click)="create.handler()">
          <zux-icon slot="start" [name]="createIcon" size="small" />
          {{ create.text | translate }}
        </zux-button>
      }
      @if (!isModal() && getMore !== undefined) {
        <zux-tooltip slot="end" placement="bottom" [hoverable]="true" [content]="'ZUVEXAMORE' | translate">
          <zux-icon-button icon="more" text="ZUVEXAMORE" (click)="onShowMore($event)" />
        </zux-tooltip>
      }
      ${TABS}
    </app-page-header>
  } @else {
    <app-page-header [isClosable]="false">{{ title | translate }} ${TABS}</app-page-header>
  }
  <zux-ion-content class="page-body">
    @if (!isWeb) {
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
    }
    @for (tab of shown(); track tab.value) {
      <app-live-list [list]="tab.list" />
    }
  </zux-ion-content>
`;
