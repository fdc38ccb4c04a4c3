/**
 * Writes the model with which forms recognise the goods on the demo's shelves. The model compares each place of a photo with
 * the drawings of the goods. So it needs no training, and recognises nothing else.
 */
import { mkdirSync, renameSync, statSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { type Good, KINDS, onShelf } from '../backend/seed/drawings/scenes';
import { thing } from '../backend/seed/drawings/product';
import { drawing } from '../backend/seed/drawings/svg';

const FOLDER = 'src/assets/vision';
const SOURCES = ['tools/shelf-model.ts', 'backend/seed/drawings/scenes.ts', 'backend/seed/drawings/product.ts'];

/** A photo of a shelf has 800 by 560 pixels. The model only sees the mean colours of cells of 8 by 8 pixels. */
const [WIDTH, HEIGHT, CELL] = [800, 560, 8];
const [COLUMNS, ROWS] = [WIDTH / CELL, HEIGHT / CELL];
/** How many cells of a good are compared; `LEFT` and `TOP` say where they begin within the good's place. */
const [TILE_COLUMNS, TILE_ROWS] = [10, 15];
const [LEFT, TOP] = [48, 24];
const VALUES = TILE_ROWS * TILE_COLUMNS * 3;
/**
 * Photos are never quite straight, so each good is drawn several times, shifted by these pixels, and the mean of the
 * drawings is compared.
 */
const SHIFTS = [-3, 0, 3];
/** `DIFFERENCE` is how much brightness counts compared with shape; `LOWEST` is the likeness from which on a good counts as found. */
const [DIFFERENCE, LOWEST] = [8, 0.6];

const isFresh = (): boolean => {
  try {
    const made = statSync(`${FOLDER}/model.json`).mtimeMs;
    return SOURCES.every((source) => statSync(source).mtimeMs < made);
  } catch {
    return false;
  }
};

async function cellsOf(svg: string): Promise<Float32Array> {
  const [width, height] = [TILE_COLUMNS * CELL, TILE_ROWS * CELL];
  const data = await sharp(Buffer.from(svg)).removeAlpha().raw().toBuffer();
  const cells = new Float32Array(VALUES);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      for (let channel = 0; channel < 3; channel++) {
        const cell = (Math.floor(y / CELL) * TILE_COLUMNS + Math.floor(x / CELL)) * 3 + channel;
        cells[cell]! += data[(y * width + x) * 3 + channel]! / CELL ** 2;
      }
    }
  }
  return cells;
}

/** The mean of drawings that show a good at slightly different places. */
async function kernelOf(good: Omit<Good, 'x' | 'y'>): Promise<Float32Array> {
  const kernel = new Float32Array(VALUES);
  for (const x of SHIFTS) {
    for (const y of SHIFTS) {
      const picture = onShelf({ ...good, x: 4 - LEFT + x, y: 18 - TOP + y });
      const ground = `<rect width="80" height="120" fill="#d2d7e6"/>`;
      const cells = await cellsOf(drawing(TILE_COLUMNS * CELL, TILE_ROWS * CELL, ground + picture));
      cells.forEach((value, at) => (kernel[at]! += value / SHIFTS.length ** 2));
    }
  }
  return kernel;
}

/** Where the good is within the compared cells: top, left, bottom and right, as shares of the photo's size. */
async function edgesOf({ shape, colour }: Pick<Good, 'shape' | 'colour'>): Promise<number[]> {
  const data = await sharp(Buffer.from(drawing(600, 600, thing(shape, colour))))
    .ensureAlpha()
    .raw()
    .toBuffer();
  let [left, top, right, bottom] = [600, 600, 0, 0];
  // The rows below only show the good's shadow.
  for (let y = 0; y < 470; y++) {
    for (let x = 0; x < 600; x++) {
      if (data[(y * 600 + x) * 4 + 3]! <= 120) continue;
      [left, top, right, bottom] = [Math.min(left, x), Math.min(top, y), Math.max(right, x), Math.max(bottom, y)];
    }
  }
  const down = (y: number): number => (18 - TOP + y * 0.29) / HEIGHT;
  const across = (x: number): number => (4 - LEFT + x * 0.29) / WIDTH;
  return [down(top), across(left), down(bottom), across(right)];
}

interface Weight {
  name: string;
  shape: number[];
  dtype: 'int32' | 'float32';
  data: Float32Array | Int32Array;
}

/** A model in the format of the library that runs it (TensorFlow.js). */
class Graph {
  readonly nodes: object[] = [];
  readonly weights: Weight[] = [];

  constant(name: string, given: readonly number[] | Float32Array, shape = [given.length], isWhole = false): string {
    const dtype = isWhole ? 'DT_INT32' : 'DT_FLOAT';
    const data = isWhole ? Int32Array.from(given) : Float32Array.from(given);
    this.weights.push({ name, shape, dtype: isWhole ? 'int32' : 'float32', data });
    const tensorShape = { dim: shape.map((size) => ({ size: String(size) })) };
    this.nodes.push({ name, op: 'Const', attr: { dtype: { type: dtype }, value: { tensor: { dtype, tensorShape } } } });
    return name;
  }

  input(name: string, type: string): string {
    const shape = { shape: { dim: [1, -1, -1, 3].map((size) => ({ size: String(size) })) } };
    this.nodes.push({ name, op: 'Placeholder', attr: { dtype: { type }, shape } });
    return name;
  }

  op(name: string, op: string, input: string[], attr: object = {}): string {
    this.nodes.push({ name, op, input, attr: { T: { type: 'DT_FLOAT' }, ...attr } });
    return name;
  }
}

const word = (text: string) => ({ s: Buffer.from(text).toString('base64') });
const sizes = (...numbers: number[]) => ({ list: { i: numbers.map(String) } });
const type = (name: string) => ({ type: `DT_${name}` });

interface Tables {
  kernels: Float32Array[];
  edges: number[];
}

function build(graph: Graph, { kernels, edges }: Tables, image: string): void {
  const { length: classes } = kernels;
  const constant = graph.constant.bind(graph);
  const op = graph.op.bind(graph);
  const whole = (name: string, ...numbers: number[]): string => constant(name, numbers, [numbers.length], true);
  const one = (name: string, number: number): string => constant(name, [number]);
  const kernel = new Float32Array(VALUES * classes);
  const [scales, means, squares] = [new Float32Array(classes), new Float32Array(classes), new Float32Array(classes)];
  const weight = DIFFERENCE / VALUES / 255 ** 2;
  kernels.forEach((cells, at) => {
    const mean = cells.reduce((sum, value) => sum + value, 0) / VALUES;
    const size = Math.sqrt(cells.reduce((sum, value) => sum + (value - mean) ** 2, 0));
    scales[at] = 2 * weight * size * 255;
    means[at] = 2 * weight * mean * 255;
    squares[at] = -weight * cells.reduce((sum, value) => sum + value * value, 0);
    for (let cell = 0; cell < VALUES; cell += 3) {
      // The photos' channels are in the order blue, green, red.
      for (const channel of [0, 1, 2]) kernel[(cell + channel) * classes + at] = (cells[cell + 2 - channel]! - mean) / size;
    }
  });

  const strides = sizes(1, 1, 1, 1);
  const layout = { padding: word('VALID'), data_format: word('NHWC') };
  const convolution = { ...layout, strides, dilations: strides };
  op('resized', 'ResizeBilinear', [image, whole('size', HEIGHT / 2, WIDTH / 2)], {
    align_corners: { b: false },
    half_pixel_centers: { b: true },
  });
  op('means', 'AvgPool', ['resized'], { ...layout, ksize: sizes(1, 4, 4, 1), strides: sizes(1, 4, 4, 1) });
  op('cells', 'Mul', ['means', one('byte', 1 / 255)]);

  // How well each good matches each place: the correlation of their shapes, less their difference in brightness.
  op('squares', 'Mul', ['cells', 'cells']);
  op('likeness', 'Conv2D', ['cells', constant('kernel', kernel, [TILE_ROWS, TILE_COLUMNS, 3, classes])], convolution);
  constant('ones', new Float32Array(VALUES).fill(1), [TILE_ROWS, TILE_COLUMNS, 3, 1]);
  op('energy', 'Conv2D', ['squares', 'ones'], convolution);
  op('total', 'Conv2D', ['cells', 'ones'], convolution);
  op('total2', 'Mul', ['total', 'total']);
  op('mean2', 'Mul', ['total2', one('perValue', 1 / VALUES)]);
  op('variance', 'Sub', ['energy', 'mean2']);
  op('atLeast', 'Maximum', ['variance', one('least', 3)]);
  op('deviation', 'Sqrt', ['atLeast']);
  op('correlation', 'RealDiv', ['likeness', 'deviation']);
  op('shared', 'Mul', ['likeness', constant('scales', scales)]);
  op('bright', 'Mul', ['total', constant('brightness', means)]);
  op('alike', 'AddV2', ['shared', 'bright']);
  op('own', 'Mul', ['energy', one('weight', -DIFFERENCE / VALUES)]);
  op('less', 'AddV2', ['alike', 'own']);
  op('difference', 'AddV2', ['less', constant('squaresOfGoods', squares)]);
  op('both', 'AddV2', ['correlation', 'difference']);
  op('above', 'Sub', ['both', one('lowest', LOWEST)]);
  op('stretched', 'Mul', ['above', one('stretch', 1 / (1 - LOWEST))]);
  op('scores', 'Relu', ['stretched']);

  // Of neighbouring places only the one that matches best counts.
  const reduced = { keep_dims: { b: true }, Tidx: type('INT32') };
  op('best', 'Max', ['scores', whole('last', 3)], reduced);
  op('around', 'MaxPool', ['best'], { ksize: sizes(1, 11, 9, 1), strides, padding: word('SAME'), data_format: word('NHWC') });
  op('isPeak', 'GreaterEqual', ['best', 'around']);
  op('peak', 'Cast', ['isPeak'], { SrcT: type('BOOL'), DstT: type('FLOAT') });
  op('peaks', 'Mul', ['best', 'peak']);
  const axis = constant('axis', [3], [], true);
  op('class', 'ArgMax', ['scores', axis], { Tidx: type('INT32'), output_type: type('INT32') });
  op('flatClass', 'Reshape', ['class', whole('flat', -1)], { T: type('INT32') });

  const [across, down] = [COLUMNS - TILE_COLUMNS + 1, ROWS - TILE_ROWS + 1];
  const origins = Array.from({ length: across * down }, (_, place) => {
    const [y, x] = [Math.floor(place / across) / ROWS, (place % across) / COLUMNS];
    return [y, x, y, x];
  });
  const zero = constant('zero', [0], [], true);
  const gathered = { Tparams: type('FLOAT'), Tindices: type('INT32'), Taxis: type('INT32') };
  op('edges', 'GatherV2', [constant('edgesOfGoods', edges, [classes, 4]), 'flatClass', zero], gathered);
  op('boxes', 'AddV2', ['edges', constant('origins', origins.flat(), [across * down, 4])]);
}

/** Adds an output that says for each cell how little it looks like a shelf board. */
function addBoards(graph: Graph): void {
  const op = graph.op.bind(graph);
  const one = (name: string, number: number): string => graph.constant(name, [number]);
  op('apart', 'Sub', ['cells', graph.constant('board', [0xfa / 255, 0xf7 / 255, 0xf7 / 255])]);
  op('apart2', 'Mul', ['apart', 'apart']);
  op('far', 'Mean', ['apart2', 'last'], { keep_dims: { b: true }, Tidx: type('INT32') });
  op('farther', 'Mul', ['far', one('sharp', 250)]);
  op('capped', 'Minimum', ['farther', one('most', 1)]);
  op('near', 'Sub', ['most', 'capped']);
  // Price labels interrupt a board, but most of it has the board's colour: so look at the mean along a stretch of the board.
  const strides = sizes(1, 1, 1, 1);
  op('along', 'AvgPool', ['near'], { ksize: sizes(1, 1, 47, 1), strides, padding: word('SAME'), data_format: word('NHWC') });
  op('clear', 'Mul', ['along', one('steep', 6)]);
  op('ground', 'Sub', [one('offset', 0.5 + 6 * 0.57), 'clear']);
  op('groundCapped', 'Minimum', ['ground', 'most']);
  op('shelves', 'Relu', ['groundCapped']);
}

/** Adds the found goods as rows of four corners, class and score. */
function addRows(graph: Graph): void {
  const op = graph.op.bind(graph);
  const column = graph.constant('column', [-1, 1], [2], true);
  op('classNumber', 'Cast', ['flatClass'], { SrcT: type('INT32'), DstT: type('FLOAT') });
  op('classColumn', 'Reshape', ['classNumber', column]);
  op('scoreColumn', 'Reshape', ['peaks', column]);
  const second = graph.constant('second', [1], [], true);
  op('joined', 'ConcatV2', ['boxes', 'classColumn', 'scoreColumn', second], { N: { i: '3' }, Tidx: type('INT32') });
  op('rows', 'ExpandDims', ['joined', 'zero'], { Tdim: type('INT32') });
}

/** Adds the found goods as four separate outputs, the best matches first. */
function addLists(graph: Graph): void {
  const op = graph.op.bind(graph);
  const MOST = 60;
  const most = graph.constant('most', [MOST], [], true);
  op('flatPeaks', 'Reshape', ['peaks', 'flat']);
  graph.nodes.push({ name: 'top', op: 'TopKV2', input: ['flatPeaks', most], attr: { T: type('FLOAT'), sorted: { b: true } } });
  const gathered = { Tindices: type('INT32'), Taxis: type('INT32') };
  const first = (name: string, from: string): string => op(name, 'ExpandDims', [from, 'zero'], { Tdim: type('INT32') });
  op('topBoxes', 'GatherV2', ['boxes', 'top:1', 'zero'], { ...gathered, Tparams: type('FLOAT') });
  op('topClasses', 'GatherV2', ['flatClass', 'top:1', 'zero'], { ...gathered, Tparams: type('INT32') });
  op('topNumbers', 'Cast', ['topClasses'], { SrcT: type('INT32'), DstT: type('FLOAT') });
  op('found', 'Greater', ['top', graph.constant('nothing', [0])]);
  op('foundNumbers', 'Cast', ['found'], { SrcT: type('BOOL'), DstT: type('FLOAT') });
  first('detection_boxes', 'topBoxes');
  first('detection_scores', 'top');
  first('detection_classes', 'topNumbers');
  op('num_detections', 'Sum', ['foundNumbers', graph.constant('all', [0], [1], true)], {
    keep_dims: { b: true },
    Tidx: type('INT32'),
  });
}

function write(name: string, { nodes, weights }: Graph): void {
  const weightsManifest = [{ paths: [`${name}.bin`], weights: weights.map(({ data: _, ...weight }) => weight) }];
  const modelTopology = { node: nodes, library: {}, versions: { producer: 1 } };
  const model = { format: 'graph-model', generatedBy: 'shelf-model', convertedBy: null, modelTopology, weightsManifest };
  const files: Record<string, Buffer | string> = {
    [`${name}.bin`]: Buffer.concat(weights.map(({ data }) => Buffer.from(data.buffer))),
    [`${name}.json`]: JSON.stringify(model),
  };
  for (const [file, content] of Object.entries(files)) {
    const draft = `${FOLDER}/${file}.${process.pid}`;
    writeFileSync(draft, content);
    renameSync(draft, `${FOLDER}/${file}`);
  }
}

if (!isFresh()) {
  mkdirSync(FOLDER, { recursive: true });
  const kernels = await Promise.all(KINDS.map(kernelOf));
  const edges = (await Promise.all(KINDS.map(edgesOf))).flat();
  const stock = new Graph();
  const photo = stock.input('image_tensor', 'DT_INT32');
  stock.op('floats', 'Cast', [photo], { SrcT: type('INT32'), DstT: type('FLOAT') });
  stock.op('bgr', 'ReverseV2', ['floats', stock.constant('channels', [3], [1], true)], { Tidx: type('INT32') });
  build(stock, { kernels, edges }, 'bgr');
  addLists(stock);
  write('stock', stock);
  const shelves = new Graph();
  build(shelves, { kernels, edges }, shelves.input('image', 'DT_FLOAT'));
  // The outputs come in the order in which they are added.
  addBoards(shelves);
  addRows(shelves);
  write('model', shelves);
}
