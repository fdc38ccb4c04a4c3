/** Photos and videos in full size, and the choice of pictures, GIFs and files for fields, comments and chats. */
import { useModelCache } from '@core/data/offline/offline-algorithms';
import { type Feature, type RecordOpener, isOnline } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';
import type { PickRequest } from './media-picker.flows';
import type { SlidesRecord } from './slides.flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./slides.flows').then((m) => m.SlidesFlows),
    'showSlidesMedia', 'flagPhoto', 'tagPhoto', 'annotatePhoto',
  ),
  ...flowsOf(() => import('./media-upload.flows').then((m) => m.MediaUploadFlows), 'onProcessMediaData'),
  ...flowsOf(
    () => import('./media-picker.flows').then((m) => m.MediaPickerFlows),
    'showMediaPicker', 'onShowGifGrid', 'pickGifs', 'pickStockPhotos', 'pickOwnPictures', 'suggestTags',
  ),
};

// The import stands inside the callback, so the service is loaded when the callback runs and not
// together with this module.
useModelCache(async (injector) => injector.get((await import('@media/vision/tensorflow-cache.service')).TensorflowCacheService));

/**
 * Serves both names, 'photo' and 'photos'. With the record at hand, the viewer gets a list of one;
 * with only an id, finding the record is left to `showRecordById`.
 */
const photoOpener: RecordOpener = {
  open: (utils, photo: SlidesRecord, host) => utils.showSlidesMedia({ items: [photo], host }),
  openById: (utils, id, _, host) => utils.showRecordById('photos', id, host),
};

/**
 * Connects the names of requests with the flows above, which the handlers call on `utils`. A
 * missing request is passed on as undefined, so that the default `{}` of the picker methods
 * applies.
 */
export const mediaFeature: Feature = {
  flows,
  hostRequests: {
    upload: (utils, file: File) => utils.onProcessMediaData(file),
    'file-uploader': (utils, request?: PickRequest) => utils.showMediaPicker(request),
    gif: (utils, request?: PickRequest) => utils.pickGifs(request),
    unsplash: (utils, request?: PickRequest) => utils.pickStockPhotos(request),
    'user-images': (utils, request?: PickRequest) => utils.pickOwnPictures(request),
    tags: (utils, request: { text?: string; lastUpdated?: boolean }) => utils.suggestTags(request),
  },
  homeWidgets: [
    {
      name: 'PHOTOS',
      icon: 'photo',
      position: 90,
      web: true,
      mobile: true,
      isActive: false,
      isPossible: isOnline,
      load: () => import('./photos-grid.component').then((m) => m.PhotosGridComponent),
    },
  ],
  recordOpeners: {
    photo: photoOpener,
    photos: photoOpener,
  },
};

/**
 * Derived from `typeof flows`, so the shared interface follows the list above and needs no second
 * list of signatures. A flow that is missing there is missing in the type, too.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
