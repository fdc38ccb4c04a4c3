/** How the photos of a question are recognised, as the form defines it. */

/** The recognition model that the client ships, for forms that have none of their own. */
export const STOCK_DETECTOR = 'assets/vision/stock.json';

/** The models that recognise what a photo shows. */
export interface RecognitionModels {
  model_json?: string;
  model_type?: string;
  shelf_detector_url?: string;
}

export interface ImageRecognitionAlgorithm extends RecognitionModels {
  _id: string;
  /** Joins several photos into one picture. */
  stitch?: boolean;
  /** Whether photos are recognised on the device (`offline`), by the backend (`server`), or, with both, where the user chooses. */
  offline?: boolean;
  server?: boolean;
  /** `model_name` and `model_version` name the files that say what the recognised boxes mean. */
  model_name?: string;
  model_version?: string;
  /** The backend's answer contains the boxes around what it recognised. */
  return_bbox?: boolean;
  /** False when the client computes the figures from the boxes. */
  return_kpis?: boolean;
}

/** A kind of recognition that authors of forms can choose, and the figures that it brings. */
export interface RecognitionOffer {
  algorithm: ImageRecognitionAlgorithm & { title: string };
  figures: string[];
}
