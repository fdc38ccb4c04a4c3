/** Which documents a list shows, and in what order. */
import type { Where } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';
import { runtime } from '@core/platform/runtime';
import { formatDay } from '@helpers/dates';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { HeaderFunction } from '@grid/state/grid-properties';
import type { DocumentRecord } from '@media/documents/document-record';
import type { Filters } from '@models';
import type { FileOrFolder } from '@models/file-or-folder.model';

/** In `data`: the document that the user has chosen. */
export type PickedDocument = DismissDetail<DocumentRecord> | null;

const HIDDEN = { field: 'hideMobile', operator: { _id: 'neq' }, value: true };

const isPhone = (): boolean => runtime.layout === 'mobile';

/** The files and folders in a folder. */
export function getFilesFoldersFilters({ _id }: Pick<FileOrFolder, '_id'>): Filters {
  const inside = (field: string) => [{ field, operator: { _id: 'eq' }, value: _id }, ...(isPhone() ? [HIDDEN] : [])];
  return [inside('parent'), inside('folder')];
}

export const getFilesFoldersSorts = (): SortModel => [
  { colId: 'fftype', sort: 'desc' },
  { colId: 'name', sort: 'asc' },
];

/** Files and folders that are in no folder. A search finds all of them. */
export const getDocumentCustomFilters = (isSearch = false): Where => ({
  ...(!isSearch && { parent: null, folder: null }),
  ...(isPhone() && { hideMobile: { neq: true } }),
});

export const getDateHeaderFn =
  (): HeaderFunction =>
  ({ _lmt }) =>
    formatDay(_lmt as string | Date);
