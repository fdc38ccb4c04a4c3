import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService, type RawModalOptions } from '@core/ui/dialog.service';
import { modalAnimationName } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { GridSettings, Row } from '../lists/grid-inputs';
import type { EntityGridDialogOptions, GridModalOptions } from './grid-dialog.options';
import { GridDialogPage } from './grid-dialog.page';

/** A short list in a frame that is to be opened in full. */
export interface FramedGridRequest
  extends
    Pick<RawModalOptions, 'host' | 'cssClass' | 'enterAnimation' | 'leaveAnimation' | 'isDevice'>,
    Pick<EntityGridDialogOptions, 'closeIcon' | 'secondaryIcon' | 'subheading'> {
  grid: GridSettings;
  itemHandler?: (item: Row, data: Row[]) => unknown;
}

/** The settings that the full list takes over from the one in the frame. */
// prettier-ignore
const COPIED = [
  'formReadonlyTitle', 'collectionName', 'displaySize', 'displayTypes', 'entityType', 'sorts', 'filters', 'sortsAndFilters',
  'fields', 'hiddenFields', 'emptyState', 'items', 'isCollapsible', 'multiple', 'pageSize', 'secondaryActions', 'globalActions',
  'searchActions', 'mapTransform', 'mapTransformAsync', 'aggregateOptions', 'aggregateOptionsOffline', 'progress', 'progressCss',
  'editable', 'taggable', 'forceSelect', 'subQuery', 'modelInclude', 'customFilter', 'beforeCreateFn', 'createFn', 'deleteFn',
  'overrideCreateFn', 'afterCreateFn', 'beforeInsertFn', 'beforeUpsertFn', 'beforeSaveFn', 'afterUpsertFn', 'afterDeleteFn',
  'afterDeleteAllFn', 'allowEditFn', 'allowDeleteFn', 'headerFn', 'headerClickFn', 'showCreate', 'showFilters', 'hideEmptyState',
  'advancedFiltersFields', 'totalMax', 'hideTags', 'forceLocal', 'hideTotal', 'showInnerTotal', 'treeParentFieldName',
  'treeAppendFilter', 'treeGetSubFilters', 'hideAdvancedFilters', 'calendarShowResourcesView', 'calendarDateField',
  'calendarDateEndField', 'allowDragging', 'customDataLoader', 'calendarDefaultView', 'mainColumnHeader', 'deleteText',
  'showProgress', 'progressHandler', 'hint', 'gridExtraOptions',
] satisfies (keyof GridSettings)[];

/** Lists in dialogs. */
@Injectable({ providedIn: 'root' })
export class GridDialogFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  /**
   * Shows a list in a dialog. `data` of the answer is the chosen record, a list where several can be chosen, or with
   * `returnQuery` a query that finds them. There is none when the user closed the dialog, or an action below the list did.
   */
  showEntityGrid(options: EntityGridDialogOptions & GridModalOptions): Promise<DismissDetail<Row> | null> {
    const { host, cssClass, enterAnimation, leaveAnimation, modalContext, ...given } = options;
    const isWeb = this.coreConfig.isWeb();
    const closeIcon = given.closeIcon ?? (isWeb || given.half ? 'close' : 'left');
    const isQuickview = !!cssClass?.includes('quickview');
    const animation = (phase: 'Enter' | 'Leave'): string =>
      modalAnimationName(
        phase,
        closeIcon === 'close' && !isQuickview ? 'Y' : 'X',
        closeIcon === 'left' || isQuickview,
        isQuickview,
      );
    return this.dialog.modal<Row>({
      component: GridDialogPage,
      data: { options: { ...given, closeIcon }, half: given.half },
      enterAnimation: enterAnimation ?? animation('Enter'),
      leaveAnimation: leaveAnimation ?? animation('Leave'),
      host,
      cssClass,
      currentModalContext: modalContext,
      watermarkLogo: given.watermarkLogo,
    });
  }

  /**
   * Opens the full list. Resolves with the open modal, through which the frame follows that list; null while another modal
   * is being opened.
   */
  showGridModalFromFrame(request: FramedGridRequest): Promise<ZuxIonModal | null> {
    const { grid, itemHandler, cssClass, host, isDevice, closeIcon = 'close', secondaryIcon, subheading } = request;
    const copied = Object.fromEntries(COPIED.map((name) => [name, grid[name]])) as EntityGridDialogOptions;
    const options: EntityGridDialogOptions = {
      ...copied,
      itemHandler,
      closeIcon,
      secondaryIcon,
      subheading,
      extraClass: cssClass ?? '',
      title: grid.heading,
      displayType: grid.displayTypeInModal ?? grid.displayType,
      showSearch: grid.showSearchInModal ?? grid.showSearch,
      keepSelection: false,
      hideSave: true,
    };
    return this.dialog.modalRaw({
      component: GridDialogPage,
      data: { options },
      enterAnimation: request.enterAnimation ?? modalAnimationName('Enter', 'X', true),
      leaveAnimation: request.leaveAnimation ?? modalAnimationName('Leave', 'X', true),
      cssClass,
      host,
      isDevice,
    });
  }
}
