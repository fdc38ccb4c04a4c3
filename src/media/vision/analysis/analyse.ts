/** Analyses one photo, from its pixels to the products on their boards. */
import { type RecognitionModels, STOCK_DETECTOR } from '@contract/recognition';
import { type DetectionBox, type Timings, buildResultBoxes } from './boxes';
import { getContours } from './contours';
import type { Detectors, Photo, ShelfMap } from './detectors';
import { type AlgorithmKpiFiles, type AnalysisImage, preprocessBoxes, shelvesOf } from './front-line';
import type { ShelfPolygon } from './shelf-boards';

/** Boards narrower than this fraction of the photo are ignored. */
export const MASK_FILTER_THRESH = 0.15;

export interface AnalysedPhoto {
  boxes: DetectionBox[];
  shelves: ShelfPolygon[];
  height: number;
  width: number;
  delays: Timings;
}

/**
 * The locations here must equal those that detect passes on, since keepOnly compares them with the
 * keys of the loaded models. An empty model_json selects the stock detector.
 */
export const modelsOf = ({ model_json, shelf_detector_url }: RecognitionModels): string[] => [
  model_json || STOCK_DETECTOR,
  ...(shelf_detector_url ? [shelf_detector_url] : []),
];

export async function analysePhoto(
  detectors: Detectors,
  photo: Photo,
  algorithm: RecognitionModels,
  files: AlgorithmKpiFiles,
  position: number,
): Promise<AnalysedPhoto> {
  // Without one of these files, the results would be wrong without an error.
  for (const file of ['relations', 'groups', 'postprocessing'] as const)
    if (!files[file]) throw new Error(`The algorithm lacks its file of ${file}`);
  const { height, width } = photo;
  const delays: Timings = {};
  // Comes before detect, so that unused models leave the memory before new ones load.
  detectors.keepOnly(modelsOf(algorithm));
  const [found, map] = await detect(detectors, photo, algorithm, files, delays);
  const isNamed = ({ class: name }: DetectionBox): boolean => Boolean(files.relations?.some(({ source }) => source === name));
  // Without classes, FCOS boxes bear numbers such as '0'. If no relation names any of them,
  // buildResultBoxes would drop them all, which looks like an empty shelf. A photo on which
  // nothing was found still passes.
  if (!files.classes && found.length && !found.some(isNamed)) throw new Error('The algorithm does not name its products');
  const outlines =
    map &&
    getContours(map, width, height).filter((outline) => {
      // Only the horizontal extent counts: on a photo 1000 pixels wide, an outline from x = 100 to
      // 260 stays and one from 100 to 240 goes.
      const xs = outline.map(([x]) => x);
      return Math.max(...xs) - Math.min(...xs) >= MASK_FILTER_THRESH * width;
    });
  const image: AnalysisImage = {
    boxes: buildResultBoxes(found, files),
    shelf_polygons_array: outlines,
    height,
    width,
    shape: [width, height],
  };
  // Without visible boards, a product stands in front if there is only ground below it.
  const boxes = await preprocessBoxes(image, files, Boolean(outlines?.length), delays, position);
  // shelvesOf must run after preprocessBoxes, which stores the merged boards in the image; without
  // boards the list is empty.
  return { boxes, shelves: shelvesOf(image), height, width, delays };
}

async function detect(
  detectors: Detectors,
  photo: Photo,
  { model_json, model_type, shelf_detector_url }: RecognitionModels,
  { classes }: AlgorithmKpiFiles,
  delays: Timings,
): Promise<[DetectionBox[], ShelfMap | undefined]> {
  const isShelfDetector = model_type === 'fcos_shelf';
  const [boxes, shelves] = !model_json
    ? [await detectors.predictStockDetector(photo, STOCK_DETECTOR, delays)]
    : model_type === 'automl'
      ? [await detectors.predictAutoml(photo, model_json, delays)]
      : await detectors.predictFCOS(photo, model_json, classes, delays, { isShelfDetector });
  // A map from the main model takes precedence; the separate model for boards runs only if there
  // is none and its location is given.
  return [boxes, shelves ?? (shelf_detector_url ? await detectors.detectShelves(photo, shelf_detector_url, delays) : undefined)];
}
