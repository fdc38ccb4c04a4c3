/** Sales AI: lists the products that could sell better in some stores, as an analysis of all sales recommends. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import type { ParamsOf } from '@contract/procedures';
import type { SalesAiSummary, SalesRule } from '@contract/sales';
import { ProceduresService } from '@core/data/procedures.service';
import { settings } from '@core/platform/settings';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/figures/zux-widget-tab';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { companyCurrencySign } from '@helpers/format';
import { storeLabelToClientId } from '@helpers/sales-labels';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { is } from '@models/filters';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings, Row } from '@shell/lists/grid-inputs';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { type Observable, firstValueFrom } from 'rxjs';
import { type SalesFigure, type SalesTab, TABS, figuresOf, listOf } from './rule-lists';
import { SalesaiRecommandationPageComponent } from './rule.page';

/**
 * Loads the summary of the rules and the total sales at the same time and shows them by tab, as
 * figures or as lists; the active rules also get row actions and a quick view. The
 * `recommendations` signal is the shared state: figures, lists, unpublished rules and the open
 * rule are all derived from it. Publishing and putting away go through `change`, which sends the
 * request, reacts to the answer and calls `initAll`, so that the derived values follow. Where a
 * request needs a store, its label is first turned into a client id.
 */
@Component({
  selector: 'salesai-page',
  host: {
    class: 'page',
    style: '--page-edge: var(--spacing-24)',
    '[class.beside]': 'isRuleOpen()',
    '(document:keydown.escape)': 'onEscape($event)',
  },
  imports: [AppGridComponent, FullscreenButtonComponent, PageHeaderComponent, SalesaiRecommandationPageComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'SALESAI' | translate }}
      <zux-button slot="end" color="light" [disabled]="isActing() || !unpublished().length" (click)="onPublishAll()">
        {{ 'AIPUBLISHALLACTIVERULES' | translate }}
      </zux-button>
      <zux-icon-button slot="end" icon="refresh" text="REFRESH" (click)="initAll()" />
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (selectedGridConfig(); as settings) {
        <app-grid [settings]="settings" [hasQuickView]="hasRules()" [quickViewTemplate]="rule" />
      } @else if (recommendations()?.recommendations?.length === 0) {
        <p>{{ 'AINOSALES' | translate }}</p>
      } @else if (recommendations()) {
        <div class="figures">
          @for (figure of figures(); track figure.header) {
            <zux-widget-tab
              [header]="figure.header"
              [help]="figure.help"
              [value]="figure.value"
              [isPercentage]="figure.isPercentage === true"
              [currency]="figure.isMoney ? currency : undefined"
              [numberDecimalAfterComaProgressValue]="figure.decimals ?? 0"
              [useProgress]="false"
              [removeArrow]="true"
              (selected)="onFigure(figure)"
            />
          }
        </div>
      } @else if (!isLoading()) {
        <zux-failure text="AINOTREAD" (retry)="initAll()" />
      }
    </zux-ion-content>
    @if (isLoading()) {
      <zux-loader size="large" class="absolute" />
    }
    <ng-template #rule let-row>
      @if (ruleOf(row); as item) {
        <salesai-recommandation-page
          [item]="item"
          [pictures]="recommendations()?.pictures ?? {}"
          [currency]="currency"
          [isBusy]="isActing()"
          (publish)="publishCampaign(item.underperforming_store, item)"
          (putAway)="onPutAway(item)"
          (storeChosen)="onStore($event)"
          (closed)="grid()?.onHideQuickView()"
        />
      }
    </ng-template>
  `,
  styles: `
    p {
      color: var(--ink-soft);
    }
    .figures {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(13rem, 1fr));
      gap: var(--spacing-16);
    }
    /* Where there is enough room, the list stays beside the open rule. */
    @media (min-width: 85rem) {
      :host(.beside) {
        box-sizing: border-box;
        padding-inline-end: 40rem;
      }
    }
  `,
})
export class SalesaiPageComponent extends BasePage implements OnInit {
  protected override readonly tabsKeptAs = 'salesai.selectedTabIndex';
  private readonly procedures = inject(ProceduresService);
  protected readonly currency = companyCurrencySign();
  protected readonly grid = viewChild(AppGridComponent);
  /**
   * Number of the latest reading; answers that belong to a lower number are dropped.
   */
  private readings = 0;
  /** A store opens over the rule, which stays open below. */
  private isStoreOpen = false;

  /**
   * Undefined until the rules first arrive. A later reading leaves the old summary in place until
   * the new one comes, and also when it fails, so the list stays on the page meanwhile.
   */
  protected readonly recommendations = signal<SalesAiSummary | undefined>(undefined);
  /**
   * Optional: without it the rules are shown all the same, and only figures that need the total
   * are missing.
   */
  private readonly totalSales = signal<{ sales?: number; qty?: number } | undefined>(undefined);
  private readonly tab = computed(() => (this.selectedTab()?.value ?? 'insights') as SalesTab);
  protected readonly figures = computed(() => {
    const summary = this.recommendations();
    return summary ? figuresOf(summary, this.totalSales()) : [];
  });
  /**
   * Decides on both the quick view and the row actions, because they belong to the active rules
   * only.
   */
  protected readonly hasRules = computed(() => this.tab() === 'activerules');
  /**
   * Sets the host class that makes room for the rule: from a width of 85rem, 40rem of padding keep
   * the list clear of it. Without a grid the value is undefined, hence the comparison with true.
   */
  protected readonly isRuleOpen = computed(() => this.hasRules() && this.grid()?.showQuickView() === true);
  /** Active rules that are not published yet. */
  protected readonly unpublished = computed(
    () => this.recommendations()?.recommendations.filter(({ active, published }) => active && !published) ?? [],
  );
  /**
   * Undefined while there are no rules to read from or when the tab has no list; the template then
   * goes on to the empty text, the figures or the failure. The actions are added to a copy of the
   * list.
   */
  protected readonly selectedGridConfig = computed((): GridSettings | undefined => {
    const summary = this.recommendations();
    const list = summary && listOf(summary, this.tab(), this.currency);
    if (!list || !this.hasRules()) return list;
    // Gives a function instead of a text, so the translation is looked up when it is called and
    // not when the list is computed.
    const text = (key: string) => () => this.translate.get(key);
    return {
      ...list,
      secondaryActions: [
        {
          icon: 'send',
          text: text('PUBLISH'),
          // A published rule loses this action but can still be deleted.
          isVisible: ({ published }: SalesRule) => !published,
          handler: (rule: SalesRule) => this.publishCampaign(rule.underperforming_store, rule),
        },
        { icon: 'delete', text: text('DELETE'), color: 'danger', handler: (rule: SalesRule) => this.onPutAway(rule) },
      ],
    };
  });

  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set(TABS.map(([title, value]) => ({ title: this.translate.get(title), value })));
    this.initSelectedTab();
    // Not awaited, so the tabs do not wait for the rules. Failed queries are dealt with inside
    // `initAll`.
    void this.initAll();
  }

  /** Loads the rules. When this is called several times, only the last answer counts: a rule may have been published since the others. */
  protected async initAll(): Promise<void> {
    // Refreshing twice gives readings 1 and 2. If 1 answers last, 1 !== 2 drops its answer and
    // leaves the loader alone: only reading 2 may write the signals and end the loading.
    const reading = ++this.readings;
    this.isLoading.set(true);
    // Logs a failure instead of passing it on. One failed query therefore does not stop the wait
    // for the other, and the line that ends the loading is still reached.
    const read = async <Answer>(answer: Observable<Answer>, keep: (answer: Answer) => void): Promise<void> => {
      try {
        const found = await firstValueFrom(answer);
        if (reading === this.readings) keep(found);
      } catch (error) {
        this.log.error('The rules of sales are not complete.', error);
      }
    };
    await Promise.all([
      read(this.procedures.call('getSalesAIRecommandations', {}), (summary) => this.recommendations.set(summary)),
      read(this.procedures.call('getSalesAIToTalSales', {}), (total) => this.totalSales.set(total)),
    ]);
    if (reading === this.readings) this.isLoading.set(false);
  }

  protected onTab(event: TabChange): void {
    // The rule is closed before the tab changes, while its grid is still on the page: the tab with
    // the figures has none.
    this.grid()?.onHideQuickView();
    this.onTabSelected(event);
  }

  protected onFigure({ tab }: SalesFigure): void {
    // The tabs element is looked up at first use and then kept. `querySelector` gives null when it
    // finds nothing, which becomes undefined here.
    this.navEl ??= this.el.nativeElement.querySelector('zux-tabs') ?? undefined;
    this.setActiveTab(tab);
    this.keepTab();
  }

  /** Closes the rule with Escape, even when the button with the focus has disappeared. Menus and dialogs close by themselves. */
  protected onEscape({ target }: Event): void {
    // While a store is open, the key is meant for it. Without this line, the same Escape could
    // also close the rule below.
    if (this.isStoreOpen) return;
    // After a focused element is removed, the browser sends keys to the body, so the body counts
    // as part of the page. Other targets outside this page are ignored.
    if (target === document.body || this.el.nativeElement.contains(target as Node)) this.grid()?.onHideQuickView();
  }

  /** The current rule of a row: the row itself only has the values from when it was opened. */
  protected ruleOf({ _id }: Row): SalesRule | undefined {
    // Rule ids are compared as text because row ids are strings: id 1 is found by '1'. Since the
    // signal is read here, an open rule shows as published after the reload. If the new summary
    // lacks it, the result is undefined and the template renders nothing.
    return this.recommendations()?.recommendations.find(({ id }) => String(id) === _id);
  }

  /**
   * Sends a list of one, so a single rule takes the same path as all of them.
   */
  protected publishCampaign(storeLabel: string, { id }: SalesRule): Promise<void> {
    return this.publish([{ id, clientid: this.storeLabelToClientId(storeLabel) }]);
  }

  protected async onPublishAll(): Promise<void> {
    // Fixed before the question is asked: the number in the message is the number of rules sent,
    // even if the lists are loaded again while the dialog is open.
    const rules = this.unpublished();
    const message = this.translate.get('AIPUBLISHALLCONFIRM', { smart_count: rules.length });
    if (!(await this.dialog.confirm({ header: 'AIPUBLISHALLACTIVERULES', message, acceptText: 'PUBLISH', cancelText: 'CANCEL' }))) return; // prettier-ignore
    await this.publish(rules.map(({ id, underperforming_store: label }) => ({ id, clientid: this.storeLabelToClientId(label) })));
  }

  protected async onPutAway({ id }: SalesRule): Promise<void> {
    const answer = {
      header: 'DELETE',
      message: 'AIPUTAWAYCONFIRM',
      acceptText: 'DELETE',
      cancelText: 'CANCEL',
      cssClass: 'danger',
    };
    if (!(await this.dialog.confirm(answer))) return;
    // The rule closes once the request has succeeded and before the reload begins. After a failure
    // it stays open.
    await this.change(this.procedures.call('putAwaySalesAIRule', { id }), () => this.grid()?.onHideQuickView());
  }

  protected async onStore(label: string): Promise<void> {
    // A rule names its stores by label, while the collection is searched by client id.
    const filters = [[is('clientid', 'inq', [this.storeLabelToClientId(label)])]];
    const asked = { collectionName: 'locations', filters, fields: ['_id', 'title'], limit: 1 };
    try {
      // An empty answer leaves `store` undefined, which leads to the message below and not to an
      // error.
      const [store] = await firstValueFrom(this.broker.getAll<Location>({ ...asked, include: [], noCount: true }));
      this.isStoreOpen = Boolean(store);
      if (store) await this.utils.showLocationDetail(store, this.menuPageEl);
      else void this.dialog.toast({ message: this.translate.get('STORENOTFOUND'), position: 'top', closable: false });
    } catch (error) {
      void this.utils.showGenericError(error);
    }
    // Reached after a failure, too, because the catch does not throw again. If the flag stayed
    // set, Escape would no longer close the rule.
    this.isStoreOpen = false;
  }

  /**
   * The message takes its count from the answer and not from the length of `rules`, so the two may
   * differ.
   */
  private publish(rules: ParamsOf<'publishSalesAIRules'>['rules']): Promise<void> {
    return this.change(this.procedures.call('publishSalesAIRules', { rules }), ({ count }) =>
      this.dialog.toast({
        message: this.translate.get('AIRULESPUBLISHED', { smart_count: count }),
        position: 'top',
        duration: 3000,
        closable: true,
        closeButtonText: 'ZUVEXAOK',
      }),
    );
  }

  /** Makes one change at a time, then loads the lists again. A failure is shown, and nothing changes. */
  private change<Answer>(work: Observable<Answer>, tell?: (answer: Answer) => unknown): Promise<void> {
    return this.actOnce(async () => {
      // A failed request throws here, which skips both `tell` and the reload. The result of `tell`
      // is not awaited, so the reload does not wait for a message to disappear.
      void tell?.(await firstValueFrom(work));
      await this.initAll();
    });
  }

  /**
   * Adds the tenant's setting to the imported helper of the same name, which the call without
   * `this` reaches. '12 - Lyon' gives '12', or '0012' for a tenant in the padded list.
   */
  private storeLabelToClientId(label: string): string {
    return storeLabelToClientId(label, settings.salesAiPaddedClientIdTenants.includes(this.session.tenant?.name ?? ''));
  }
}
