/** The lists of tiles: what they show, and what follows when somebody selects a row. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { SessionService } from '@core/session/session.service';
import { storedValueOf } from '@design-system/foundation/fields/choices';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import { is } from '@models/filters';
import type { TileEntityAction } from '@models/tile-entity-action.model';
import type { Tile } from '@models/tile.model';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { findFirstFlowBlock, getNextFlowBlock } from './flow-graph';
import { listOf } from './tile-settings';

/** Where missions and their answers name the record to which they belong. */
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

  /** What the tenant lets follow when a row is selected. */
  private stepsOf({ flow }: Tile, isDevice: boolean): Select | undefined {
    const nodes = findFirstFlowBlock(flow, 'itemselect');
    // A list that was opened in full marks its rows, and steps may save them.
    return nodes && (({ isModal: _, ...row }) => this.utils.onTileFlowRun(nodes, getNextFlowBlock(nodes, 1), row, isDevice));
  }

  /** Lists what belongs to a record of this kind: by the answers that name it, or else by its place. */
  private actionOf(action: TileEntityAction, kind: string): EntityAction<EntityBase> {
    const { text, icon, actionType, collectionName, missionfields } = action;
    // Older ones have their colour with its title.
    const color = action.color && String(storedValueOf(action.color));
    const answers = (missionfields ?? []).flatMap(({ fields }) => fields.map(({ name }) => `${name}.value._id`));
    const references = REFERENCES[collectionName ?? ''];
    // What belongs to no record of this kind is nowhere in the list.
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
