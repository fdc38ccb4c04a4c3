/** The models that find products and boards on a photo. They run on any backend that the library for machine learning offers. */
import type { GraphModel } from '@tensorflow/tfjs-converter';
import { loadGraphModel } from '@tensorflow/tfjs-converter';
import * as tf from '@tensorflow/tfjs-core';
import type { LayersModel } from '@tensorflow/tfjs-layers';
import { type DetectionBox, type Timings, convertFCOStoBoxes, getLabelmapFromClasses, timed } from './boxes';

/**
 * The greatest overlap, as intersection over union, that two kept boxes may have; of a closer pair
 * the one with the lower score goes.
 */
export const DEFAULT_NMS_THRESHOLD = 0.3;
export const DEFAULT_TOP_K = 200;
/** The width and height of the photo for the model that finds boards. */
const MASK_SIZE = 512;
/**
 * Serves twice in predictAutoml: as the greatest overlap between kept boxes and as the least
 * score.
 */
const AUTOML_THRESHOLD = 0.5;

/** The pixels of a photo, each as red, green, blue and opacity. */
export interface Photo {
  data: Uint8Array;
  width: number;
  height: number;
}

/** The files of a stored model. */
export interface ModelFiles {
  format?: string;
  modelTopology: object;
  weightSpecs: tf.io.WeightsManifestEntry[];
  weightData: ArrayBuffer;
  /** The names of the model's classes, if there is a file with them. */
  classes?: string[];
}

/** For each pixel, how likely it shows a board. */
export type ShelfMap = Float32Array;

type Model = GraphModel | LayersModel;

export class Detectors {
  /**
   * The loaded models by location. This class owns them: their weights stay in memory until
   * keepOnly disposes of them.
   */
  private readonly models = new Map<string, Model>();

  constructor(private readonly filesOf: (location: string) => ModelFiles | Promise<ModelFiles>) {}

  /** Removes the models of other algorithms from the memory. */
  keepOnly(locations: readonly string[]): void {
    for (const [location, model] of this.models) {
      if (locations.includes(location)) continue;
      // The entry must go together with the weights, or load would hand out a disposed model.
      model.dispose();
      this.models.delete(location);
    }
  }

  async predictStockDetector(photo: Photo, location: string, timings: Timings): Promise<DetectionBox[]> {
    const model = await this.graph(location, timings, 'delay_loading_model_offline_ir');
    // convertTensorsToBoxes takes the values apart by position, so this order must match its
    // parameters.
    const outputs = ['detection_boxes', 'detection_scores', 'detection_classes', 'num_detections'];
    const values = await timed(timings, 'delay_inference_offline_ir', async () => {
      const input = tf.tidy(() => tf.expandDims<tf.Tensor4D>(tf.browser.fromPixels(photo as tf.PixelData)));
      const found = model.execute({ image_tensor: input }, outputs) as tf.Tensor[];
      // tidy accepts no asynchronous work, so the values are read outside it and the tensors are
      // disposed of by hand.
      const data = await Promise.all(found.map((tensor) => tensor.data()));
      tf.dispose([input, ...found]);
      return data;
    });
    return convertTensorsToBoxes(values as Float32Array[], photo);
  }

  async predictFCOS(
    photo: Photo,
    location: string,
    classes: readonly string[] | undefined,
    timings: Timings,
    options: { nmsThreshold?: number; isShelfDetector?: boolean } = {},
  ): Promise<[DetectionBox[], ShelfMap | undefined]> {
    const model = await this.graph(location, timings, 'delay_loading_model_offline_ir');
    const [rows, shelves] = await timed(timings, 'delay_inference_offline_ir', () =>
      tf.tidy(() => {
        const found = [model.predict(toInput(photo)) as tf.Tensor | tf.Tensor[]].flat();
        // A model that also finds boards puts their map first; once it is shifted off, found[0]
        // holds the products in both cases.
        const map = options.isShelfDetector ? found.shift() : undefined;
        // Tensors returned from tidy survive it. readRows later disposes of the rows, and taken of
        // the map.
        return [tf.squeeze<tf.Tensor2D>(found[0] as tf.Tensor, [0]), map] as [tf.Tensor2D, tf.Tensor?];
      }),
    );
    return timed(timings, 'delay_fcos_postprocessing_offline_ir', async () => {
      const boxes = await readRows(rows, classes, photo, options.nmsThreshold);
      if (!shelves) return [boxes, undefined];
      // The model gives the likelihood that there is no board.
      const map = tf.tidy(() => tf.sub(1, resizedTo(photo, shelves)));
      return [boxes, await taken(map, shelves)];
    });
  }

  async predictAutoml(photo: Photo, location: string, timings: Timings): Promise<DetectionBox[]> {
    const model = await this.graph(location, timings, 'delay_loading_model_offline_ir');
    const { classes = [] } = await this.filesOf(location);
    return timed(timings, 'delay_inference_offline_ir', async () => {
      const input = tf.tidy(() => tf.cast(tf.expandDims(tf.browser.fromPixels(photo as tf.PixelData)), 'float32'));
      const outputs = ['Postprocessor/convert_scores', 'Postprocessor/Decode/transpose_1'];
      const [scores, places] = (await model.executeAsync({ ToFloat: input }, outputs)) as [tf.Tensor3D, tf.Tensor];
      // The first class is the background.
      const [best, which, flat] = tf.tidy(() => {
        // Dropping column 0 shifts the classes by one, hence the + 1 for the names below: an
        // argMax of 2 means classes[3], or '3' if there is no such name.
        const products = tf.slice(tf.squeeze<tf.Tensor2D>(scores, [0]), [0, 1]);
        return [
          tf.max<tf.Tensor1D>(products, 1),
          tf.argMax<tf.Tensor1D>(products, 1),
          tf.reshape(places, [-1, 4]) as tf.Tensor2D,
        ];
      });
      // Boxes are compared regardless of class. The result holds row numbers, best score first,
      // with which the scores, names and corners are then looked up.
      const kept = await tf.image.nonMaxSuppressionAsync(flat, best, DEFAULT_TOP_K, AUTOML_THRESHOLD, AUTOML_THRESHOLD);
      const [order, scored, named, boxes] = await Promise.all([kept.data(), best.data(), which.data(), flat.array()]);
      tf.dispose([input, scores, places, best, which, flat, kept]);
      const at = [...order];
      const names = at.map((place) => classes[(named[place] ?? 0) + 1] ?? String((named[place] ?? 0) + 1));
      return convertFCOStoBoxes(
        at.map((place) => boxes[place] ?? []),
        names,
        at.map((place) => scored[place] ?? 0),
        photo.height,
        photo.width,
      );
    });
  }

  /** Finds the boards with a separate model. */
  async detectShelves(photo: Photo, location: string, timings: Timings): Promise<ShelfMap> {
    const { format } = await this.filesOf(location);
    return format === 'layers-model'
      ? this.detectShelfMask(photo, timings, location)
      : this.detectShelfFCOS(photo, timings, location);
  }

  async detectShelfMask(photo: Photo, timings: Timings, location: string): Promise<ShelfMap> {
    const model = (await this.load(location)) as LayersModel;
    return timed(timings, 'delay_mask_inference_offline_ir', async () => {
      const map = tf.tidy(() => {
        const input = tf.expandDims<tf.Tensor4D>(tf.browser.fromPixels(photo as tf.PixelData));
        // The photo is squeezed into a square whatever its proportions; resizedTo stretches the
        // map back, so that its values match the photo's pixels again.
        return resizedTo(photo, model.predict(tf.image.resizeBilinear(input, [MASK_SIZE, MASK_SIZE])) as tf.Tensor);
      });
      return taken(map);
    });
  }

  /**
   * Unlike in predictFCOS, the output is taken as the likelihood of a board, without subtracting
   * it from 1.
   */
  async detectShelfFCOS(photo: Photo, timings: Timings, location: string): Promise<ShelfMap> {
    const model = await this.graph(location, timings, 'delay_loading_model_fcos_shelf');
    const output = await timed(timings, 'delay_fcos_shelf_inference', async () => {
      const input = toInput(photo);
      const found = model.predict(input) as tf.Tensor;
      input.dispose();
      return found;
    });
    return timed(timings, 'delay_fcos_shelf_postprocessing', () =>
      taken(
        tf.tidy(() => resizedTo(photo, output)),
        output,
      ),
    );
  }

  /**
   * The time includes reading the files and falls to about 0 for a model that is already loaded.
   */
  private graph(location: string, timings: Timings, key: string): Promise<GraphModel> {
    return timed(timings, key, () => this.load(location)) as Promise<GraphModel>;
  }

  private async load(location: string): Promise<Model> {
    const known = this.models.get(location);
    if (known) return known;
    // The class names are no part of the model, so only the remaining files go to the library.
    const { classes: _, ...files } = await this.filesOf(location);
    const source = tf.io.fromMemory(files);
    const isLayers = files.format === 'layers-model';
    // The layers library is imported only when a model needs it.
    const model = isLayers
      ? await (await import('@tensorflow/tfjs-layers')).loadLayersModel(source)
      : await loadGraphModel(source);
    // Stored only after loading has succeeded, so a failed attempt is repeated on the next call.
    this.models.set(location, model);
    return model;
  }
}

/**
 * Converts the output of the stock detector: corners as fractions of the photo's size, scores, classes, and the number of
 * valid results.
 */
export function convertTensorsToBoxes(
  [places = [], scores = [], classes = [], [most = 0] = []]: readonly (Float32Array | number[])[],
  { height, width }: Pick<Photo, 'height' | 'width'>,
): DetectionBox[] {
  // Only the first rows are valid, as many as the last output says. Each takes four numbers: row 1
  // is places 4 to 7.
  const rows = Array.from({ length: most }, (_, row) => [...places.slice(4 * row, 4 * row + 4)]);
  return convertFCOStoBoxes(rows, [...classes].map(String), [...scores], height, width);
}

/** The models expect the colours in the order blue, green, red. */
function toInput(photo: Photo): tf.Tensor4D {
  return tf.tidy(() =>
    tf.cast(tf.expandDims<tf.Tensor4D>(tf.reverse(tf.browser.fromPixels(photo as tf.PixelData), -1)), 'float32'),
  );
}

/**
 * Turns rows of ymin, xmin, ymax, xmax, class number and score into boxes without near duplicates.
 * It disposes of the rows, so the caller must not use them afterwards.
 */
async function readRows(
  rows: tf.Tensor2D,
  classes: readonly string[] | undefined,
  { height, width }: Photo,
  threshold = DEFAULT_NMS_THRESHOLD,
): Promise<DetectionBox[]> {
  const [places, scores] = tf.tidy(() => [
    tf.slice(rows, [0, 0], [-1, 4]),
    tf.squeeze<tf.Tensor1D>(tf.slice(rows, [0, 5], [-1, 1]), [1]),
  ]) as [tf.Tensor2D, tf.Tensor1D];
  // Rows with a score of 0 are empty.
  const order = await tf.image.nonMaxSuppressionAsync(places, scores, DEFAULT_TOP_K, threshold, Number.MIN_VALUE);
  // gather puts the rows in the order of falling score, so corners, names and scores below come
  // from the same row without further lookup.
  const kept = tf.gather(rows, order);
  const found = await kept.array();
  tf.dispose([rows, places, scores, order, kept]);
  // A class number of 2 becomes classes[2], or '2' if that name is missing or empty.
  const names = getLabelmapFromClasses(classes);
  const nameOf = ([, , , , number = 0]: number[]): string =>
    names.find(({ classNumber }) => classNumber === Math.round(number))?.class || String(Math.round(number));
  return convertFCOStoBoxes(
    found,
    found.map(nameOf),
    found.map((row) => row[5] ?? 0),
    height,
    width,
  );
}

function resizedTo({ height, width }: Photo, map: tf.Tensor): tf.Tensor {
  // Drops the dimensions of size 1, wherever they are: [1, 64, 48, 1] leaves 64 rows and 48
  // columns. Both sides of the map must therefore be greater than 1.
  const [rows = 1, columns = 1] = map.shape.filter((size) => size !== 1);
  return tf.image.resizeBilinear(tf.reshape(map, [1, rows, columns, 1]) as tf.Tensor4D, [height, width]);
}

/**
 * The tensors are freed only after the values have arrived, and must not be used after this call.
 */
async function taken(map: tf.Tensor, ...used: tf.Tensor[]): Promise<ShelfMap> {
  const values = (await map.data()) as Float32Array;
  tf.dispose([map, ...used]);
  return values;
}
