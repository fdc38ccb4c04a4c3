/** The missions of a campaign, sorted by how far they are. They can be judged here. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import type { CampaignStats } from '@contract/campaigns';
import { formatNumber } from '@helpers/format';
import '@design-system/figures/zux-widget-tab';
import type { MissionDescription } from '@models/mission-description.model';
import { LiveListComponent } from '@shell/pages/live-list.component';
import type { Period } from './campaign-charts';
import { PLACE_LIST, type Place } from './campaign-places';
import { CampaignTables } from './campaign-tables';

@Component({
  selector: 'app-campaign-inbox',
  imports: [LiveListComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="tiles">
      @for (tile of tiles(); track tile.name) {
        <zux-widget-tab
          [header]="tile.name"
          [value]="tile.count"
          [useProgress]="false"
          [removeArrow]="true"
          [isActive]="tile.name === place()"
          (selected)="place.set(tile.name)"
        />
      }
    </div>
    @for (list of [missions()]; track campaignId() + place()) {
      <app-live-list [list]="list" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--spacing-16);
      height: 100%;
    }
    .tiles {
      flex: none;
      display: flex;
      flex-wrap: wrap;
      gap: var(--spacing-08);
    }
    app-live-list {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class CampaignInboxComponent {
  readonly campaign = input.required<MissionDescription>();
  readonly stats = input<CampaignStats>();
  readonly period = input<Period>();
  readonly host = input<Element | null>();
  private readonly tables = inject(CampaignTables);
  private readonly list = viewChild(LiveListComponent);

  protected readonly campaignId = computed(() => this.campaign()._id);
  private readonly isJudged = computed(() => {
    const { skipValidation, scoring } = this.campaign() as MissionDescription & { skipValidation?: boolean };
    // An active score with a minimum above 0 also brings verdicts, even when `skipValidation` is
    // set. A missing `minValue` counts as 0 and brings none.
    return !skipValidation || Boolean(scoring?.some(({ isActive, minValue = 0 }) => isActive && minValue > 0));
  });
  /** For another campaign, the list begins again with the missions that wait for a verdict. */
  protected readonly place = linkedSignal<string, Place>({
    source: this.campaignId,
    // Where nothing is judged, TOBEVALIDATED has no tile, so starting there would leave no tile
    // active.
    computation: () => (this.isJudged() ? 'TOBEVALIDATED' : 'AVAILABLE'),
  });
  protected readonly tiles = computed(() =>
    PLACE_LIST.flatMap(([name, { count, isRare, isVerdict }]) => {
      const number = this.stats()?.[count] as number | undefined;
      // A rare place with a count of 0 or no count is hidden unless it is selected, so the active
      // tile does not vanish when its last mission leaves. An unknown count shows a dash, whereas
      // 0 is shown as a number.
      const isShown = (!isVerdict || this.isJudged()) && (!isRare || Boolean(number) || name === this.place());
      return isShown ? [{ name, count: number === undefined ? '–' : formatNumber(number) }] : [];
    }),
  );
  protected readonly missions = computed(() => this.tables.inbox(this.campaign(), this.place(), this.period(), this.host()));

  async refresh(): Promise<void> {
    // Does nothing while no list has been rendered yet.
    await this.list()?.refresh();
  }
}
