/** The base of the pages for one mission: their comments, and what can be opened from them. */
import { Directive, signal } from '@angular/core';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { Mission } from '@models/mission.model';
import type { User } from '@models/user.model';
import { CommentedPage } from '@shell/comments/commented.page';

/**
 * Subclasses put their mission into `shown`; the methods below read it or take what to open as an
 * argument.
 */
@Directive()
export abstract class MissionPage extends CommentedPage {
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly shown = signal<Mission | undefined>(undefined);

  /**
   * The id is undefined as long as `shown` holds no mission.
   */
  override commentedRecord() {
    return { type: 'missions', id: this.shown()?._id };
  }

  /**
   * Opens nothing while there is no mission, or if its location has no id.
   */
  protected onSelectLocation(): void {
    const location = this.shown()?.location;
    if (location?._id) void this.utils.showEntityDetail('locations', location, this.el.nativeElement);
  }

  /**
   * The user's own id is left out, so choosing oneself does nothing.
   */
  protected onShowUser(user?: Partial<User> | null): void {
    if (user?._id && user._id !== this.session.userId) void this.utils.showEntityDetail('user', user, this.el.nativeElement);
  }

  protected onShowScoreChart(definition: ChartDefinition): void {
    void this.utils.showKpiDetail({ definition, config: null, isFullHeight: true });
  }
}
