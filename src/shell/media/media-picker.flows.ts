/*
 * Opens the dialogs in which people choose media and brings their outcomes into one answer: a list
 * of picked media under `data`, or null when there is none. The dialog with all sources hands over
 * media that are already in that form, while the grids for a single source go through `answer`,
 * which converts their rows. `onShowGifGrid` is the exception and gives its caller the raw outcome
 * of the grid. Tag suggestions ask the broker directly and open no dialog.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { DialogService } from '@core/ui/dialog.service';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { plainText } from '@helpers/plain-text';
import { firstValueFrom } from 'rxjs';
import type { Row } from '../lists/grid-inputs';
import { UtilsService } from '../utils/utils.service';
import { MediaPickerPage } from './media-picker.page';
import { type PickedMedia, asPicked, filesFilter } from './picked-media';

export type MediaMode = 'image' | 'video' | 'audio' | 'gif' | 'unsplash';

/** The options with which elements ask for media. */
export interface PickRequest {
  acceptMode?: MediaMode[];
  multiple?: boolean;
  /** The number of media that can be chosen; 0 and undefined mean any number. */
  initialMaxSelectionNumber?: number;
  /** New files are uploaded, but get no record in "files". */
  preventUpload?: boolean;
  /** Where the request comes from, such as "chat". */
  origin?: string;
  withDimension?: boolean;
}

type Picked = { data: PickedMedia[] } | null;

/** Lets people choose pictures, videos, sounds, GIFs and stock photos. */
@Injectable({ providedIn: 'root' })
export class MediaPickerFlows {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);

  /** Shows all sources in one dialog. */
  async showMediaPicker(request: PickRequest = {}): Promise<Picked> {
    const outcome = await this.dialog.modal<PickedMedia[]>({ component: MediaPickerPage, data: { request } });
    return outcome?.data ? { data: outcome.data } : null;
  }

  onShowGifGrid({
    multiple = true,
    maxSelectionNumber,
  }: { multiple?: boolean; maxSelectionNumber?: number } = {}): Promise<DismissDetail<Row> | null> {
    // Until the first switch the grid has no `giphyType`, so GIFs are the default. Colour and
    // switch both read the kind from the grid, and no second copy of it has to be kept in step.
    const kindOf = (grid: ZuxGridComponent): unknown => grid.extraFetchParams?.['giphyType'] ?? 'gifs';
    return this.utils.showEntityGrid({
      collectionName: 'giphy',
      title: multiple ? 'SELECTGIFS' : 'SELECTGIF',
      displayType: 'card-cell',
      multiple,
      maxSelectionNumber,
      hideTotal: true,
      keepSelection: true,
      half: true,
      showSearch: true,
      saveText: 'ZUVEXADONE',
      required: true,
      searchActions: [
        {
          text: 'STICKERS',
          color: (grid: ZuxGridComponent) => (kindOf(grid) === 'stickers' ? 'app-color' : 'light'),
          handler: (grid: ZuxGridComponent) => {
            // Has to be set before the refresh, so that the new kind is in place when the rows are
            // loaded again. The whole object is replaced, so other entries of `extraFetchParams`
            // would be lost here.
            grid.extraFetchParams = { giphyType: kindOf(grid) === 'stickers' ? 'gifs' : 'stickers' };
            return grid.pullToRefresh();
          },
        },
      ],
    });
  }

  async pickGifs(request: PickRequest = {}): Promise<Picked> {
    const { multiple = false, initialMaxSelectionNumber: most } = request;
    // A maximum of 0 becomes undefined, because 0 stands for any number in a request.
    return this.answer(await this.onShowGifGrid({ multiple, maxSelectionNumber: most || undefined }));
  }

  pickStockPhotos(request: PickRequest = {}): Promise<Picked> {
    return this.pickFrom('unsplash', request);
  }

  /** Shows the pictures that the user has uploaded before. */
  pickOwnPictures(request: PickRequest = {}): Promise<Picked> {
    return this.pickFrom('files', request);
  }

  /** Tags of other photos that fit the text. */
  async suggestTags({ text, lastUpdated }: { text?: string; lastUpdated?: boolean }): Promise<{ data: string[] }> {
    // Without `lastUpdated` the broker does the search. With it, the tags of up to 100 photos are
    // gathered and compared with the text here.
    if (!lastUpdated) {
      const tags = await firstValueFrom(this.broker.getAllTags({ collectionName: 'photos', search: text }));
      return { data: tags.data.map(({ tag }) => tag) };
    }
    const photos = this.broker.getAll<{ tags?: string[] }>({
      collectionName: 'photos',
      fields: ['tags'],
      sorts: this.utils.getDefaultSorts(),
      limit: 100,
      noCount: true,
    });
    const wanted = plainText(text ?? '');
    const tags = (await firstValueFrom(photos)).flatMap((photo) => photo.tags ?? []);
    // The set removes tags that several photos share and keeps the order of first appearance: [a,
    // b] and [b, c] give a, b, c. An empty `wanted` is part of every text, so then all of them
    // stay.
    return { data: [...new Set(tags)].filter((tag) => plainText(tag).includes(wanted)) };
  }

  private async pickFrom(collectionName: string, { multiple = false, initialMaxSelectionNumber }: PickRequest): Promise<Picked> {
    return this.answer(
      await this.utils.showEntityGrid({
        collectionName,
        displayType: 'card-cell',
        title: multiple ? 'SELECTPICTURES' : 'SELECTPICTURE',
        multiple,
        maxSelectionNumber: initialMaxSelectionNumber || undefined,
        keepSelection: true,
        required: true,
        showSearch: true,
        hideTotal: true,
        half: true,
        saveText: 'ZUVEXADONE',
        ...(collectionName === 'files' && { filters: filesFilter(['image']) }),
      }),
    );
  }

  private answer(outcome: DismissDetail<Row> | null): Picked {
    // `data` can be one row, a list or missing. Wrapping and flattening covers all three: r gives
    // [r], [r, s] stays [r, s], and nothing gives [], which is answered with null.
    const chosen = [outcome?.data ?? []].flat();
    return chosen.length ? { data: chosen.map(asPicked) } : null;
  }
}
