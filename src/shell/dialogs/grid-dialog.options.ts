/** What a list in a dialog can be told, and what comes of it. */
import type { EntityQuery } from '@contract/wire';
import type { GridQueryValue } from '@grid/state/grid-types';
import type { Filters } from '@models';
import type { ModalOptions } from '@core/ui/dialog.service';
import type { AppGridComponent } from '../grid/app-grid.component';
import type { GridSettings, Row } from '../grid/grid-inputs';
import type { GridDialogPage } from './grid-dialog.page';

/** What was chosen as a query, so that it can be found, stored and opened again. */
export type GridDialogResult = GridQueryValue & { query?: Partial<EntityQuery> };

export interface GridDialogTab {
  title: string;
  value: string;
  notif?: number;
  /** Keeps a given row in this tab. */
  filterItemsFn?: (item: Row) => boolean;
  /** Stays in force when a tab without settings follows. */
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
  /** Whom the list is about. */
  secondaryAvatar?: object;
  closeIcon?: string;
  /** On the phone a sheet over half of the screen. */
  half?: boolean;
  /** Nothing can be saved while nothing is chosen. */
  required?: boolean;
  hideSave?: boolean;
  saveText?: string;
  /** A tag beside the title. */
  customTag?: { innerHTML: string; color?: string; size?: string };
  returnQuery?: boolean;
  initialSelectionQuery?: GridDialogResult | null;
  tabs?: GridDialogTab[];
  selectedTabIndex?: number;
  extraCreate?: ExtraCreateAction[];
  showAdd?: boolean;
  addText?: string;
  addFilters?: Filters;
  addFn?: (query: Partial<EntityQuery>, grid: AppGridComponent) => unknown;
  closeOnSelection?: boolean;
  /** Stores can be seen on a map: on the web unless false, on the phone when true. */
  showMapToggle?: boolean;
  /** Gives the list out as a file. */
  showImportAndExport?: boolean;
  /** In place of closing. */
  closeHandler?: () => unknown;
  gridDialogBackground?: string;
  gridDialogExtraOptions?: {
    footerActions?: GridFooterAction[];
    extraTextAreaConfig?: { label: string; text?: string };
    disableScroll?: boolean;
  };
  watermarkLogo?: string;
}

/** Where and how the dialog opens; all else is for the page and its list. */
export interface GridModalOptions extends Pick<ModalOptions, 'host' | 'cssClass' | 'enterAnimation' | 'leaveAnimation'> {
  modalContext?: ModalOptions['currentModalContext'];
}
