/**
 * All settings that pages can give to a list. `app-grid` has them as inputs and passes those that the element knows on to
 * it. They can also be given together as `settings`, so dialogs and copies of a list need no list of their own.
 */
import { Directive, Input, type TemplateRef } from '@angular/core';
import type { SubQuery, Where } from '@contract/wire';
import type { GetAllOptions, SortModel } from '@core/data/broker-options';
import type { DataLoaderOptions } from '@core/data/data-loader';
import type { EntityAction } from '@helpers/actions';
import type { GridProperties } from '@grid/state/grid-properties';
import type { GridFetchDataDetail } from '@grid/state/grid-types';
import type { ColumnOptions } from '@grid/table/columns';
import type { FilterField, Filters, FormField } from '@models';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { ChosenRecords } from './list-choice';
import type { GridLiveUpdateOptions } from './live-updates';
import type { PageLoader } from './page-loader';

/** A record of the list. Pages know its type, the list does not. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Row = any;

/** The request for a page of rows when the page itself loads them. */
export interface CustomPageRequest extends Pick<GridFetchDataDetail, 'currentPage' | 'search' | 'startDate' | 'endDate'> {
  pageSize: number;
  /** Pages use this spelling. */
  sortAndFilters?: SortsAndFilters | null;
  filters: Filters;
}
/** `read` is the number of records that were read, when not all of them become rows. */
export type CustomDataLoader = (request: CustomPageRequest) => Promise<{ data: Row[]; total: number; read?: number }>;

export interface GridExtraOptions extends NonNullable<GridProperties['gridExtraOptions']> {
  /** The event for a chosen row is also sent when several are chosen. */
  forceSelectEvent?: boolean;
  /** Makes the rows to show from all loaded ones. */
  afterLoadAllTransformAsync?: (rows: Row[]) => Promise<Row[]>;
  /** Rows that belong to another one and follow it also count in the total. */
  countsAnswers?: boolean;
  /** Counts records that others create while the list is open. */
  liveUpdateOptions?: GridLiveUpdateOptions;
  /** During a search the best matches come first. */
  bestMatchFirst?: boolean;
  /** Replaces `customFilter` during a search. */
  gridSearchCustomFilter?: Where;
}

/** The values that the user has entered, and the record with which the form began. */
export interface Edit {
  entered: Row;
  source: Row;
}

/** A row of a tree, with the ids from the top level down to it. */
export interface TreeNode {
  data: Row;
  route: string[];
}

export interface TreeMove {
  node: TreeNode;
  overNode?: TreeNode;
  /** The list, which can read branches again. */
  api: { refreshServerSideStore(level: { route: string[] }): Promise<unknown> };
}

type Saved<Answer = Row> = Answer | null | undefined | Promise<Answer | null | undefined>;

/** Inputs that are properties of the element, too; they are explained there. */
// prettier-ignore
const SHARED = [
  'collectionName', 'forceLocal', 'isLocal', 'sortsAndFilters', 'selectedTags', 'search', 'fields', 'campaignFields', 'suffix',
  'pageSize', 'displayType', 'displayTypes', 'displaySize', 'entityType', 'direction', 'extraClass', 'isFramed',
  'isCollapsible', 'scrollable', 'animated', 'useCellOverlay', 'hasVerticalLine', 'relativeOpacity', 'valuesColor',
  'useTranslate', 'workflow', 'heading', 'forceHeading', 'hideHeadingIfEmpty', 'preventHeadingClick', 'headerFn', 'hideHeader',
  'hideToolbar', 'showSeeAll', 'hideTotal', 'showTotalOnly', 'totalMax', 'showSearch', 'forceHideSearch',
  'searchBarPlaceholder', 'showFilters', 'showAdvancedQueryBuilder', 'hideAdvancedFilters', 'hideTags', 'clearTags',
  'hideRefreshButton', 'customViewsId', 'hideUIFields', 'showProgress', 'progress', 'progressCss', 'progressHandler',
  'loadMoreButton', 'forceLocalInfiniteScroll', 'emptyState', 'emptyStateHeader', 'emptyStateDescription',
  'emptyStateButtonText', 'emptyStateHandler', 'emptyStateActions', 'emptyStateAnimated', 'emptyStateTextPosition',
  'hideEmptyState', 'forceEmptyState', 'multiple', 'keepSelection', 'initialSelection', 'initialQuery', 'maxSelectionNumber',
  'showSelectAll', 'showSelectionOnlyToggle', 'disableSingleDeselection', 'blockSelectionMode', 'dynamicOrdering', 'idOnly',
  'idAttributeName', 'secondaryActionsDropdown', 'showActionsAsMore', 'displayActionsOnCard', 'showGlobalActions', 'editable',
  'sortable', 'allowDragging', 'showExport', 'mainColumnHeader', 'visibleColumns', 'gridState', 'getGridColumnCustomActions',
  'mapGeolocField', 'markersOnly', 'currentPosition', 'calendarDateField', 'calendarDateEndField', 'calendarDefaultView',
  'calendarDurationField', 'calendarDurationFieldUnit', 'calendarSlotDuration', 'calendarTimezone', 'calendarOpeningHours',
  'calendarExpandRows', 'calendarPreventMove', 'calendarShowResourcesView', 'kanbanColumns', 'kanbanColumnField',
  'boardReadonly', 'draggingHitTestElementId',
] as const;

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export interface GridInputs extends Partial<Pick<GridProperties, (typeof SHARED)[number]>> {}

@Directive({ inputs: [...SHARED] })
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export abstract class GridInputs {
  // Which records are listed
  /** Has requested the first page before the list was created. */
  @Input() askedAhead?: PageLoader;
  /** The device keeps some records of the collection, but not those of this list. */
  @Input() isOnlineOnly?: boolean;
  /** The device keeps all records of this list, though not the whole collection. So an empty list is really empty. */
  @Input() isKeptWhole?: boolean;
  /** The collection from which a pipeline reads, if it is not `collectionName`. */
  @Input() aggregateOptionsCollectionName?: string;
  /** All rows of a list without a collection, or with `forceLocal`. */
  @Input() items?: Row[] | null;
  @Input() customDataLoader?: CustomDataLoader | null;
  @Input() aggregateOptions?: DataLoaderOptions['aggregateOptions'];
  @Input() aggregateOptionsOffline?: DataLoaderOptions['aggregateOptionsOffline'];
  @Input() filters?: Filters | null;
  /** Conditions that are added to every group of the filters. */
  @Input() hiddenFilter?: FilterField[] | null;
  @Input() sorts?: SortModel | null;
  @Input() subQuery?: SubQuery | SubQuery[] | null;
  @Input() customFilter?: Where | null;
  @Input() modelInclude?: GetAllOptions['include'];
  @Input() hint?: unknown;
  @Input() advancedFindOptions?: object | null;
  @Input() searchExtraParams?: GetAllOptions['extraParams'];
  @Input() advancedFiltersFields?: FormField[] | null;
  @Input() mapTransform?: DataLoaderOptions['mapTransform'];
  @Input() mapTransformAsync?: boolean;
  @Input() tag?: boolean;
  @Input() tagsSubQuery?: SubQuery | null;
  @Input() framedPageSize?: number;
  @Input() treeParentFieldName?: string;
  /** In a branch: adds the parent to the filters. Otherwise all children of the parent are listed. */
  @Input() treeAppendFilter?: boolean;
  @Input() treeGetSubFilters?: () => Filters;
  @Input() forceTagFetch?: boolean;
  /** Called when a row was dragged onto another one, or out of its parent. */
  @Input() treeRowDragEnd?: (move: TreeMove) => unknown;

  // How records are shown
  @Input() displayTypeInModal?: string;
  @Input() showSearchInModal?: boolean;
  @Input() gridExtraOptions?: GridExtraOptions | null;
  @Input() isDialog?: boolean;
  @Input() hideIfEmpty?: boolean;
  @Input() disableLoadingAnimation?: boolean;

  // Above the rows
  @Input() subheading?: string;
  @Input() headerClickFn?: (isInsideDevice: boolean) => unknown;
  @Input() showInnerTotal?: boolean;

  // Choosing
  /** A tap chooses a row, even if rows can be edited. */
  @Input() forceSelect?: boolean;
  /** Called for a tapped row instead of choosing it. */
  @Input() itemHandler?: (item: Row, data: Row[], grid: Row, isInsideDevice: boolean) => unknown;

  // Actions on rows
  @Input() icons?: EntityAction<Row>[] | null;
  @Input() topActions?: EntityAction<Row>[] | null;
  @Input() bottomActions?: EntityAction<Row>[] | null;
  @Input() secondaryActions?: EntityAction<Row>[] | null;
  /** Actions on everything that is chosen. */
  @Input() globalActions?: EntityAction<ChosenRecords>[] | null;
  @Input() hideGlobalActions?: boolean;
  @Input() searchActions?: EntityAction<Row>[] | null;
  @Input() disableEdit?: boolean;
  @Input() taggable?: boolean;
  @Input() readonly?: boolean;
  @Input() showCreate?: boolean;
  @Input() exportUrl?: string;
  @Input() exportFileName?: string;
  @Input() importUrl?: string;
  @Input() allowEditFn?: (item: Row) => boolean;
  @Input() allowDeleteFn?: (item: Row) => boolean;
  @Input() allowDelete?: boolean;
  /** False when records can't be changed together. */
  @Input() allowEditAll?: boolean;
  @Input() deleteText?: string;
  /** The question before records are deleted. It may depend on them, for instance when other records are deleted with them. */
  @Input() deleteConfirm?: string | ((ids: string[]) => Promise<string>);

  // Before and after a record is written
  /** Cells can't be edited, as only the form checks the rules for these records. */
  @Input() editsInFormOnly?: boolean;
  @Input() getCustomCollectionName?: (action: string, data: Row) => string;
  @Input() createFn?: (data: Row, event: Event | undefined, grid: Row) => unknown;
  @Input() overrideCreateFn?: boolean;
  @Input() beforeCreateFn?: (data: Row, fields: FormField[]) => Row;
  @Input() beforeUpsertFn?: (item: Row) => Saved;
  @Input() beforeSaveFn?: (data: Row, source: Row) => Saved;
  @Input() beforeInsertFn?: (saved: Row, data: Row) => Saved;
  @Input() afterCreateFn?: (saved: Row) => unknown;
  /** When it returns a record, the list shows that one instead of the saved record. */
  @Input() afterUpsertFn?: (saved: Row, isCreate: boolean, edit: Edit) => unknown;
  /** Changes the values before many records get them. Undefined cancels the change; an empty record means that it was made already. */
  @Input() beforeUpsertAllFn?: (changes: Row, ids: string[]) => Saved;
  @Input() afterUpsertAllFn?: (updated: Row[]) => unknown;
  @Input() deleteFn?: (item: Row, grid: Row) => unknown;
  @Input() preventRemoveOnDelete?: boolean;
  @Input() beforeDeleteFn?: (item: Row) => unknown;
  @Input() afterDeleteFn?: (item: Row) => unknown;
  @Input() beforeDeleteAllFn?: (ids: string[]) => unknown;
  @Input() afterDeleteAllFn?: (selection: Row) => unknown;

  // Forms and details of a record
  @Input() slidesTransform?: (slides: Row) => Row;
  @Input() keepValueFields?: string[];
  @Input() autosave?: boolean;
  @Input() autogenerateId?: boolean;
  @Input() editInFullscreen?: boolean;
  @Input() formModalCssClass?: string;
  @Input() modalClass?: string;
  @Input() modalHost?: Element | null;
  @Input() showFormEditTabs?: boolean;
  @Input() showReadOnlyForm?: boolean;
  @Input() formReadonlyTitle?: string;
  @Input() formReadonlyTitleField?: string;
  @Input() beforeShowReadonlyFormFn?: (item: Row) => Row;
  @Input() hasQuickView?: boolean;
  @Input() hasDefaultQuickView?: boolean;
  @Input() quickViewTemplate?: TemplateRef<{ $implicit?: Row }>;
  @Input() quickViewClass?: string;
  @Input() refreshOnModalDismiss?: boolean;

  // Rows with columns, and the data grid
  @Input() columns?: Row[] | null;
  /** Columns that are not shown. */
  @Input() hiddenFields?: string[];
  /** Columns that come first, in this order. */
  @Input() firstFields?: string[];
  /** The columns that a table shows at first; by default the first few. */
  @Input() visibleFields?: string[];
  @Input() gridStateId?: string;
  @Input() includeDistance?: boolean;
  @Input() campaignScorings?: ColumnOptions['campaignScorings'];

  // Map, calendar, board
}

/** The settings of a list as an object. */
export type GridSettings = Partial<{ [Name in keyof GridInputs]: GridInputs[Name] }>;
