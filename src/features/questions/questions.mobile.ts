/*
 * Shows questions, wiki articles or the outside service on a phone, one tab for each kind that the
 * user may see. The address and the tabs both choose a tab first; showSelected then copies its
 * value to the type signal, from which the list settings and the create button are derived.
 * Questions and articles share one grid, whose settings change with the type. Loading, inserting
 * and updating of entries come from the base class.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { TabChange } from '@shell/pages/base.page';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { OutsideKnowledgeComponent } from './outside-knowledge.component';
import { type QuestionKind, QuestionsPageBase } from './questions.page';

@Component({
  selector: 'questions-page',
  imports: [AppGridComponent, CreateButtonComponent, OutsideKnowledgeComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" closeIcon="left" (closed)="closeModal()">
      {{ 'COLLABORATION' | translate }}
      @if (tabs().length > 1) {
        <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
      }
    </app-page-header>
    @if (type() === 'yext') {
      <app-outside-knowledge />
    } @else {
      <zux-ion-content class="page-body" [scrollEvents]="true">
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(grid, $event.target)" />
        <app-grid #grid [settings]="list()" (selected)="onQuestionSelect($event)" />
      </zux-ion-content>
      @if (canCreate()) {
        <app-create-button [text]="type() === 'wiki' ? 'NEWWIKI' : 'ASKAQUESTION'" (click)="onCreate()" />
      }
    }
  `,
  styles: `
    :host {
      position: relative;
    }
    .page-body {
      --page-edge: 0;
    }
  `,
})
export class QuestionsMobilePageComponent extends QuestionsPageBase {
  private readonly shown = viewChild(AppGridComponent);
  protected readonly list = computed(() => this.listOf(this.type()));
  /**
   * For yext this yields the right to ask questions, which has no effect, because the template
   * shows the button in the other branch.
   */
  protected readonly canCreate = computed(() => (this.type() === 'wiki' ? this.canCreateWiki : this.canCreateQuestions));

  override ngOnInit(): void {
    super.ngOnInit();
    // The tabs must be set before the address is followed, since the callback below looks up its
    // tab in them.
    this.tabs.set(this.kinds.map(({ value, title }) => ({ value, title: this.translate.get(title) })));
    // All kinds can be seen from this page, so their badges are removed.
    for (const { value } of this.kinds) void this.utils.clearInAppBadge(['questions', value]);
    // A type in the address goes before activeTab. If neither names a tab of this user, for
    // example wiki without the permission for it, the first tab is taken.
    this.followAddress(['type', 'activeTab'], ({ type, activeTab }) => {
      const named = this.tabs().find(({ value }) => value === (type ?? activeTab));
      this.initSelectedTab(named ?? this.tabs()[0]);
      this.showSelected();
    });
  }

  protected onTab(change: TabChange): void {
    this.onTabSelected(change);
    this.showSelected();
  }

  /**
   * Undefined while the outside service is shown, as there is no grid then; the base class skips
   * it.
   */
  protected override grids(): (AppGridComponent | undefined)[] {
    return [this.shown()];
  }

  protected override showsAll(): boolean {
    return true;
  }

  /**
   * Falls back to collaboration if no tab is selected, as when the user may see none of the kinds.
   */
  private showSelected(): void {
    this.type.set((this.selectedTab()?.value as QuestionKind | undefined) ?? 'collaboration');
  }
}
