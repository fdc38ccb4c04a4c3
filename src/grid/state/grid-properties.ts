/** All properties that a page can set on a list. */
import { property, state } from 'lit/decorators.js';
import type { CustomModel } from '@design-system/cards/entries/custom-model-entry';
import type { CardIconDefinition } from '@design-system/cards/card-actions';
import type { EntityAction } from '@helpers/actions';
import type { ValidatorDescriptor } from '@design-system/foundation/fields/field-validators';
import { cardTypeOf } from '@helpers/card-types';
import type { DateInput } from '@helpers/dates';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { HoursElsewhere } from '@forms/dates/opening-hours';
import type { Workflow } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { StoredColumn } from '../modes/board-columns';
import type { GridColumn } from '../rows/columns';
import type { FirstStep } from '../rows/empty-state';
import type { ColumnMenuBuilder } from '../table/column-head';
import type { ColumnOptions } from '../table/columns';
import type { GridState } from '../table/zux-ag-grid';
import type { CustomView, GridFailure, GridItem, GridQueryValue, MapPosition } from './grid-types';

/** Gives the heading for a row. A row with another heading than the one before begins a section. */
export type HeaderFunction = (item: GridItem, index: number, items: GridItem[]) => unknown;

export interface GridExtraOptions {
  /** For selecting all records of a list whose ids are known. */
  forceSelectAllOptions?: { selectAll?: boolean; allIds?: string[] };
  preventNoneSelection?: boolean;
  displaySubItemsAsSlides?: boolean;
  subItemSlideOptions?: object;
  /** The sections of the list can be folded. */
  collapsible?: boolean;
  expandFirstItem?: boolean;
  searchBarCssClass?: string;
  /** People are already typing what they look for. On a phone, the keyboard would cover the list. */
  focusesSearch?: boolean;
  /** For a board: the ids of cards on which other people are working. */
  lockedIds?: readonly string[];
  /** People add rows at the end of the list, and want to see them at once. */
  growsAtEnd?: boolean;
  /** Whether a row stands out among the others, such as the next customer. */
  isHighlighted?(item: GridItem): boolean;
  /** The day in the heading above a row, which the card need not repeat. */
  dayOf?(item: GridItem): DateInput | null | undefined;
  /** All records belong to the store on whose page the list stands, so cards don't name it. */
  isOfOneStore?: boolean;
}

export abstract class GridProperties extends ZuxElement {
  // Records
  @property({ attribute: false }) items?: GridItem[] | null;
  @property({ type: Number }) total?: number;
  @property({ type: Number }) pageSize?: number;
  @property() collectionName?: string | null;
  @property() entityType?: string;
  @property({ attribute: false }) model?: { id?: string; fields?: unknown[] } | null;
  @property({ attribute: false }) customModel?: CustomModel | null;
  @property() idAttributeName?: string;
  /** All records are in `items`, and nothing else is loaded. */
  @property({ type: Boolean }) isLocal = false;
  /** The same as `isLocal`, also for records of a collection. */
  @property({ type: Boolean }) forceLocal = false;
  @property({ type: Boolean }) isLoading = false;
  /** The reason why rows are missing. */
  @property({ attribute: false }) failure?: GridFailure | null;
  @property({ attribute: false }) selectedTab?: { filterItemsFn?: (item: GridItem) => boolean } | null;
  @property({ attribute: false }) extraFetchParams?: Record<string, unknown>;

  // The query by which the page has loaded the records, for selections that are stored as a query
  @property({ attribute: false }) fields?: string[] | null;
  @property({ attribute: false }) subQuery?: unknown;
  @property({ attribute: false }) customFilter?: unknown;
  @property({ attribute: false }) filters?: unknown;
  @property({ attribute: false }) sorts?: unknown;

  // How the list looks
  @property() displayType = 'card-list';
  @property({ attribute: false }) displayTypes?: string[] | null;
  /** By default "small" on the desktop and "medium" on the phone. */
  @property() displaySize?: string;
  @property() direction?: string;
  @property() extraClass = '';
  @property({ type: Boolean }) isFramed = false;
  @property({ type: Boolean }) isHidden = false;
  @property({ type: Boolean }) isCollapsible = false;
  /** The rows scroll within the list, and not together with the page. */
  @property({ type: Boolean }) scrollable = false;
  @property({ attribute: false }) animated?: boolean;
  @property({ type: Boolean }) useCellOverlay = false;
  @property({ type: Boolean }) hasVerticalLine = false;
  @property({ type: Number }) relativeOpacity?: number;
  @property({ type: Boolean }) profileSummary = false;
  @property({ type: Boolean }) useTranslate = false;
  @property({ attribute: false }) valuesColor?: { key?: unknown; value?: string } | null;
  @property({ attribute: false }) gridExtraOptions?: GridExtraOptions | null;
  @property({ attribute: false }) headerFn?: HeaderFunction | null;

  /** The columns beside the card of each row, on the desktop. */
  @property({ attribute: false }) columns?: GridColumn[] | null;
  @property() mainColumnHeader?: string;
  /** The titles of hidden columns that the user has added. */
  @property({ attribute: false }) visibleColumns?: string[] | null;

  // Above the rows
  @property() heading?: string;
  @property({ type: Boolean }) forceHeading = false;
  /** The heading does not open anything. */
  @property({ type: Boolean }) preventHeadingClick = false;
  @property({ type: Boolean }) hideHeadingIfEmpty = false;
  @property({ type: Boolean }) showSeeAll = false;
  @property({ type: Boolean }) hideHeader = false;
  @property({ type: Boolean }) hideToolbar = false;
  @property({ type: Boolean }) hideTotal = false;
  @property({ type: Boolean }) showTotalOnly = false;
  /** The number up to which the backend has counted. */
  @property({ type: Number }) totalMax?: number;
  @property({ type: Boolean }) showProgress = false;
  /** For a list in a frame: the progress of all records together, from 0 to 100. */
  @property({ type: Number }) progress?: number;
  /** The colour of the progress bar. */
  @property() progressCss?: string;
  @property({ attribute: false }) progressHandler?: ((items: GridItem[]) => number) | null;
  @property() search?: string | null;
  @property({ attribute: false }) showSearch?: boolean;
  @property({ type: Boolean }) forceHideSearch = false;
  @property() searchBarPlaceholder?: string;
  @property({ type: Boolean }) showFilters = false;
  @property({ type: Boolean }) showAdvancedQueryBuilder = false;
  @property({ type: Boolean }) hideAdvancedFilters = false;
  /** Shows a switch for the selected records only. */
  @property({ type: Boolean }) showSelectionOnlyToggle = false;
  @property({ type: Boolean }) hideRefreshButton = false;
  @property({ attribute: false }) sortsAndFilters?: SortsAndFilters | null;
  @property({ attribute: false }) tags?: GridItem[] | null;
  @property({ attribute: false }) selectedTags?: string[] | null;
  @property({ type: Boolean }) hideTags = false;
  @property({ type: Boolean }) clearTags = false;
  @property({ attribute: false }) searchActions?: EntityAction[] | null;
  @property({ attribute: false }) filterOptions?: { type: string }[] | null;
  @property() selectedFilterOperator?: string;
  @property({ type: Boolean }) showFormRadio = false;
  @property({ type: Boolean }) showExport = false;
  @property() customViewsId?: string;
  @property({ attribute: false }) customViews?: CustomView[] | null;
  @property({ attribute: false }) customView?: CustomView | null;
  @property({ type: Boolean }) forceCustomViewIcon = false;
  @property({ type: Boolean }) hideUIFields = false;

  // Below the rows, and instead of them
  @property({ type: Boolean }) loadMoreButton = false;
  @property({ type: Boolean }) infiniteScrollDisabled = false;
  @property({ type: Boolean }) forceLocalInfiniteScroll = false;
  @property() emptyState?: string;
  @property() emptyStateHeader?: string;
  @property() emptyStateDescription?: string;
  @property() emptyStateButtonText?: string;
  @property({ attribute: false }) emptyStateHandler?: (() => unknown) | null;
  /** Buttons that create the first records, for people who may do so. The last one is the usual way. */
  @property({ attribute: false }) emptyStateActions?: readonly FirstStep[] | null;
  @property({ type: Boolean }) emptyStateAnimated = false;
  @property() emptyStateTextPosition?: 'top' | 'bottom';
  @property({ type: Boolean }) hideEmptyState = false;
  /** Shows the empty state even if there are records. */
  @property({ type: Boolean }) forceEmptyState = false;

  @property({ type: Boolean }) editable = false;
  /** Whether the user can edit the cells of a record in the table. */
  @property({ attribute: false }) mayEdit?: ((record: GridItem) => boolean) | null;
  /** The columns of a table whose list has no filters. */
  @property({ attribute: false }) tableFields?: FormField[] | null;
  @property({ attribute: false }) columnOptions?: ColumnOptions | null;
  /** Creates the menu in the header of a column. */
  @property({ attribute: false }) getGridColumnCustomActions?: ColumnMenuBuilder | null;
  /** The user's settings for the table: columns, groups and figures. */
  @property({ attribute: false }) gridState?: GridState | null;
  /** For a tree: the loaded children, by the id of their parent. */
  @property({ attribute: false }) branches?: ReadonlyMap<string, readonly GridItem[]> | null;
  /** Rows of the tree can be dragged onto others. */
  @property({ attribute: false }) treeRowDragEnd?: unknown;

  // As a board
  @property({ attribute: false }) kanbanColumns?: StoredColumn[] | null;
  /** The field whose answers are the columns. */
  @property() kanbanColumnField?: string | null;
  @property({ type: Boolean }) boardReadonly = false;
  @property({ attribute: false }) workflow?: Workflow | null;
  /** The fields of the form that the records answer. */
  @property({ attribute: false }) campaignFields?: FormField[] | null;
  @property() suffix?: string;

  // As a map
  /** Shows no cards: records are chosen by their markers. */
  @property({ type: Boolean }) markersOnly = false;
  @property({ attribute: false }) currentPosition?: MapPosition | null;
  /** The field whose answer contains the place of a record. */
  @property() mapGeolocField?: string;

  // As a calendar
  @property() calendarDateField?: string;
  @property() calendarDateEndField?: string;
  /** "day", "week" or "month". */
  @property() calendarDefaultView?: string;
  @property() calendarDurationField?: string;
  @property() calendarDurationFieldUnit?: string;
  @property() calendarSlotDuration?: string;
  @property() calendarTimezone?: string;
  @property({ attribute: false }) calendarOpeningHours?: HoursElsewhere | null;
  @property({ type: Boolean }) calendarExpandRows = false;
  @property({ type: Boolean }) calendarPreventMove = false;
  /** Offers a week with a column for each person. */
  @property({ type: Boolean }) calendarShowResourcesView = false;

  // Actions for records
  @property({ attribute: false }) icons?: CardIconDefinition[] | null;
  @property({ attribute: false }) topActions?: CardIconDefinition[] | null;
  @property({ attribute: false }) bottomActions?: CardIconDefinition[] | null;
  @property({ attribute: false }) secondaryActions?: EntityAction[] | null;
  @property({ type: Boolean }) secondaryActionsDropdown = false;
  @property({ type: Boolean }) showActionsAsMore = false;
  @property({ type: Boolean }) displayActionsOnCard = false;
  /** Actions for all selected records. */
  @property({ attribute: false }) globalActions?: EntityAction<GridItem>[] | null;
  /** Gives these actions their records, instead of the selected rows. For pages that know what "all" stands for. */
  @property({ attribute: false }) chosenRecords?: (() => unknown) | null;
  @property({ type: Boolean }) showGlobalActions = false;
  @property({ type: Boolean }) sortable = false;
  /** Rows can be dragged to the element with the id below. */
  @property({ type: Boolean }) allowDragging = false;
  @property() draggingHitTestElementId?: string;
  @property({ type: Boolean }) isReadonly = false;
  @property({ type: Boolean }) isUploading = false;

  // Selecting
  @property({ type: Boolean }) multiple = false;
  /** The selection stays when the user searches or filters, and selected records are marked. */
  @property({ type: Boolean }) keepSelection = false;
  @property({ attribute: false }) initialSelection?: unknown;
  @property({ attribute: false }) initialQuery?: GridQueryValue | null;
  @property({ type: Number }) maxSelectionNumber?: number;
  @property({ type: Boolean }) disableSingleDeselection = false;
  @property({ type: Boolean }) blockSelectionMode = false;
  @property({ type: Boolean }) showSelectAll = false;
  /** Ids are selected instead of records. */
  @property({ type: Boolean }) idOnly = false;
  @property({ attribute: false }) idOnlyInitialSelection?: GridItem[] | null;
  /** Selected records stand first. */
  @property({ type: Boolean }) dynamicOrdering = false;

  // For a list that is a field of a form, or stands in the dialog of a picker
  @property({ type: Boolean }) isFormField = false;
  @property({ type: Boolean }) isAutoComplete = false;
  @property({ type: Boolean }) gridIsExpanded = false;
  /** Shows a button that opens the list over the whole page. */
  @property({ type: Boolean }) canExpand = false;
  @property({ type: Boolean }) returnQuery = false;
  @property({ type: Boolean }) allowCustomTag = false;
  @property({ type: Boolean }) forceAddNewTag = false;
  @property() addNewTagText?: string;
  @property({ attribute: false }) value?: unknown;
  @property() name?: string;
  @property({ type: Boolean }) required = false;
  @property({ attribute: false }) validators?: ValidatorDescriptor[];

  /** The selected records, while only these are shown. */
  @state() chosenOnly?: GridItem[] | null;

  /** The type of card for each record. */
  get cardType(): string {
    return cardTypeOf(this.displayType);
  }
}
