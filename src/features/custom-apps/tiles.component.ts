/** The tiles of a page that a tenant has put together: ways to other pages, lists, texts and parts of the client. */
import { NgComponentOutlet } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type Type,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { EntityBase } from '@contract/wire';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import { safeAddress } from '@design-system/foundation/helpers/open-link';
import '@design-system/widgets/zux-tile';
import type { TileEntityAction } from '@models/tile-entity-action.model';
import type { Tile } from '@models/tile.model';
import { AppUpdateBannerComponent } from '@shell/account/app-update-banner.component';
import { AppGridComponent } from '@shell/grid/app-grid.component';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { PagePart } from '@shell/pages/page-part';
import { FEATURES } from '@shell/utils/feature';
import { type TilePage, isForRole, isList, isPlain, listOf, menuEntryOf } from './tile-settings';

/** The widgets that tiles name otherwise. */
const WIDGETS: Record<string, string> = { chat: 'ZUVEXACHAT', waitlistgrid: 'VIRTUALQUEUING' };

/** A tile with what it takes to draw it. */
interface ShownTile {
  tile: Tile;
  photo?: string;
  list?: GridSettings;
  address?: SafeResourceUrl;
  widget?: Type<unknown>;
  onSelected?(record: EntityBase): unknown;
}

@Component({
  selector: 'app-tiles',
  imports: [AppGridComponent, AppUpdateBannerComponent, NgComponentOutlet, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './tiles.component.html',
  styleUrl: './tiles.component.css',
})
export class AppTilesComponent extends PagePart {
  readonly tiles = input<readonly Tile[]>([]);
  /** The entries of the user's menu. */
  readonly items = input<readonly TilePage[]>([]);
  readonly itemClicked = output<{ tile: Tile; item?: TilePage }>();

  protected readonly finalTiles = signal<ShownTile[]>([]);
  protected readonly isPlain = isPlain;
  private readonly grids = viewChildren(AppGridComponent);
  private readonly features = inject(FEATURES);
  private readonly sanitizer = inject(DomSanitizer);

  constructor() {
    super();
    effect(() => {
      const tiles = this.tiles();
      untracked(() => void this.initTiles(tiles));
    });
  }

  async refresh(): Promise<void> {
    await Promise.allSettled(this.grids().map((grid) => grid.refresh()));
  }

  protected onTileClick(tile: Tile): void {
    this.itemClicked.emit({ tile, item: menuEntryOf(tile, this.items(), this.coreConfig.isWeb()) });
  }

  private async initTiles(tiles: readonly Tile[]): Promise<void> {
    const role = this.session.user?.['aclRoleRef'] as string | undefined;
    const shown = await Promise.all(tiles.filter((tile) => isForRole(tile, role)).map((tile) => this.prepare(tile)));
    if (tiles === this.tiles()) this.finalTiles.set(shown);
  }

  /** One that cannot be prepared is a plain tile. */
  private async prepare(tile: Tile): Promise<ShownTile> {
    try {
      const photo = typeof tile.photo === 'string' ? tile.photo : (tile.photo?._downloadURL ?? undefined);
      const own = isPlain(tile) ? {} : isList(tile) ? this.prepareList(tile) : await this.preparePart(tile);
      return { tile, photo, ...own };
    } catch (error) {
      this.log.error(`The tile ${tile._id} does not show.`, error);
      return { tile: { ...tile, forceAsTile: true } };
    }
  }

  private prepareList(tile: Tile): Partial<ShownTile> {
    const actions = (tile.entityActions ?? []).map((action) => this.actionOf(action));
    const list = listOf(tile, this.session.userId ?? '');
    const open = ({ _id }: EntityBase) => this.utils.showEntityDetailById(String(tile.collectionName), _id);
    return {
      list: { ...list, ...(actions.length && { secondaryActions: actions }) },
      onSelected: actions[0]?.handler ?? (tile.type === 'grid' ? open : undefined),
    };
  }

  /** Lists what belongs to a record. */
  private actionOf({ text, icon, color, actionType, collectionName, missionfields }: TileEntityAction): EntityAction<EntityBase> {
    const names = (missionfields ?? []).flatMap(({ fields }) => fields.map(({ name }) => name));
    const show = (record: EntityBase): unknown =>
      actionType === 'grid' && collectionName
        ? this.utils.showEntityGrid({
            ...{ collectionName, title: text, hideSave: true, closeOnSelection: true },
            filters: names.map((name) => [{ field: `${name}.value._id`, operator: { _id: 'eq' }, value: record._id }]),
          })
        : undefined;
    return { text, icon, color, ...(color && { cssClass: `bg-${color}` }), handler: show };
  }

  private async preparePart({ type, url }: Tile): Promise<Partial<ShownTile>> {
    const source = type === 'url' ? safeAddress(url) : undefined;
    if (source && /^https?:/.test(source)) return { address: this.sanitizer.bypassSecurityTrustResourceUrl(source) };
    const name = WIDGETS[type] ?? type;
    const widget = this.features.flatMap(({ homeWidgets = [] }) => homeWidgets).find((known) => known.name === name);
    return { widget: await widget?.load() };
  }
}
