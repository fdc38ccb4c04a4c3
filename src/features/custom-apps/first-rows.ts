/**
 * Asks for the rows of the lists that a page shows first as soon as the user opens the page, while the page itself is still being drawn.
 */
import { Injectable, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import { isForRole } from '@helpers/own-apps';
import type { Tile } from '@models/tile.model';
import { listServices } from '@shell/lists/list-services';
import { PageLoader } from '@shell/lists/page-loader';
import { pageSizeOf } from '@shell/lists/page-size';
import { AppPages } from './app-pages';
import { SEEN, isList, isUnknown, listOf } from './tile-settings';

/** In milliseconds: a list that is drawn later than this asks for its rows again. */
const STILL_NEW = 5000;

@Injectable({ providedIn: 'root' })
export class FirstRows {
  private readonly services = listServices();
  private readonly session = inject(SessionService);
  private readonly pages = inject(AppPages);
  private asked = { time: -Infinity, page: '', user: '', loaders: new Map<string, PageLoader>() };

  /** Asks for the first lists of a page. Opened again it is not asked for: pages that the user has left are kept with their rows. */
  ask(id: string): void {
    const user = this.session.userId ?? '';
    const { tiles = [], tabs } = this.pages.find(id) ?? {};
    if (this.asked.page === id && this.asked.user === user) return;
    const role = this.session.user?.['aclRoleRef'];
    const seen = tiles.filter((tile) => isForRole(tile, role) && (!tabs?.length || !tile.tab || tile.tab === tabs[0]));
    const loaders = seen
      .slice(0, SEEN)
      .flatMap((tile) => (isList(tile) && !isUnknown(tile) ? [[tile._id, this.load(tile, user)] as const] : []));
    this.asked = { time: performance.now(), page: id, user, loaders: new Map(loaders) };
  }

  /** Gives the list of a tile the rows that were asked for ahead, once. */
  take({ _id }: Tile): PageLoader | undefined {
    const { time, user, loaders } = this.asked;
    const loader = loaders.get(_id);
    loaders.delete(_id);
    return performance.now() - time < STILL_NEW && user === this.session.userId ? loader : undefined;
  }

  private load(tile: Tile, user: string): PageLoader {
    const settings = listOf(tile, user);
    const finalPageSize = pageSizeOf(settings, { width: innerWidth, height: innerHeight });
    const loader = new PageLoader(
      this.services,
      () => ({ ...settings, finalPageSize }),
      () => undefined,
    );
    loader.ask();
    return loader;
  }
}
