/** Asks for the rows of the lists that are seen first as soon as somebody opens a page, while the page itself is drawn. */
import { Injectable, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import { isForRole } from '@design-system/foundation/helpers/own-apps';
import type { Tile } from '@models/tile.model';
import { listServices } from '@shell/grid/list-services';
import { PageLoader } from '@shell/grid/page-loader';
import { pageSizeOf } from '@shell/grid/page-size';
import { AppPages } from './app-pages';
import { SEEN, isList, isUnknown, listOf } from './tile-settings';

/** In milliseconds: a page that stands later asks anew. */
const STILL_NEW = 5000;

@Injectable({ providedIn: 'root' })
export class FirstRows {
  private readonly services = listServices();
  private readonly session = inject(SessionService);
  private readonly pages = inject(AppPages);
  private asked = { time: -Infinity, page: '', user: '', loaders: new Map<string, PageLoader>() };

  /** A page that was left is kept with its rows. */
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

  /** What was asked for the list of a tile, once. */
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
