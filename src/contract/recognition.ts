/** How the photos of a question are recognised, as it stands in the form. */

/** Comes with the client, for forms without a model of their own. */
export const STOCK_DETECTOR = 'assets/vision/stock.json';

/** Which models see what is on a photo. */
export interface RecognitionModels {
  model_json?: string;
  model_type?: string;
  shelf_detector_url?: string;
}

export interface ImageRecognitionAlgorithm extends RecognitionModels {
  _id: string;
  /** Makes one picture of several. */
  stitch?: boolean;
  /** On the device, at the backend, or as the user likes. */
  offline?: boolean;
  server?: boolean;
  /** Name the files that tell what its boxes mean. */
  model_name?: string;
  model_version?: string;
  /** The backend's answer holds the boxes. */
  return_bbox?: boolean;
  /** False: the figures are made here, of these boxes. */
  return_kpis?: boolean;
}

/** What authors of forms can have recognised, and the figures that come of it. */
export interface RecognitionOffer {
  algorithm: ImageRecognitionAlgorithm & { title: string };
  figures: string[];
}
