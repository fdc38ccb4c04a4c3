/**
 * Everything that pages may set on a list. `app-grid` has these inputs, hands the ones that its element knows on to it,
 * and takes them all at once as `settings`, so that dialogs and copies of a list need no list of their own.
 */
import { Directive, Input } from '@angular/core';
import type { SubQuery, Where } from '@contract/wire';
import type { GetAllOptions, SortModel } from '@core/data/broker-options';
import type { DataLoaderOptions } from '@core/data/data-loader';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import type { HeaderFunction } from '@grid/state/grid-properties';
import type { GridFetchDataDetail, GridQueryValue, MapPosition } from '@grid/state/grid-types';
import type { ColumnMenuBuilder } from '@grid/table/column-head';
import type { GridState } from '@grid/table/zux-ag-grid';
import type { FilterField, Filters, FormField } from '@models';
import type { SortsAndFilters } from '@models/sorts-and-filters';

/** A record of the list: pages know its type, the list does not. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Row = any;

/** A page of rows that is asked of the page itself. */
export interface CustomPageRequest extends Pick<GridFetchDataDetail, 'currentPage' | 'search' | 'startDate' | 'endDate'> {
  pageSize: number;
  /** Spelled as pages read it. */
  sortAndFilters?: SortsAndFilters | null;
  filters: Filters;
}
export type CustomDataLoader = (request: CustomPageRequest) => Promise<{ data: Row[]; total: number }>;

export interface GridExtraOptions {
  /** The cards of a board on which others work. */
  lockedIds?: readonly string[];
  /** Choosing all of a list whose ids are known. */
  forceSelectAllOptions?: { selectAll?: boolean; allIds?: string[] };
  preventNoneSelection?: boolean;
  displaySubItemsAsSlides?: boolean;
  subItemSlideOptions?: object;
  /** Sections in panels that fold. */
  collapsible?: boolean;
  expandFirstItem?: boolean;
  searchBarCssClass?: string;
  /** Tells of several ticked rows, too. */
  forceSelectEvent?: boolean;
  liveUpdateOptions?: unknown;
  /** Makes the rows to show from all that are loaded. */
  afterLoadAllTransformAsync?: (rows: Row[]) => Promise<Row[]>;
  /** Rows that are put behind others, and go with them, belong to the total. */
  countsAnswers?: boolean;
  /** While a text is searched, what fits best stands first. */
  bestMatchFirst?: boolean;
  /** In place of `customFilter` while a text is searched. */
  gridSearchCustomFilter?: Where;
}

type Saved<Answer = Row> = Answer | null | undefined | Promise<Answer | null | undefined>;

@Directive()
export abstract class GridInputs {
  // Which records
  @Input() collectionName?: string | null;
  /** Read in place of `collectionName`. */
  /** The device has a part of the collection, but not what this list shows. */
  @Input() isOnlineOnly?: boolean;
  @Input() aggregateOptionsCollectionName?: string;
  /** The whole list where there is no collection, or with `forceLocal`. */
  @Input() items?: Row[] | null;
  @Input() forceLocal?: boolean;
  @Input() isLocal?: boolean;
  @Input() customDataLoader?: CustomDataLoader | null;
  @Input() aggregateOptions?: DataLoaderOptions['aggregateOptions'];
  @Input() aggregateOptionsOffline?: DataLoaderOptions['aggregateOptionsOffline'];
  @Input() filters?: Filters | null;
  /** Hold in every group of the filters. */
  @Input() hiddenFilter?: FilterField[] | null;
  @Input() sorts?: SortModel | null;
  @Input() sortsAndFilters?: SortsAndFilters | null;
  @Input() selectedTags?: string[] | null;
  @Input() search?: string | null;
  @Input() subQuery?: SubQuery | SubQuery[] | null;
  @Input() customFilter?: Where | null;
  @Input() fields?: string[] | null;
  @Input() modelInclude?: GetAllOptions['include'];
  @Input() hint?: unknown;
  @Input() advancedFindOptions?: object | null;
  @Input() searchExtraParams?: GetAllOptions['extraParams'];
  /** The answers of a campaign, and what stands behind their names. */
  @Input() campaignFields?: FormField[] | null;
  @Input() suffix?: string;
  @Input() advancedFiltersFields?: FormField[] | null;
  @Input() mapTransform?: DataLoaderOptions['mapTransform'];
  @Input() mapTransformAsync?: boolean;
  @Input() tag?: boolean;
  @Input() tagsSubQuery?: SubQuery | null;
  @Input() pageSize?: number;
  @Input() framedPageSize?: number;
  @Input() treeParentFieldName?: string;
  /** Adds the parent to the filters in place of asking for its children only. */
  @Input() treeAppendFilter?: boolean;
  @Input() treeGetSubFilters?: () => Filters;
  @Input() forceTagFetch?: boolean;

  // How they are shown
  @Input() displayType?: string;
  @Input() displayTypes?: string[];
  @Input() displaySize?: string;
  @Input() displayTypeInModal?: string;
  @Input() showSearchInModal?: boolean;
  @Input() entityType?: string;
  @Input() entityRendererDisplayType?: string;
  @Input() direction?: string;
  @Input() extraClass?: string;
  @Input() gridClass?: string;
  @Input() extraGridConfig?: object;
  @Input() gridExtraOptions?: GridExtraOptions | null;
  @Input() isFramed?: boolean;
  @Input() isDialog?: boolean;
  @Input() isCompact?: boolean;
  @Input() isCollapsible?: boolean;
  @Input() hideIfEmpty?: boolean;
  @Input() scrollable?: boolean;
  @Input() animated?: boolean;
  @Input() disableLoadingAnimation?: boolean;
  @Input() useCellOverlay?: boolean;
  @Input() hasVerticalLine?: boolean;
  @Input() relativeOpacity?: number;
  @Input() slidesOptions?: object;
  @Input() slidesFreeMode?: boolean;
  @Input() valuesColor?: unknown;
  @Input() useTranslate?: boolean;
  @Input() workflow?: unknown;

  // Above the rows
  @Input() heading?: string;
  @Input() subheading?: string;
  @Input() forceHeading?: boolean;
  @Input() hideHeadingIfEmpty?: boolean;
  @Input() preventHeadingClick?: boolean;
  @Input() headerClickFn?: (isInsideDevice: boolean) => unknown;
  @Input() headerFn?: HeaderFunction | null;
  @Input() hideHeader?: boolean;
  @Input() hideToolbar?: boolean;
  @Input() showToolbar?: boolean;
  @Input() showSeeAll?: boolean;
  @Input() hideTotal?: boolean;
  @Input() showTotalOnly?: boolean;
  @Input() showInnerTotal?: boolean;
  @Input() totalMax?: number;
  @Input() showSearch?: boolean;
  @Input() forceHideSearch?: boolean;
  @Input() searchBarPlaceholder?: string;
  @Input() showFilters?: boolean;
  @Input() hideFilters?: boolean;
  @Input() showAdvancedQueryBuilder?: boolean;
  @Input() hideAdvancedFilters?: boolean;
  @Input() hideTags?: boolean;
  @Input() clearTags?: boolean;
  @Input() hideRefreshButton?: boolean;
  @Input() customViewsId?: string;
  @Input() hideUIFields?: boolean;
  @Input() showProgress?: boolean;
  @Input() progress?: number;
  @Input() progressCss?: string;
  @Input() progressHandler?: (items: Row[]) => number;
  @Input() progressbarAlignMode?: string;

  // At the end of the rows, and without any
  @Input() loadMoreButton?: boolean;
  @Input() forceLocalInfiniteScroll?: boolean;
  @Input() emptyState?: string;
  @Input() emptyStateHeader?: string;
  @Input() emptyStateDescription?: string;
  @Input() emptyStateButtonText?: string;
  @Input() emptyStateHandler?: () => unknown;
  @Input() emptyStateAnimated?: boolean;
  @Input() emptyStateTextPosition?: 'top' | 'bottom';
  @Input() hideEmptyState?: boolean;
  @Input() forceEmptyState?: boolean;

  // Choosing
  @Input() multiple?: boolean;
  /** Ticked rows outlast searching, filtering and further pages. */
  @Input() keepSelection?: boolean;
  @Input() initialSelection?: unknown;
  /** What was chosen as a query, with what the list was narrowed by. */
  @Input() initialQuery?: GridQueryValue | null;
  @Input() maxSelectionNumber?: number;
  @Input() showSelectAll?: boolean;
  @Input() showSelectionOnlyToggle?: boolean;
  @Input() disableSingleDeselection?: boolean;
  @Input() blockSelectionMode?: boolean;
  @Input() dynamicOrdering?: boolean;
  @Input() idOnly?: boolean;
  @Input() idAttributeName?: string;
  /** A tap chooses, also where rows can be edited. */
  @Input() forceSelect?: boolean;
  /** Takes the place of choosing. */
  @Input() itemHandler?: (item: Row, data: Row[], grid: Row, isInsideDevice: boolean) => unknown;

  // What can be done with rows
  @Input() icons?: EntityAction<Row>[] | null;
  @Input() topActions?: EntityAction<Row>[] | null;
  @Input() bottomActions?: EntityAction<Row>[] | null;
  @Input() secondaryActions?: EntityAction<Row>[] | null;
  @Input() secondaryActionsDropdown?: boolean;
  @Input() showActionsAsMore?: boolean;
  @Input() displayActionsOnCard?: boolean;
  /** On all ticked rows. */
  @Input() globalActions?: EntityAction<Row>[] | null;
  @Input() showGlobalActions?: boolean;
  @Input() hideGlobalActions?: boolean;
  @Input() searchActions?: EntityAction<Row>[] | null;
  @Input() editable?: boolean;
  @Input() disableEdit?: boolean;
  @Input() taggable?: boolean;
  @Input() readonly?: boolean;
  @Input() sortable?: boolean;
  @Input() allowDragging?: boolean;
  @Input() showCreate?: boolean;
  @Input() showExport?: boolean;
  @Input() exportUrl?: string;
  @Input() exportFileName?: string;
  @Input() importUrl?: string;
  @Input() allowEditFn?: (item: Row) => boolean;
  @Input() allowDeleteFn?: (item: Row) => boolean;
  @Input() allowDelete?: boolean;
  @Input() deleteText?: string;

  // Before and after a record is written
  @Input() getCustomCollectionName?: (action: string, data: Row) => string;
  @Input() createFn?: (data: Row, event: Event | undefined, grid: Row) => unknown;
  @Input() overrideCreateFn?: boolean;
  @Input() beforeCreateFn?: (data: Row, fields: FormField[]) => Row;
  @Input() beforeUpsertFn?: (item: Row) => Saved;
  @Input() beforeSaveFn?: (data: Row, source: Row) => Saved;
  @Input() beforeInsertFn?: (saved: Row, data: Row) => Saved;
  @Input() afterCreateFn?: (saved: Row) => unknown;
  @Input() afterUpsertFn?: (saved: Row, isCreate: boolean) => unknown;
  @Input() beforeUpsertAllFn?: (changes: Row, query: unknown) => Saved;
  @Input() afterUpsertAllFn?: (updated: Row[]) => unknown;
  @Input() deleteFn?: (item: Row, grid: Row) => unknown;
  @Input() preventRemoveOnDelete?: boolean;
  @Input() beforeDeleteFn?: (item: Row) => unknown;
  @Input() afterDeleteFn?: (item: Row) => unknown;
  @Input() beforeDeleteAllFn?: (selection: Row) => unknown;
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
  @Input() quickViewTemplate?: unknown;
  @Input() quickViewClass?: string;
  @Input() refreshOnModalDismiss?: boolean;

  // Rows with columns, and the data grid
  @Input() columns?: Row[] | null;
  @Input() mainColumnHeader?: string;
  @Input() visibleColumns?: string[];
  /** Columns that are left out. */
  @Input() hiddenFields?: string[];
  @Input() gridStateId?: string;
  @Input() gridState?: GridState | null;
  @Input() gridRowHeight?: number;
  @Input() hideEntityColumn?: boolean;
  @Input() sizeColumnsToFit?: boolean;
  @Input() includeDistance?: boolean;
  @Input() campaignScorings?: unknown;
  @Input() customDataColumns?: unknown;
  @Input() gridDomLayout?: string;
  @Input() gridDetailCellRendererName?: string;
  /** Makes the menu in the heads of a table's columns. */
  @Input() getGridColumnCustomActions?: ColumnMenuBuilder;
  @Input() treeRowDragEnd?: (event: Row) => unknown;

  // Map, calendar, board
  @Input() mapGeolocField?: string;
  @Input() markersOnly?: boolean;
  @Input() currentPosition?: MapPosition | null;
  @Input() calendarDateField?: string;
  @Input() calendarDateEndField?: string;
  @Input() calendarDefaultView?: string;
  @Input() calendarDurationField?: string;
  @Input() calendarDurationFieldUnit?: string;
  @Input() calendarSlotDuration?: string;
  @Input() calendarTimezone?: string;
  @Input() calendarOpeningHours?: unknown;
  @Input() calendarExpandRows?: boolean;
  @Input() calendarPreventMove?: boolean;
  @Input() calendarShowResourcesView?: boolean;
  @Input() kanbanColumns?: Row[];
  @Input() kanbanColumnField?: string;
  @Input() boardReadonly?: boolean;
  @Input() draggingHitTestElementId?: string;

  // Chats and news
  @Input() watchOnlineState?: boolean;
  @Input() unreadCounts?: Record<string, number>;
  @Input() liveUpdateConfigs?: unknown[];
}

/** A list as a record of its settings. */
export type GridSettings = Partial<{ [Name in keyof GridInputs]: GridInputs[Name] }>;
