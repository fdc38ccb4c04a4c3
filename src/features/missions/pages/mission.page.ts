/** What the pages about one mission share: their comments, and what can be opened from them. */
import { Directive, inject, signal } from '@angular/core';
import type { Mission } from '@models/mission.model';
import type { User } from '@models/user.model';
import { CommentedPage } from '@shell/comments/commented.page';
import { FeatureDirectory } from '@shell/menus/feature-directory';

@Directive()
export abstract class MissionPage extends CommentedPage {
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly shown = signal<Mission | undefined>(undefined);
  protected readonly directory = inject(FeatureDirectory);

  /**
   * Reads `shown` anew at each call, so the id follows the mission and is undefined before there
   * is one.
   */
  override commentedRecord() {
    return { type: 'missions', id: this.shown()?._id };
  }

  /**
   * A location without an id cannot be looked up, so nothing opens for it.
   */
  protected onSelectLocation(): void {
    const location = this.shown()?.location;
    if (location?._id) void this.utils.showEntityDetail('locations', location, this.el.nativeElement);
  }

  /**
   * Accepts a missing user, and skips the one who is signed in.
   */
  protected onShowUser(user?: Partial<User> | null): void {
    if (user?._id && user._id !== this.session.userId) void this.utils.showEntityDetail('user', user, this.el.nativeElement);
  }

  /**
   * The definition is handed on unchecked. Where the directory cannot make this call, choosing the
   * chart has no effect and raises no error.
   */
  protected onShowScoreChart(definition: unknown): void {
    if (this.directory.canCall('showKpiDetail'))
      void this.directory.call('showKpiDetail', { definition, config: null, isFullHeight: true });
  }
}
