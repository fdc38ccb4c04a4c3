/*
 * Shows the latest photos as a widget and opens the viewer for the one that is selected. `init`
 * describes the list for the grid; on a selection, `photosAround` reads the photos from that grid,
 * so the viewer gets the neighbours and the position of the chosen one.
 */
import { photosAround } from './photos-around';
import { Component, inject } from '@angular/core';
import { latestPhotos } from '@helpers/photo-order';
import type { Photo } from '@models/photo.model';
import { AppGridComponent } from '../lists/app-grid.component';
import { FeatureDirectory } from '../menus/feature-directory';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '../pages/home-grid-widget';

/** The latest photos. */
@Component({ selector: 'app-photos-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class PhotosGridComponent extends HomeGridWidgetBase {
  protected override readonly defaultDisplayType = 'card-cell';

  private readonly directory = inject(FeatureDirectory);

  /**
   * The header can be clicked only if the 'activity' page exists and both `isWeb` and `isDevice`
   * are false. Otherwise `false` is spread, which adds no property.
   */
  override async init(): Promise<void> {
    this.list.set({
      heading: 'PHOTOS',
      collectionName: 'photos',
      sorts: latestPhotos(),
      emptyState: 'photo',
      // The notifications of the desktop have no photos.
      ...(this.directory.hasPage('activity') &&
        !this.isWeb &&
        !this.isDevice && { headerClickFn: () => this.goTo('activity', { activeTab: 'photo' }) }),
    });
  }

  protected override onSelected(photo: Photo): unknown {
    const place = { host: this.modalHost(), isDevice: this.isDevice };
    return this.utils.showSlidesMedia({ ...photosAround(photo, this.grid()), isReadonly: true, canAnnotate: false, ...place });
  }
}
