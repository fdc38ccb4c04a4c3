/** Everything that the owner of a list may set on it. */
import { property, state } from 'lit/decorators.js';
import type { CustomModel } from '@design-system/cards/entries/custom-model-entry';
import type { CardIconDefinition } from '@design-system/cards/card-actions';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import type { ValidatorDescriptor } from '@design-system/foundation/fields/field-validators';
import { cardTypeOf } from '@design-system/foundation/helpers/card-types';
import type { DateInput } from '@design-system/foundation/helpers/dates';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { OpeningHours } from '@forms/dates/opening-hours';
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

/** The heading above a row; a row with another one than the row before begins a section. */
export type HeaderFunction = (item: GridItem, index: number, items: GridItem[]) => unknown;

export interface GridExtraOptions {
  /** Choosing all of a list whose ids are known. */
  forceSelectAllOptions?: { selectAll?: boolean; allIds?: string[] };
  preventNoneSelection?: boolean;
  displaySubItemsAsSlides?: boolean;
  subItemSlideOptions?: object;
  /** Sections in panels that fold. */
  collapsible?: boolean;
  expandFirstItem?: boolean;
  searchBarCssClass?: string;
  /** The cards of a board on which others work. */
  lockedIds?: readonly string[];
  /** People add rows at the end, and want to see them. */
  growsAtEnd?: boolean;
  /** Stands out among the others, such as who is next. */
  isHighlighted?(item: GridItem): boolean;
  /** The day under whose name a row stands, which need not repeat it. */
  dayOf?(item: GridItem): DateInput | null | undefined;
  /** All rows are of the store on whose page they stand, which need not be named again. */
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
  /** All records are there: nothing more is asked for. */
  @property({ type: Boolean }) isLocal = false;
  /** As `isLocal`, although the records belong to a collection. */
  @property({ type: Boolean }) forceLocal = false;
  @property({ type: Boolean }) isLoading = false;
  /** Why rows are missing. */
  @property({ attribute: false }) failure?: GridFailure | null;
  @property({ attribute: false }) selectedTab?: { filterItemsFn?: (item: GridItem) => boolean } | null;
  @property({ attribute: false }) extraFetchParams?: Record<string, unknown>;

  // What the records were asked with, for queries that stand for the choice
  @property({ attribute: false }) fields?: string[] | null;
  @property({ attribute: false }) subQuery?: unknown;
  @property({ attribute: false }) customFilter?: unknown;
  @property({ attribute: false }) filters?: unknown;
  @property({ attribute: false }) sorts?: unknown;

  // Looks
  @property() displayType = 'card-list';
  @property({ attribute: false }) displayTypes?: string[] | null;
  /** "small" on the desktop, "medium" on the phone unless set. */
  @property() displaySize?: string;
  @property() direction?: string;
  @property() extraClass = '';
  @property({ type: Boolean }) isFramed = false;
  @property({ type: Boolean }) isHidden = false;
  @property({ type: Boolean }) isCollapsible = false;
  /** The rows scroll in the list itself, not with the page. */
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

  /** Beside the card of each row, on the desktop. */
  @property({ attribute: false }) columns?: GridColumn[] | null;
  @property() mainColumnHeader?: string;
  /** Titles of hidden columns that the user has chosen to see. */
  @property({ attribute: false }) visibleColumns?: string[] | null;

  // Above the rows
  @property() heading?: string;
  @property({ type: Boolean }) forceHeading = false;
  /** It leads nowhere. */
  @property({ type: Boolean }) preventHeadingClick = false;
  @property({ type: Boolean }) hideHeadingIfEmpty = false;
  @property({ type: Boolean }) showSeeAll = false;
  @property({ type: Boolean }) hideHeader = false;
  @property({ type: Boolean }) hideToolbar = false;
  @property({ type: Boolean }) hideTotal = false;
  @property({ type: Boolean }) showTotalOnly = false;
  /** Nobody has counted further. */
  @property({ type: Number }) totalMax?: number;
  @property({ type: Boolean }) showProgress = false;
  /** Of a list in a frame, from 0 to 100. */
  @property({ type: Number }) progress?: number;
  /** The colour of its bar. */
  @property() progressCss?: string;
  @property({ attribute: false }) progressHandler?: ((items: GridItem[]) => number) | null;
  @property() search?: string | null;
  @property({ attribute: false }) showSearch?: boolean;
  @property({ type: Boolean }) forceHideSearch = false;
  @property() searchBarPlaceholder?: string;
  @property({ type: Boolean }) showFilters = false;
  @property({ type: Boolean }) showAdvancedQueryBuilder = false;
  @property({ type: Boolean }) hideAdvancedFilters = false;
  /** Offers to show the chosen records only. */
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

  // After the rows, and in their place
  @property({ type: Boolean }) loadMoreButton = false;
  @property({ type: Boolean }) infiniteScrollDisabled = false;
  @property({ type: Boolean }) forceLocalInfiniteScroll = false;
  @property() emptyState?: string;
  @property() emptyStateHeader?: string;
  @property() emptyStateDescription?: string;
  @property() emptyStateButtonText?: string;
  @property({ attribute: false }) emptyStateHandler?: (() => unknown) | null;
  /** What fills the list, offered to whoever may do so; the last is the usual way. */
  @property({ attribute: false }) emptyStateActions?: readonly FirstStep[] | null;
  @property({ type: Boolean }) emptyStateAnimated = false;
  @property() emptyStateTextPosition?: 'top' | 'bottom';
  @property({ type: Boolean }) hideEmptyState = false;
  /** The empty state stands also while records are there. */
  @property({ type: Boolean }) forceEmptyState = false;

  @property({ type: Boolean }) editable = false;
  /** Whether cells of the table can be changed where they stand. */
  @property({ attribute: false }) mayEdit?: ((record: GridItem) => boolean) | null;
  /** Of a table whose list has no filters. */
  @property({ attribute: false }) tableFields?: FormField[] | null;
  @property({ attribute: false }) columnOptions?: ColumnOptions | null;
  /** Makes the menu in the heads of columns. */
  @property({ attribute: false }) getGridColumnCustomActions?: ColumnMenuBuilder | null;
  /** How somebody has set up the table: columns, groups, figures. */
  @property({ attribute: false }) gridState?: GridState | null;
  /** Of a tree: the children that have come, by the id of their parent. */
  @property({ attribute: false }) branches?: ReadonlyMap<string, readonly GridItem[]> | null;
  /** Its rows can be carried onto others. */
  @property({ attribute: false }) treeRowDragEnd?: unknown;

  // As a board
  @property({ attribute: false }) kanbanColumns?: StoredColumn[] | null;
  /** The field whose answers are the columns. */
  @property() kanbanColumnField?: string | null;
  @property({ type: Boolean }) boardReadonly = false;
  @property({ attribute: false }) workflow?: Workflow | null;
  /** Of the form behind the records. */
  @property({ attribute: false }) campaignFields?: FormField[] | null;
  @property() suffix?: string;

  // As a map
  /** Without the strip of cards: a marker chooses its record. */
  @property({ type: Boolean }) markersOnly = false;
  @property({ attribute: false }) currentPosition?: MapPosition | null;
  /** The answer that says where a record lies. */
  @property() mapGeolocField?: string;

  // As a calendar
  @property() calendarDateField?: string;
  @property() calendarDateEndField?: string;
  /** "day", "week" or "month" */
  @property() calendarDefaultView?: string;
  @property() calendarDurationField?: string;
  @property() calendarDurationFieldUnit?: string;
  @property() calendarSlotDuration?: string;
  @property() calendarTimezone?: string;
  @property({ attribute: false }) calendarOpeningHours?: OpeningHours | null;
  @property({ type: Boolean }) calendarExpandRows = false;
  @property({ type: Boolean }) calendarPreventMove = false;
  /** A week can have a column for each person. */
  @property({ type: Boolean }) calendarShowResourcesView = false;

  // What is offered on records
  @property({ attribute: false }) icons?: CardIconDefinition[] | null;
  @property({ attribute: false }) topActions?: CardIconDefinition[] | null;
  @property({ attribute: false }) bottomActions?: CardIconDefinition[] | null;
  @property({ attribute: false }) secondaryActions?: EntityAction[] | null;
  @property({ type: Boolean }) secondaryActionsDropdown = false;
  @property({ type: Boolean }) showActionsAsMore = false;
  @property({ type: Boolean }) displayActionsOnCard = false;
  /** On everything that is chosen. */
  @property({ attribute: false }) globalActions?: EntityAction<GridItem>[] | null;
  /** Makes what they are given in place of the ticked rows, by an owner who knows what "all" means. */
  @property({ attribute: false }) chosenRecords?: (() => unknown) | null;
  @property({ type: Boolean }) showGlobalActions = false;
  @property({ type: Boolean }) sortable = false;
  /** Rows can be carried to the element with the id below. */
  @property({ type: Boolean }) allowDragging = false;
  @property() draggingHitTestElementId?: string;
  @property({ type: Boolean }) isReadonly = false;
  @property({ type: Boolean }) isUploading = false;

  // Choosing
  @property({ type: Boolean }) multiple = false;
  /** What is chosen outlasts searches and filters, and is marked. */
  @property({ type: Boolean }) keepSelection = false;
  @property({ attribute: false }) initialSelection?: unknown;
  @property({ attribute: false }) initialQuery?: GridQueryValue | null;
  @property({ type: Number }) maxSelectionNumber?: number;
  @property({ type: Boolean }) disableSingleDeselection = false;
  @property({ type: Boolean }) blockSelectionMode = false;
  @property({ type: Boolean }) showSelectAll = false;
  /** Ids are chosen, not records. */
  @property({ type: Boolean }) idOnly = false;
  @property({ attribute: false }) idOnlyInitialSelection?: GridItem[] | null;
  /** Chosen records come first. */
  @property({ type: Boolean }) dynamicOrdering = false;

  // As a field of a form, and in the dialog of a picker
  @property({ type: Boolean }) isFormField = false;
  @property({ type: Boolean }) isAutoComplete = false;
  @property({ type: Boolean }) gridIsExpanded = false;
  /** Offers to show the list over the whole page. */
  @property({ type: Boolean }) canExpand = false;
  @property({ type: Boolean }) returnQuery = false;
  @property({ type: Boolean }) allowCustomTag = false;
  @property({ type: Boolean }) forceAddNewTag = false;
  @property() addNewTagText?: string;
  @property({ attribute: false }) value?: unknown;
  @property() name?: string;
  @property({ type: Boolean }) required = false;
  @property({ attribute: false }) validators?: ValidatorDescriptor[];

  /** The chosen records, while only they are shown. */
  @state() chosenOnly?: GridItem[] | null;

  /** As which card each record is drawn. */
  get cardType(): string {
    return cardTypeOf(this.displayType);
  }
}
