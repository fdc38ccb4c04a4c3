/** How the client and its pages in the augmented-reality view talk to each other. */
import type { EntityBase } from '@contract/wire';
import type { StoredFile } from '@models/shared/entity';

/** A kind of product whose part of a shelf is measured. */
export interface ShareOfShelfCategory {
  name: string;
  /** In plane units: a length, or an area in their squares. */
  size: number;
  /** It was chosen once. */
  done?: boolean;
}

/** What a page sends. */
export interface ArPageMessage {
  action: 'closeWikitudePlugin' | 'resetData' | 'showProductInfo' | 'sendCategoriesResult';
  name?: 'button';
  /** The record of the recognised product, as the client gave it. */
  model?: ArModelRecord | null;
  categories?: ShareOfShelfCategory[];
}

/** What pages read of a product that can be recognised; the rest is handed through. */
export interface ArModelRecord extends EntityBase {
  product?: { title?: string; price?: number } | null;
  /** A film. */
  document?: StoredFile | null;
}

/** Folders of the pages, below the address of the augmented-reality assets. */
export type ArPageFolder =
  'ar_stitching_camera' | 'experience_ar_shapes' | 'experience_image_reco' | 'experience_object_reco' | 'share_of_shelf';
