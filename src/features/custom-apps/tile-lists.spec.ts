/*
 * Checks with which filter a list opens after a row of another list was selected. Each case builds
 * the settings of a tile's list, calls its onSelected with a row and reads the filters that the
 * stubbed showEntityGrid received.
 */
import { TestBed } from '@angular/core/testing';
import { SessionService } from '@core/session/session.service';
import type { TileEntityAction } from '@models/tile-entity-action.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { TileLists } from './tile-lists';

/**
 * The name of this field becomes part of the path in the third case: visited gives
 * visited.value._id, where the case without such fields uses missionRef.
 */
const missionfields = [{ fields: [{ name: 'visited' }] }];

it.each<[string, Partial<TileEntityAction>, string]>([
  ['locations', { collectionName: 'missions' }, 'locationRef'],
  ['missions', { collectionName: 'missiondatas' }, 'missionRef'],
  ['locations', { collectionName: 'missiondatas', missionfields }, 'visited.value._id'],
  // Missions do not refer to documents, so the list stays empty.
  ['files', { collectionName: 'missions' }, '_id'],
])('from a row of %s, %j lists what has the row as %s', (collectionName, action, field) => {
  const showEntityGrid = vi.fn<(settings: GridSettings) => void>();
  TestBed.configureTestingModule({
    providers: [
      { provide: SessionService, useValue: {} },
      { provide: UtilsService, useValue: { showEntityGrid } },
    ],
  });
  const entityActions = [{ text: 'There', actionType: 'grid', ...action } as TileEntityAction];
  const { onSelected } = TestBed.inject(TileLists).of({ _id: 'tile', type: 'grid', collectionName, entityActions }, false);
  onSelected?.({ _id: 'row' });
  // If onSelected is missing or opens no list, there is no last call, and the comparison fails
  // with undefined.
  expect(showEntityGrid.mock.lastCall?.[0].filters).toEqual([[{ field, operator: { _id: 'eq' }, value: 'row' }]]);
});
