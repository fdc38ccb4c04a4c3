/** A campaign that is chosen in a list: its figures are on their way while its page opens, which begins with what the list knew. */
import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import { type DateFilter, DateFilterOperator, dateFilterToRange } from '@design-system/foundation/helpers/date-filters';
import type { MissionDescription } from '@models/mission-description.model';
import { CampaignFigures } from './campaign-figures';
import { kindOf } from './campaign-kind';

/** What a campaign that comes again shows at first. */
const LAST_30_DAYS: DateFilter = { operator: DateFilterOperator.relativeDay, value: 30 };

export const firstDatesOf = (campaign: MissionDescription): DateFilter | undefined =>
  kindOf(campaign) === 'recurring' ? LAST_30_DAYS : undefined;

interface Begun {
  campaign: MissionDescription;
  figures: CampaignFigures;
}

@Injectable({ providedIn: 'root' })
export class CampaignStart {
  private readonly injector = inject(Injector);
  private begun?: Begun;

  begin(campaign: MissionDescription): void {
    const figures = this.figuresOf(campaign, firstDatesOf(campaign));
    figures.readChartAhead();
    void figures.read();
    this.begun = { campaign, figures };
  }

  /** Once: what comes back to a page later is old. */
  take(id: string): Begun | undefined {
    const { begun } = this;
    this.begun = undefined;
    return begun?.campaign._id === id ? begun : undefined;
  }

  figuresOf(campaign: MissionDescription, dates?: DateFilter): CampaignFigures {
    return runInInjectionContext(this.injector, () => new CampaignFigures(campaign, dateFilterToRange(dates)));
  }
}
