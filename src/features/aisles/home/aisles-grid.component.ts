/*
 * Fills a home page tile with aisles and the state of their missions, and opens a dialog for the
 * aisle that is selected. With a network the rows come counted from `pipeline`; without one, the
 * base class passes the aisles on the device to `countHere`, which builds rows of the same type.
 * Either way `doneOf` feeds the line under an aisle and `progressOf` the figure for the tile.
 * `init` has to run first, as its call of `show` sets up the list.
 */
import { Component } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { orWithoutNetwork } from '@core/data/failures';
import type { LocationsService } from '@core/services/locations/locations.service';
import type { Aisle } from '@models/aisle.model';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { firstValueFrom } from 'rxjs';
import { AisleWidget } from './aisle-widget';

type Aisles = Parameters<LocationsService['getAisleProgress']>[0];

/** A tile with the aisles that have missions today. */
@Component({ selector: 'app-aisles-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class AislesGridComponent extends AisleWidget<Aisles[number]> {
  /**
   * Fields of the base class are set before this one, so `locations` and `isMarkdownFixed` can be
   * read here.
   */
  protected readonly pipeline = this.locations.getAisleAggregateOptions(this.isMarkdownFixed);
  /** The page of an aisle that was opened from here, and the id of the aisle. */
  currentAisleGrid?: unknown;
  currentAisleId?: string;

  protected override async countHere(aisles: Aisle[]): Promise<Aisles[number][]> {
    // Asks once per aisle. A mission without a status counts in the total but in no state:
    // finished, pending, booked and one without a status give total 4, finished 2, booked 1, so
    // the aisle shows 2 of 4 done.
    const countIn = async (aisle: Aisle): Promise<Aisles[number]> => {
      const asked = { collectionName: 'missions', filters: this.locations.getAisleListFilter(aisle._id), limit: -1 };
      const missions = this.broker.getAll<Mission>({ ...asked, noCount: true }).pipe(orWithoutNetwork<Mission[]>([]));
      const states = (await firstValueFrom(missions)).map(({ status }) => status);
      const countOf = (...wanted: string[]): number => states.filter((status) => wanted.includes(status ?? '')).length;
      // What waits to be sent is done.
      const counts = { finished: countOf('finished', 'pending'), booked: countOf('booked'), archived: countOf('archived') };
      const row = { _id: aisle._id, title: aisle.title, total: states.length, ...counts };
      return row;
    };
    // `Promise.all` keeps the order of the aisles, so they stay sorted by title after the empty
    // ones are dropped.
    return (await Promise.all(aisles.map(countIn))).filter(({ total }) => total > 0);
  }

  protected override progressOf(aisles: Aisles): number {
    return this.locations.getAisleProgress(aisles);
  }

  /**
   * Booked missions are still open, so they count in the total only.
   */
  protected override doneOf({ finished, archived }: Aisles[number]): number {
    return finished + archived;
  }

  override async init(): Promise<void> {
    this.show({
      heading: 'MYDAILYAISLES',
      emptyState: 'aisles',
      emptyStateDescription: 'MYDAILYAISLESEMPTY',
      ...(!this.isOffline() && { emptyStateButtonText: 'PRODUCTBATCHSTARTNOW', emptyStateHandler: () => this.onCreate() }),
    });
  }

  override onCreate(): unknown {
    return this.utils.showAisleUpsert();
  }

  /**
   * The two fields are cleared only once the dialog's promise has resolved; until then they can
   * hold what was opened from here.
   */
  protected override async onSelected({ _id, title }: EntityBase & { title?: string }): Promise<void> {
    if (!_id) return;
    await this.utils.showAisleDialog(title, _id, this.session.user?.locationRef, this);
    this.currentAisleGrid = this.currentAisleId = undefined;
  }
}
