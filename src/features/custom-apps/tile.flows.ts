import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { openLink, safeAddress } from '@design-system/foundation/helpers/open-link';
import { hasText, translateKey } from '@design-system/foundation/helpers/texts';
import type { Tile } from '@models/tile.model';
import { UtilsService } from '@shell/utils/utils.service';
import { type TilePage, isPlain, listOf, menuEntryOf } from './tile-settings';

/** What tiles lead to. */
@Injectable({ providedIn: 'root' })
export class TileFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /** `item` is the user's entry for the page of the tile; the "More" page gives the tile alone. */
  async onTileClicked(click: Tile | { tile: Tile; item?: TilePage }): Promise<void> {
    const tile = 'tile' in click ? click.tile : click;
    const { type, url, collectionName, entityId, title = '', text = '' } = tile;
    if (!isPlain(tile)) return;
    if (type === 'page') {
      const items = (this.session.allItems ?? []) as TilePage[];
      const item = ('tile' in click && click.item) || menuEntryOf(tile, items, this.isWeb);
      if (item) return this.utils.goTo$.emit({ path: item.name });
      await this.dialog.alert(title, 'PAGENOTAVAILABLE');
    } else if (type === 'url') {
      const address = safeAddress(url);
      if (address) openLink(address, '_blank');
    } else if (type === 'entity' && collectionName && entityId) {
      await this.utils.showEntityDetailById(collectionName, entityId);
    } else if (type === 'text') {
      await this.dialog.alert(title, text);
    } else if (type === 'grid' || type === 'dataset') {
      const named = hasText(title) ? translateKey(title) : title;
      await this.utils.showEntityGrid({ ...listOf(tile, this.session.userId ?? ''), heading: undefined, title: named });
    }
  }
}
