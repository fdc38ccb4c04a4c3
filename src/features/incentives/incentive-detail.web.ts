/*
 * Shows one incentive on the web, with buttons to edit it and to import or export its sales. The
 * id in the address decides what is loaded, and the base class fills the signals that the template
 * and the button conditions read. Editing and importing go through IncentiveUtilsService and then
 * reload the incentive, whereas an export leaves the page as it is.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { IncentiveStatus } from '@helpers/incentive-types';
import { translateStoredText } from '@helpers/text';
import '@design-system/incentives/zux-incentive-detail';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { IncentiveDetailPageBase } from './incentive-detail.base';

@Component({
  selector: 'incentive-detail-page',
  host: { class: 'page single-column' },
  imports: [AppGridComponent, FullscreenButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar class="main" [centerTitle]="false">
        <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        <zux-breadcrumbs
          homeName="INCENTIVES"
          [showHome]="true"
          [truncate]="false"
          [items]="currentPath()"
          (homeSelected)="goToIncentives()"
        />
        @if (showEditButton()) {
          <zux-button slot="end" color="app-color" (click)="onIncentiveEdit()">{{ 'ZUVEXAEDIT' | translate }}</zux-button>
        }
        @if (showImportButton() || showExportButton()) {
          <zux-icon-button slot="end" icon="more" text="MORE" (click)="onShowMore($event)" />
        }
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      @if (incentive(); as shown) {
        <zux-incentive-detail [incentive]="shown" [kpiChartConfig]="kpiChartConfig()" [salesBreakdown]="salesBreakdown()">
          <app-grid [settings]="ranking" />
        </zux-incentive-detail>
      } @else if (problem(); as text) {
        <zux-failure picture="incentives" [text]="text" [isFinal]="text !== 'ERROR'" (retry)="refresh()" />
      } @else {
        <zux-loader size="large" class="absolute" />
      }
    </zux-ion-content>
  `,
})
export class IncentiveDetailWebPageComponent extends IncentiveDetailPageBase implements OnInit {
  protected readonly currentPath = computed(() => {
    // Reading the version makes this signal depend on it, so the title is translated again when
    // the version changes, even if the incentive stays the same.
    this.translate.version();
    return [translateStoredText(this.incentive()?.title ?? '')];
  });
  protected readonly showEditButton = computed(() => this.isKeeper);
  /**
   * Sales can be imported while the incentive is in progress and after it is completed, but not in
   * other states such as archived.
   */
  protected readonly showImportButton = computed(
    () => this.isKeeper && this.isIn(IncentiveStatus.inProgress, IncentiveStatus.completed),
  );
  /**
   * Names the states that are left out, so archived incentives can still be exported. isIn is also
   * false while no incentive is loaded, which would make the second part true. isKeeper is false
   * then and keeps the button hidden.
   */
  protected readonly showExportButton = computed(
    () => this.isKeeper && !this.isIn(IncentiveStatus.draft, IncentiveStatus.scheduled),
  );

  override ngOnInit(): void {
    super.ngOnInit();
    // Without an id in the address the page drops its incentive. The round that forget counts up
    // also makes it ignore an answer that is still on its way.
    this.followAddress(['id'], ({ id }) => {
      if (id) void this.load(id);
      else this.forget();
    });
  }

  /** The chart shows the sales of all participants. */
  protected chartedParticipants(): string[] {
    return [];
  }

  protected goToIncentives(): void {
    this.goTo('incentives');
  }

  protected onIncentiveEdit(): Promise<void> {
    return this.actOnce(async () => {
      await this.incentiveUtils.showIncentiveEdition(this.incentive());
      // Runs even if the form was closed without saving, because showIncentiveEdition does not
      // tell the difference. The page then still gets what others have changed.
      await this.refresh();
    }, 'edit');
  }

  protected onShowMore(event: Event): void {
    // Gives a list with one button or an empty one, so that spreading it leaves out hidden
    // entries. In a scheduled incentive, for instance, neither import nor export is shown and the
    // list of buttons is empty.
    const entry = (text: string, icon: string, isShown: boolean, handler: () => unknown) =>
      isShown ? [{ text: this.translate.get(text), icon, handler }] : [];
    const buttons = [
      ...entry('IMPORTCSV', 'database-import', this.showImportButton(), () => this.onImportKpis()),
      ...entry('EXPORTCSV', 'file-csv', this.showExportButton(), () => this.onExportKpis()),
    ];
    void this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  protected onImportKpis(): Promise<void> {
    return this.actOnce(async () => {
      // Reloads only after a successful import, since the sales are otherwise unchanged.
      if (await this.incentiveUtils.showIncentiveKPIImport()) await this.refresh();
    });
  }

  protected onExportKpis(): Promise<void> {
    // The id is taken at the click, so the export stays with this incentive even if another one is
    // opened meanwhile.
    const { _id } = this.incentive() ?? {};
    return this.actOnce(async () => {
      if (_id) await this.incentiveUtils.showIncentiveKPIExport(_id);
    });
  }
}
