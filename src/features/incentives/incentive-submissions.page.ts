/*
 * Loads once what was reported for the given incentive and shows each period as a read-only form.
 * The template tells three cases apart by the submissions signal: undefined shows the loader, an
 * empty list shows a message, and a filled list shows the periods. A lost connection is explained
 * on the page itself, while other failures close it.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, inject, input, signal } from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import type { ShownKpiPeriod } from '@helpers/incentives';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-ion-content';
import '@forms/goods/zux-form-products-sales';
import type { Incentive } from '@models/incentive.model';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';

/** What the user or his team has reported for an incentive so far. */
@Component({
  selector: 'incentive-submissions-page',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon() || 'close'" (closed)="closeModal()">
      {{ 'PREVIOUSSUBMISSIONS' | translate }}
    </app-page-header>
    <zux-ion-content class="page-body">
      @for (period of submissions(); track $index) {
        <zux-form-products-sales
          readonly
          [startDate]="period.startDate"
          [endDate]="period.endDate"
          [value]="period.products"
          [unit]="incentive().unit || ''"
          [isUnitCurrency]="incentive().isUnitCurrency === true"
        />
      } @empty {
        @if (submissions()) {
          <div class="missing">
            <zux-empty-state type="documents" />
            <p>{{ (isUnknown() ? 'SUBMISSIONSNEEDNETWORK' : 'LISTEMPTY') | translate }}</p>
          </div>
        } @else {
          <zux-loader />
        }
      }
    </zux-ion-content>
  `,
  styles: `
    zux-form-products-sales {
      display: block;
      margin-bottom: var(--spacing-16);
    }
    .missing {
      display: grid;
      justify-items: center;
      padding: var(--spacing-24);
      color: var(--ink-soft);
    }
  `,
})
export class IncentiveSubmissionsPageComponent extends BasePage implements OnInit {
  readonly incentive = input.required<Incentive>();
  /**
   * Has to start as undefined rather than as an empty list, because an empty list would say that
   * nothing was reported while the page is still loading.
   */
  protected readonly submissions = signal<ShownKpiPeriod[] | undefined>(undefined);
  private readonly incentives = inject(IncentivesService);
  /** Whether loading has failed, so that the page cannot say that nothing was reported. */
  protected readonly isUnknown = signal(false);

  /**
   * The required input can be read from here on. In a field initialiser it would throw, as it has
   * no value yet.
   */
  override async ngOnInit(): Promise<void> {
    super.ngOnInit();
    try {
      this.submissions.set(await firstValueFrom(this.incentives.getIncentiveKPIsFormData(this.incentive())));
    } catch (error) {
      if (isCutOff(error)) {
        // The empty list below ends the loader, and this flag makes the message say that a network
        // is needed instead of that the list is empty.
        this.isUnknown.set(true);
        return this.submissions.set([]);
      }
      // The page has nothing to show after such an error, so it closes first and the message
      // appears once closing is done.
      await this.closeModal();
      await this.utils.showGenericError(error);
    }
  }
}
