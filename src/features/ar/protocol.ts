/** The messages between the client and its pages in the augmented-reality view. */
import type { EntityBase } from '@contract/wire';
import type { StoredFile } from '@models/shared/entity';

/** A category of products whose share of a shelf is measured. */
export interface ShareOfShelfCategory {
  name: string;
  /** In plane units: a length, or an area in square units. */
  size: number;
  /** True when it was measured. */
  done?: boolean;
}

/** A message from a page. */
export interface ArPageMessage {
  action: 'closeWikitudePlugin' | 'resetData' | 'showProductInfo' | 'sendCategoriesResult';
  name?: 'button';
  /** The record of the recognised product, as the client gave it to the page. */
  model?: ArModelRecord | null;
  categories?: ShareOfShelfCategory[];
}

/** The fields of a recognisable product that pages read; they pass the others on unchanged. */
export interface ArModelRecord extends EntityBase {
  product?: { title?: string; price?: number } | null;
  /** The price of the product with the sign of its currency, which only the client knows. */
  shownPrice?: string;
  /** A film about the product. */
  document?: StoredFile | null;
}

/** The folders of the pages, within the assets for augmented reality. */
export type ArPageFolder =
  'ar_stitching_camera' | 'experience_ar_shapes' | 'experience_image_reco' | 'experience_object_reco' | 'share_of_shelf';
