/** Tries the demo's own model on the demo's own shelves. */
import { readFile } from 'node:fs/promises';
import { setWasmPaths } from '@tensorflow/tfjs-backend-wasm';
import * as tf from '@tensorflow/tfjs-core';
import sharp from 'sharp';
import { thing } from '../../seed/drawings/product';
import { type Good, goodsOf, kindName, shelf } from '../../seed/drawings/scenes';
import { drawing } from '../../seed/drawings/svg';
import { SHELF_FILES } from '../../seed/recognition';
import { type AnalysedPhoto, analysePhoto } from '@media/vision/analysis/analyse';
import { Detectors, type ModelFiles } from '@media/vision/analysis/detectors';
import { calculateRules } from '@media/vision/analysis/rules';

const MODEL = { model_json: 'model.json', model_type: 'fcos_shelf' };

/**
 * Reads a model as the backend does, but takes just the file name of the location and looks for it
 * in one folder. The path is relative, so the tests must run from the root of the project.
 */
async function read(location: string): Promise<ModelFiles> {
  const folder = 'src/assets/vision';
  const model = await readFile(`${folder}/${location.split('/').at(-1)}`, 'utf8');
  const { modelTopology, weightsManifest } = JSON.parse(model) as {
    modelTopology: object;
    weightsManifest: [{ paths: [string]; weights: ModelFiles['weightSpecs'] }];
  };
  const [{ paths, weights }] = weightsManifest;
  const weightData = new Uint8Array(await readFile(`${folder}/${paths[0]}`)).buffer;
  return { modelTopology, weightSpecs: weights, weightData };
}

/**
 * Turns a drawing into pixels by way of a JPEG, so that the model has to cope with the traces of
 * compression that real photos have, too.
 */
async function photoOf(svg: string) {
  const photo = await sharp(Buffer.from(svg)).jpeg({ quality: 80 }).toBuffer();
  const { data, info } = await sharp(photo).ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}

const detectors = new Detectors(read);
// The path comes first, since starting the backend loads the files from there.
beforeAll(async () => {
  setWasmPaths('node_modules/@tensorflow/tfjs-backend-wasm/wasm-out/');
  await tf.setBackend('wasm');
});

/**
 * The name of each good that was drawn, and one point that its box must enclose. A good placed at
 * 100, 200 is looked for at 187, 290.
 */
const truthOf = (word: string) => goodsOf(word).map((good) => ({ name: kindName(good), x: good.x + 87, y: good.y + 90 }));

/** How many goods were named rightly, and how many boxes show no good. */
function judge(word: string, { boxes }: AnalysedPhoto): [right: number, wrong: number] {
  const truth = truthOf(word);
  // A box is right when it encloses the point of a good and bears the name of that same good. A
  // box in the right place with a wrong name counts as wrong.
  const right = boxes.filter((box) =>
    truth.some(({ name, x, y }) => name === box.original_class && x > box.xmin && x < box.xmax && y > box.ymin && y < box.ymax),
  );
  return [right.length, boxes.length - right.length];
}

/**
 * Kept by shape alone: goods of one shape count as equally large, whatever their colour.
 */
const sizes = new Map<string, { width: number; height: number }>();
/** The size of a good in its drawing. */
async function sizeOf(good: Good) {
  const known = sizes.get(good.shape);
  if (known) return known;
  // The drawing without the shadow below the good.
  const whole = sharp(Buffer.from(drawing(600, 600, thing(good.shape, good.colour)))).ensureAlpha();
  // The alpha channel tells where something is drawn. It is rendered to a picture first, because
  // sharp runs the steps of one pipeline in an order of its own, not in that of the calls.
  const body = await whole.extract({ left: 0, top: 0, width: 600, height: 470 }).extractChannel(3).png().toBuffer();
  // Makes faint edges black and the rest white, so that `trim` cuts right at the outline and its
  // size is that of the good.
  const outline = await sharp(body).threshold(121).png().toBuffer();
  const { info } = await sharp(outline).trim().toBuffer({ resolveWithObject: true });
  sizes.set(good.shape, info);
  return info;
}

/** The company's share of the surface and of the front row, as drawn. */
async function sharesOf(word: string): Promise<[surface: number, front: number]> {
  // Both hold a sum of areas and a sum of widths: one for the company's own goods, one for all
  // goods.
  const [own, all] = [
    [0, 0],
    [0, 0],
  ] as [[number, number], [number, number]];
  for (const good of goodsOf(word)) {
    const { width, height } = await sizeOf(good);
    const { destination } = SHELF_FILES.relations!.find(({ source }) => source === kindName(good))!;
    // An own good counts in both sums, another only in the total. With an own good of 100 × 200
    // and another of 100 × 100, the surface share is 20000 / 30000, about 0.67, and the front
    // share 100 / 200 = 0.5.
    for (const sum of destination!.startsWith('Our') ? [own, all] : [all]) {
      sum[0] += width * height;
      sum[1] += width;
    }
  }
  return [own[0] / all[0], own[1] / all[1]];
}

it('names the goods of forty shelves and sees their boards, and its figures are those of the drawings', async () => {
  let [all, right, wrong, boards] = [0, 0, 0, 0];
  let tensors = 0;
  for (let number = 0; number < 40; number++) {
    const word = `shelf${number}`;
    const found = await analysePhoto(detectors, await photoOf(shelf('', word)), MODEL, SHELF_FILES, 0);
    const [good, bad] = judge(word, found);
    [all, right, wrong, boards] = [all + truthOf(word).length, right + good, wrong + bad, boards + found.shelves.length];
    const { boxes, height, width } = found;
    const images = [{ height, shape: [width, height] as [number, number] }];
    const figures = calculateRules({}, { ...SHELF_FILES, boxes, images, rules: SHELF_FILES.postprocessing?.rules });
    // The number of goods must be exact on each shelf, whereas the names are judged below over all
    // shelves together.
    expect(figures['allproducts']).toBe(truthOf(word).length);
    if (number < 20) {
      const [surface, front] = await sharesOf(word);
      expect(Math.abs((figures['surfaceshare'] as number) - surface)).toBeLessThan(0.02);
      expect(Math.abs((figures['frontshare'] as number) - front)).toBeLessThan(0.02);
    }
    // Noted after the first shelf, when the model is loaded and its weights are in memory. The
    // count must be the same after the last shelf: an analysis that kept tensors would use up more
    // memory with each photo.
    tensors ||= tf.memory().numTensors;
  }
  expect(right / all).toBeGreaterThan(0.98);
  expect(wrong).toBeLessThan(8);
  // Three boards for each of the forty shelves.
  expect(boards).toBe(120);
  expect(tf.memory().numTensors).toBe(tensors);
});

// The empty algorithm names no model, so the default one is used. Its goods are matched by number
// here, hence the sources "0", "1" and so on in place of names. Only the number of boxes is
// compared.
it('finds the same with the model that comes with the client', async () => {
  const stock = {
    ...SHELF_FILES,
    relations: SHELF_FILES.relations?.map((relation, at) => ({ ...relation, source: String(at) })),
  };
  const found = await analysePhoto(detectors, await photoOf(shelf('', 'coffee')), {}, stock, 0);
  expect(found.boxes).toHaveLength(truthOf('coffee').length);
});

it('finds nothing where there are no goods, and fails without the rules that name them', async () => {
  const cat = await photoOf(
    '<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480"><circle cx="300" cy="240" r="120"/></svg>',
  );
  // A photo without goods is a valid result with an empty list, not an error.
  expect((await analysePhoto(detectors, cat, MODEL, SHELF_FILES, 0)).boxes).toEqual([]);
  // The missing relations are reported even though this picture has no goods to name.
  await expect(analysePhoto(detectors, cat, MODEL, {}, 0)).rejects.toThrow('relations');
});
