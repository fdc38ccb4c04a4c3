/** The options and results of a list in a dialog. */
import type { EntityQuery } from '@contract/wire';
import type { GridQueryValue } from '@grid/state/grid-types';
import type { Filters } from '@models';
import type { ModalOptions } from '@core/ui/dialog.service';
import type { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings, Row } from '../lists/grid-inputs';
import type { GridDialogPage } from './grid-dialog.page';

/** The choice as a query, so that the same records can be found again and the choice can be stored. */
export type GridDialogResult = GridQueryValue & { query?: Partial<EntityQuery> };

export interface GridDialogTab {
  title: string;
  value: string;
  notif?: number;
  /** Where the rows are given: decides which of them belong to this tab. */
  filterItemsFn?: (item: Row) => boolean;
  /** Settings that this tab changes. They also hold for later tabs that don't set them. */
  updateConfig?: Pick<EntityGridDialogOptions, 'filters' | 'subQuery' | 'extraCreate'>;
}

export interface ExtraCreateAction {
  text: string;
  cssClass?: string;
  color?: string;
  disabled?: boolean;
  isVisible?: () => boolean;
  handler: () => unknown;
}

export interface GridFooterAction {
  text(): string;
  color?(): string;
  isVisible?(): boolean;
  isDisabled?(_: unknown, list: { getSelection(): Row }): boolean;
  handler(_: unknown, page: GridDialogPage): unknown;
}

export interface EntityGridDialogOptions extends GridSettings {
  title?: string;
  titlePrefix?: string;
  subheadings?: string[];
  secondaryIcon?: string;
  /** The person whom the list is about. */
  secondaryAvatar?: object;
  closeIcon?: string;
  /** On the phone: opens as a sheet over half of the screen. */
  half?: boolean;
  /** The dialog can be saved only when something is chosen. */
  required?: boolean;
  hideSave?: boolean;
  saveText?: string;
  /** A tag that is shown beside the title. */
  customTag?: { innerHTML: string; color?: string; size?: string };
  returnQuery?: boolean;
  initialSelectionQuery?: GridDialogResult | null;
  tabs?: GridDialogTab[];
  selectedTabIndex?: number;
  extraCreate?: ExtraCreateAction[];
  showAdd?: boolean;
  addText?: string;
  addFilters?: Filters;
  /** Answers false when the records were not added. */
  addFn?: (query: Partial<EntityQuery>, grid: AppGridComponent) => unknown;
  closeOnSelection?: boolean;
  /** Whether stores can also be shown on a map. The default is true on the web and false on the phone. */
  showMapToggle?: boolean;
  /** Offers to import and export the list as a file. */
  showImportAndExport?: boolean;
  /** Called instead of closing the dialog. */
  closeHandler?: () => unknown;
  gridDialogBackground?: string;
  gridDialogExtraOptions?: {
    footerActions?: GridFooterAction[];
    extraTextAreaConfig?: { label: string; text?: string };
    disableScroll?: boolean;
  };
  watermarkLogo?: string;
}

/** Where and how the dialog opens. All other options are for the page and its list. */
export interface GridModalOptions extends Pick<ModalOptions, 'host' | 'cssClass' | 'enterAnimation' | 'leaveAnimation'> {
  modalContext?: ModalOptions['currentModalContext'];
}
