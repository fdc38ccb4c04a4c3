/*
 * Shows one incentive on the phone and lets a participant report sales for it. The list hands over
 * its own copy, which supplies title and picture until the base class has loaded the incentive
 * again. Each later reload goes through the load of the base class, which drops answers to
 * outdated requests: after a change elsewhere, after an upload of offline data and after a sales
 * report. Scrolling and pulling only change two signals that style the header and the picture.
 */
import type { PullEvent } from '@shell/pages/base.page';
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import type { ScrollDetail } from '@design-system/foundation/components/scroll-detail';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { IncentiveStatus } from '@helpers/incentive-types';
import '@design-system/incentives/zux-incentive-detail';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/lists/zux-ion-refresher-content';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { Incentive } from '@models/incentive.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import '@design-system/foundation/components/zux-icon-button';
import { IncentiveDetailPageBase } from './incentive-detail.base';
import { SalesReports } from './sales-report.service';

/** From this scroll position on, the header is opaque. */
const HEAD_COVERS = 240;
/**
 * How much the picture grows per unit of pull: a pull of 0.5 gives a scale of 1 + 0.4 * 0.5 = 1.2.
 */
const ZOOM = 0.4;

/** The page of an incentive on the phone, with its picture behind the header. */
@Component({
  selector: 'incentive-detail-page',
  host: { class: 'page' },
  imports: [AppGridComponent, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header [class.no-border]="!isCovering()" [class.covering]="isCovering()">
      <zux-navbar [centerTitle]="false">
        <zux-icon-button
          slot="start"
          [icon]="closeIcon() || 'left'"
          text="CLOSE"
          [color]="isCovering() ? 'ink' : 'light'"
          (click)="closeModal()"
        />
        <span class="title">{{ (incentive() ?? given())?.title | storedText }}</span>
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body" [forceOverscroll]="true" [scrollEvents]="true" (ionScroll)="onScroll($event)">
      <zux-ion-refresher
        slot="fixed"
        closeDuration="500ms"
        [pullMax]="200"
        (ionPull)="onPull($event)"
        (ionRefresh)="onRefresh($event)"
      >
        <zux-ion-refresher-content />
      </zux-ion-refresher>
      <div class="cover">
        @if (picture(); as source) {
          <zux-img type="background" [instant]="true" [src]="source" [style.transform]="'scale(' + backgroundScale() + ')'" />
        }
      </div>
      <div class="sheet">
        @if (incentive(); as shown) {
          <zux-incentive-detail [incentive]="shown" [kpiChartConfig]="kpiChartConfig()">
            <app-grid [settings]="ranking" />
          </zux-incentive-detail>
        } @else if (problem(); as text) {
          <zux-failure picture="incentives" [text]="text" [isFinal]="text !== 'ERROR'" (retry)="refresh()" />
        } @else {
          <zux-loader />
        }
      </div>
    </zux-ion-content>
    @if (showKpiButton()) {
      <footer>
        <zux-button size="large" color="app-color" (click)="onKpiUpsert()">{{ 'SUBMITINCENTIVES' | translate }}</zux-button>
      </footer>
    }
  `,
  styleUrls: ['../../shell/pages/over-picture.css', './incentive-detail.mobile.css'],
})
export class IncentiveDetailPageComponent extends IncentiveDetailPageBase implements OnInit {
  /** The incentive as the list has it. The page loads it again. */
  readonly given = input<Incentive>(undefined, { alias: 'incentive' });
  private readonly reports = inject(SalesReports);
  protected readonly isCovering = signal(false);
  protected readonly backgroundScale = signal(1);
  /**
   * Falls back to the copy from the list, so that the picture is there before the incentive has
   * been loaded.
   */
  protected readonly picture = computed(() => pictureOf((this.incentive() ?? this.given())?.background));
  /**
   * Reads only the loaded incentive, not the given one, so the button stays away until loading is
   * done. It needs an incentive in progress in which the user is a participant.
   */
  protected readonly showKpiButton = computed(() => {
    const incentive = this.incentive();
    return incentive !== null && this.isIn(IncentiveStatus.inProgress) && Boolean(this.incentives.ownParticipant(incentive));
  });

  override ngOnInit(): void {
    super.ngOnInit();
    void this.load(this.given()?._id ?? '');
    // The event carries every incentive that was changed in one go, so the page reloads only if
    // its own is among them.
    this.addSubscription(this.incentiveUtils.incentivesUpdated$, (changed) => {
      if (changed.some(({ _id }) => _id === this.incentive()?._id)) void this.refresh();
    });
    // Sales that were reported offline have been sent, and now count.
    this.addSubscription(this.utils.databaseUploaded$, () => void this.refresh());
  }

  /**
   * Returns exactly one entry, even if neither a participant nor a user id is found. An empty list
   * would make the chart show the sales of all participants.
   */
  protected chartedParticipants(incentive: Incentive): string[] {
    return [this.incentives.ownParticipant(incentive) ?? this.session.userId ?? ''];
  }

  protected async onKpiUpsert(): Promise<void> {
    // The version with products is preferred because it was loaded ahead and also works offline.
    // Until it has arrived, the plain incentive is used.
    const incentive = this.withProducts ?? this.incentive();
    try {
      // A falsy answer means that there is nothing to reload, so the ranking and the charts stay
      // as they are.
      if (!incentive || !(await this.reports.ask(incentive))) return;
    } catch (error) {
      // Returns here, so that a failed report does not lead to a reload.
      return this.utils.showGenericError(error);
    }
    await this.refresh();
  }

  protected onScroll({ detail }: CustomEvent<ScrollDetail>): void {
    // Compares strictly: at 240 the header is still transparent, and above it turns opaque.
    this.isCovering.set(detail.scrollTop > HEAD_COVERS);
  }

  protected onPull({ detail }: CustomEvent<number>): void {
    this.backgroundScale.set(1 + ZOOM * detail);
  }

  /**
   * The picture keeps its zoom while the refresh runs. The scale goes back to 1 only after the
   * wait, otherwise the picture would shrink while the refresh is still going on.
   */
  protected async onRefresh({ target }: PullEvent): Promise<void> {
    await this.onPullToRefresh(this, target);
    this.backgroundScale.set(1);
  }
}
