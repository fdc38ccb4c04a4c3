/** For a campaign that was chosen in a list: requests its figures while the page still opens, which begins with what the list knows. */
import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import { type DateFilter, DateFilterOperator, dateFilterToRange } from '@helpers/date-filters';
import type { MissionDescription } from '@models/mission-description.model';
import { CampaignFigures } from './campaign-figures';
import { kindOf } from './campaign-kind';

/** The first period for a recurring campaign. */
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

  /** Can be taken only once: when the user comes back to the page later, these figures are old. */
  take(id: string): Begun | undefined {
    const { begun } = this;
    this.begun = undefined;
    return begun?.campaign._id === id ? begun : undefined;
  }

  figuresOf(campaign: MissionDescription, dates?: DateFilter): CampaignFigures {
    return runInInjectionContext(this.injector, () => new CampaignFigures(campaign, dateFilterToRange(dates)));
  }
}
