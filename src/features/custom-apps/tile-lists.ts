/** The lists in tiles: what they show, and what happens when the user selects a row. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { SessionService } from '@core/session/session.service';
import { storedValueOf } from '@design-system/foundation/fields/choices';
import type { EntityAction } from '@helpers/actions';
import { is } from '@models/filters';
import type { TileEntityAction } from '@models/tile-entity-action.model';
import type { Tile } from '@models/tile.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { findFirstFlowBlock, getNextFlowBlock } from './flow-graph';
import { listOf } from './tile-settings';

/** In which fields missions and their answers refer to other records. */
const REFERENCES: Partial<Record<string, Partial<Record<string, string>>>> = {
  missions: { locations: 'locationRef', missiondescriptions: 'descriptionRef' },
  missiondatas: { locations: 'locationRef', missiondescriptions: 'missiondescriptionRef', missions: 'missionRef' },
};

type Select = (row: EntityBase) => unknown;

export interface TileList {
  list: GridSettings;
  onSelected?: Select;
}

@Injectable({ providedIn: 'root' })
export class TileLists {
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);

  of(tile: Tile, isDevice: boolean): TileList {
    const { type, collectionName } = tile;
    const actions = (tile.entityActions ?? []).map((action) => this.actionOf(action, String(collectionName)));
    const onSelected =
      actions[0]?.handler ?? (type === 'grid' ? this.openerOf(String(collectionName)) : this.stepsOf(tile, isDevice));
    return {
      list: {
        ...listOf(tile, this.session.userId ?? ''),
        ...(actions.length && { secondaryActions: actions }),
        ...(onSelected && { forceSelect: true }),
      },
      onSelected,
    };
  }

  private openerOf(collectionName: string): Select {
    return ({ _id }) => this.utils.showEntityDetailById(collectionName, _id);
  }

  /** The steps that the tenant's author has drawn for a selected row. */
  private stepsOf({ flow }: Tile, isDevice: boolean): Select | undefined {
    const nodes = findFirstFlowBlock(flow, 'itemselect');
    const first = nodes && getNextFlowBlock(nodes, 1);
    // `isModal` only marks rows of a list in a dialog. It is removed, because steps may save the row.
    return first ? ({ isModal: _, ...row }) => this.utils.onTileFlowRun(nodes, first, row, isDevice) : undefined;
  }

  /**
   * An action of a row that lists the records that refer to it: in the answers that the author has chosen, otherwise in the usual field.
   */
  private actionOf(action: TileEntityAction, kind: string): EntityAction<EntityBase> {
    const { text, icon, actionType, collectionName, missionfields } = action;
    // Tiles from before have their colour stored together with its title.
    const color = action.color && String(storedValueOf(action.color));
    const answers = [missionfields ?? []].flat().flatMap(({ fields }) => [fields].flat().map(({ name }) => `${name}.value._id`));
    const references = REFERENCES[collectionName ?? ''];
    // Where records cannot refer to the row, the list looks for the row's own id, and finds nothing.
    const names = answers.length || !references ? answers : [references[kind] ?? '_id'];
    const show = (record: EntityBase): unknown =>
      actionType === 'grid' && collectionName
        ? this.utils.showEntityGrid({
            collectionName,
            title: text,
            hideSave: true,
            itemHandler: this.openerOf(collectionName),
            filters: names.map((name) => [is(name, 'eq', record._id)]),
          })
        : undefined;
    return { text, icon, color, ...(color && { cssClass: `bg-${color}` }), handler: show };
  }
}
