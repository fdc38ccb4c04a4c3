/*
 * Shows photos in two tabs, all and flagged, on top of the shared tabbed list page. Choosing a
 * photo opens a viewer on copies of the loaded rows, and copies that differ afterwards are written
 * back to the grid. Whether duplicates are shown has no field of its own: it is read from and
 * written to the settings of the current tab. A download first asks for options, then follows
 * progress messages on its own channel until one brings the address of the archive.
 */
import { Component, inject } from '@angular/core';
import type { PhotosZipProgress } from '@contract/photos';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { ProgressToast } from '@core/ui/progress-toast';
import type { ButtonConfig, EntityAction } from '@helpers/actions';
import { generateUniqueId } from '@helpers/ids';
import { compactList, isDeepEqual } from '@helpers/objects';
import { latestPhotos } from '@helpers/photo-order';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { Photo } from '@models/photo.model';
import { PhotoExport } from '@models/photo-export.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { PhotoActions } from './photo-actions';
import type { SlidesRecord } from '@shell/media/slides.flows';

/**
 * Sent as the limit of each download together with skip 0, so both replace the paging of the
 * chosen query.
 */
const MAX_PHOTO_DOWNLOAD = 10_000;
/** Comparing more photos with each other would take too long. */
const MOST_COMPARED = 5000;
/** The fields that name the folders in a downloaded archive. */
const STORE = [['location.title', 'address']];

/** All photos of missions: users look through them, mark them, look for duplicates, and download them. */
@Component({
  selector: 'photos-page',
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class PhotosPageComponent extends TabbedListPage {
  protected readonly title = 'PHOTOS';
  /**
   * A function, so that each call builds the buttons from the grid and tab of that moment.
   */
  protected override readonly getMore = (): ButtonConfig[] => this.moreActions();
  private readonly missiondatas = inject(MissiondatasService);
  private readonly progressToast = inject(ProgressToast);
  private readonly actions = inject(PhotoActions);
  /**
   * Read once when the page is created. It governs annotating and deleting in the viewer as well
   * as the row actions that change a photo.
   */
  private readonly canAnnotate = Boolean(this.permissions.canValidate);

  protected getLists(): ListTab[] {
    // The settings of a tab are spread last and so win over the shared ones. `value` comes from
    // the title, 'FLAGGED' giving 'flagged', and onToggleShowDuplicates finds the tab by it.
    const tab = (title: string, settings: GridSettings = {}): ListTab => ({
      title,
      value: title.toLowerCase(),
      list: {
        settings: {
          collectionName: 'photos',
          displayType: 'card-media',
          displaySize: 'large',
          customViewsId: 'photos-grid',
          mainColumnHeader: 'ITEMS',
          sorts: latestPhotos(),
          emptyState: 'photo',
          showSearch: true,
          showFilters: true,
          showAdvancedQueryBuilder: true,
          editable: false,
          multiple: true,
          keepSelection: true,
          showGlobalActions: true,
          useCellOverlay: false,
          ...settings,
        },
        bulkActions: [{ text: 'DOWNLOADZIP', icon: 'download', work: (chosen) => this.onDownloadAll(chosen) }],
        rowActions: (grid) => this.actions.get(grid, () => this.menuPageEl, this.canAnnotate) as GridSettings['secondaryActions'],
        // An array is a choice of several photos, for which no viewer opens.
        onSelected: (photo: Photo | Photo[], grid) => !Array.isArray(photo) && this.open(photo, grid),
      },
    });
    return [tab('ALL'), tab('FLAGGED', { filters: [[{ field: 'flagged', operator: { _id: 'eq' }, value: true }]] })];
  }

  /** Changes that the user makes in the viewer are stored there. Afterwards the rows show them. */
  private async open(photo: Photo, grid: AppGridComponent): Promise<void> {
    const rows = grid.getData() as Photo[];
    // The viewer works on these copies, so the rows keep their former values for the comparison at
    // the end.
    const items = rows.map((row) => ({ ...row }));
    // findIndex gives -1 for a photo that is not among the loaded rows. The viewer then starts at
    // the first one.
    const index = Math.max(
      0,
      rows.findIndex(({ _id }) => _id === photo._id),
    );
    const { canAnnotate, isWeb } = this;
    // Starts empty because the delete action is built before the viewer exists. Both must get this
    // same object, as the action looks up `modal` in it only when it runs.
    const viewer: { modal?: ZuxIonModal } = {};
    const extraActions = canAnnotate ? [this.deleteAction(grid, viewer)] : [];
    await this.utils.showSlidesMedia({
      index,
      items: items as SlidesRecord[],
      extraActions,
      canAnnotate,
      isReadonly: !canAnnotate,
      cssClass: isWeb ? 'large' : '',
      currentModalContext: viewer,
    });
    // Rows and copies are compared by position, so `items` has to keep the order of `rows`. Photos
    // without a change cause no update.
    for (const [at, item] of items.entries()) if (!isDeepEqual(item, rows[at])) grid.update(item);
  }

  /** Asks as the menu of a row does. The viewer closes when the photo is deleted. */
  private deleteAction(grid: AppGridComponent, viewer: { modal?: ZuxIonModal }): EntityAction<SlidesRecord> {
    return {
      icon: 'delete',
      text: () => this.translate.get('DELETE'),
      forceInMoreMenu: () => true,
      handler: async (photo) => {
        await grid.records.onDelete(photo);
        // The grid shows whether the deletion took place: as long as it still has the photo, the
        // viewer stays open.
        if (photo._id && !grid.getById(photo._id)) await viewer.modal?.dismiss();
      },
    };
  }

  private moreActions(): ButtonConfig[] {
    // Undefined while there is no list, and the export buttons are left out then.
    const grid = this.list()?.grid();
    const button = (text: string, icon: string, handler: () => unknown): ButtonConfig => ({
      text: this.translate.get(text),
      icon,
      handler,
    });
    const isOn = this.isComparing;
    return [
      ...(this.authentication.hasRoles(['manager', 'clientadmin']) || this.isAdmin
        ? [
            {
              ...button('SHOWDUPLICATES', 'multiple-photos', () => this.onToggleShowDuplicates()),
              ...(isOn && { color: 'app-color', iconColor: 'app-color' }),
            },
          ]
        : []),
      ...(this.isWeb && grid
        ? [
            button('EXPORTEXCEL', 'file-excel', () => grid.doExportOrPrint('print', 'xlsx')),
            button('EXPORTCSV', 'file-csv', () => grid.doExportOrPrint('print', 'csv')),
          ]
        : []),
    ];
  }

  /** Whether the current tab shows duplicates. Each tab has its own choice. */
  private get isComparing(): boolean {
    // onToggleShowDuplicates sets and clears this option, so the state cannot differ from what the
    // grid was told.
    return Boolean(this.shown()[0]?.list.settings.aggregateOptions);
  }

  private async onToggleShowDuplicates(): Promise<void> {
    const total = this.list()?.grid().total ?? 0;
    // Only switching on is limited; switching off works with any total. 5000 photos are still
    // compared, 5001 are not, and an unknown total counts as 0.
    if (!this.isComparing && total > MOST_COMPARED)
      return void (await this.dialog.alert('SHOWDUPLICATES', 'SHOWDUPLICATESTOOMANY', 'cross', 'danger'));
    const { options, transform } = this.missiondatas.getPhotoDuplicateOptions();
    // The keys must be there even when undefined: spread over the old settings they clear them,
    // while an empty object would leave the comparison on.
    const added = this.isComparing
      ? { aggregateOptions: undefined, mapTransform: undefined }
      : { aggregateOptions: options, mapTransform: transform };
    const current = this.selectedTab()?.value;
    // Builds new objects down to the settings of the current tab. The other tabs are passed on as
    // they are and keep their own choice.
    this.lists.update((lists) =>
      lists.map((tab) =>
        tab.value === current ? { ...tab, list: { ...tab.list, settings: { ...tab.list.settings, ...added } } } : tab,
      ),
    );
  }

  private async onDownloadAll(chosen: ChosenRecords): Promise<[] | null> {
    // The username stands in only when the email is null or undefined.
    const emails = compactList([this.session.user?.['email'] ?? this.session.user?.['username']]);
    const asked = { collectionName: PhotoExport, title: 'EXPORT', noTenant: true };
    const answer = await this.utils.showFormDynamic({ data: { oneFolderPerStore: true, mode: 'email', emails }, options: asked });
    // Without answers nothing is requested. The null differs from the empty list that is returned
    // after a download.
    if (!answer?.data) return null;
    const query = await chosen.query();
    // A new name for each download keeps the progress of two downloads apart. The toast and the
    // request must use the same one.
    const channel = `photozip_${generateUniqueId()}`;
    const {
      url,
      count = 0,
      left,
    } = await this.progressToast.follow<PhotosZipProgress>(
      { message: 'GENERATINGZIP', channel, isLast: (news) => Boolean(news.url) },
      () =>
        this.missiondatas.downloadPhotosZip(
          { ...query, skip: 0, limit: MAX_PHOTO_DOWNLOAD },
          STORE,
          answer.data as object,
          channel,
        ),
    );
    // `left` counts the photos that are not in the archive: a count of 10000 with 2500 left gives
    // a total of 12500. If it is zero or absent, the plain title is used.
    const title = left ? this.translate.get('ZIPINPART', { count, total: count + left }) : 'ZIP';
    await this.actions.showLinks(title, [url], 'DOWNLOAD');
    return [];
  }
}
