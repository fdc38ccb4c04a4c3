/*
 * Checks the measures of a photo's products and the choice of those in front, on small boxes whose
 * results can be worked out by hand. A table feeds one rule named 'it' at a time to calculateRules
 * and compares the whole result, so extra or lacking keys fail too. The last group sends boxes
 * without a board or front mark through preprocessBoxes, once with boards and once without, and
 * compares what it has filled in.
 */
import type { DetectionBox } from './boxes';
import { type AnalysisImage, preprocessBoxes } from './front-line';
import { type ShelfRuleOperation, calculateRules } from './rules';

const box = (name: string, x: number, y = 0, more: Partial<DetectionBox> = {}): DetectionBox => ({
  class: name,
  score: 1,
  xmin: x,
  xmax: x + 10,
  ymin: y,
  ymax: y + 10,
  linear: true,
  shelf_number: 1,
  shelf_size: 100,
  image_index: 0,
  ...more,
});
const images = [0, 1].map(() => ({ height: 100, shape: [100, 100] as [number, number] }));
/**
 * Three of four equally wide products are tea, which gives the 0.75 in the cases below. The teas
 * stand 2 pixels apart, the jam 6 pixels from the last one.
 */
const row = [box('tea', 0), box('tea', 12), box('tea', 24), box('jam', 40)];

// In the case of board 1 on two photos, 20 pixels of tea stand on two boards of 100, so the share
// is 0.1; taking both for the same board would give 0.2.
it.each<[string, ShelfRuleOperation, DetectionBox[], unknown]>([
  ['counts', { operator: 'count', classes: ['tea', 'tea'] }, row, { it: 3 }],
  ['counts all', { operator: 'count_all' }, row, { it: 4 }],
  ['counts each', { operator: 'count_all', spread: true, prefix: 'n-' }, row, { 'n-tea': 3, 'n-jam': 1 }],
  ['surface', { operator: 'surface_share', numerator_classes: ['tea'], denominator_classes: ['jam'] }, row, { it: 0.75 }],
  [
    'a surface without products',
    { operator: 'surface_share', numerator_classes: ['tea'], denominator_classes: ['jam'] },
    [],
    { it: 0 },
  ],
  [
    'only the front row',
    { operator: 'linear_share', numerator_classes: ['tea'], denominator_classes: ['jam'] },
    [...row, box('jam', 60, 0, { linear: false })],
    { it: 0.75 },
  ],
  ['each share', { operator: 'linear_share_all', prefix: 's-' }, row, { 's-tea': 0.75, 's-jam': 0.25 }],
  [
    'board 1 of each photo by itself',
    { operator: 'share_of_shelf', classes: ['tea'] },
    [box('tea', 0), box('tea', 0, 0, { image_index: 1 })],
    { it: 0.1 },
  ],
  ['no share without boards', { operator: 'share_of_shelf', classes: ['tea'] }, [box('tea', 0, 0, { shelf_number: 0 })], {}],
  [
    'more than is asked',
    { operator: 'compliance', compliance_operation: { operator: 'count', classes: ['jam'] } },
    row,
    { it: false },
  ],
  [
    'nothing of what it cannot measure',
    { operator: 'compliance', compliance_operation: { operator: 'share_of_shelf', classes: ['tea'] } },
    [box('tea', 0, 0, { shelf_number: 0 })],
    {},
  ],
  ['presence', { operator: 'presence_share', classes: ['tea', 'milk'] }, row, { it: 0.5 }],
  [
    'eye level on every photo',
    { operator: 'eyes_level', classes: ['tea'], hidden: true },
    row,
    { it: false, hiddenFields: ['it'] },
  ],
  ['the middle', { operator: 'eyes_centered', classes: ['jam'] }, row, { it: 1 }],
  ['a block', { operator: 'brand_block', classes: ['tea'], categories: [['tea']] }, row, { it: true }],
  [
    'no block over two photos',
    { operator: 'brand_block', classes: ['tea'], categories: [['tea']] },
    [box('tea', 0), box('tea', 12), box('tea', 24, 0, { image_index: 1 })],
    { it: false },
  ],
  ['nothing for an unknown operator', { operator: 'toString' }, row, {}],
])('tells %s', (_, operation, boxes, expected) => {
  // Tea is listed twice, so that a repeated destination must not change a result.
  const relations = [...'tea jam tea'.split(' ')].map((destination) => ({ source: destination, destination }));
  expect(calculateRules({}, { boxes, images, relations, rules: [{ name: 'it', operation }] })).toEqual(expected);
});

it('stops at a rule that does not say what it measures', () => {
  // The message must contain the rule's name.
  expect(() => calculateRules({}, { boxes: row, rules: [{ name: 'it', operation: { operator: 'linear_share' } }] })).toThrow(
    'it',
  );
});

describe('in front stands', () => {
  const run = async (boxes: DetectionBox[], boards?: number[]) => {
    const shelf_polygons_array = boards?.map((y): [number, number][] => [
      [0, y],
      [90, y],
      [90, y + 4],
      [0, y + 4],
    ]);
    const image: AnalysisImage = { boxes, shelf_polygons_array, height: 200, width: 100, shape: [100, 200] };
    // The empty settings matter: with an empty list, treatLinear would return the boxes untouched.
    const files = { postprocessing: { linear: [{}] } };
    return (await preprocessBoxes(image, files, Boolean(boards), {}, 3)).map((one) => [
      one.linear,
      one.shelf_number,
      one.image_index,
    ]);
  };
  // Clears what box presets, so that the values compared come from preprocessBoxes.
  const plain = (x: number, y: number): DetectionBox => ({ ...box('tea', x, y), linear: undefined, shelf_number: undefined });

  it('the lower of two on one board, and what lies below the last one on the edge', async () => {
    // Boards are seen at 45 and 100; the last box, from 150 to 160, gets number 3 from the strip
    // that treatPolygon adds at the lower edge.
    const found = await run([plain(0, 20), plain(0, 32), plain(40, 80), plain(60, 150)], [45, 100]);
    expect(found).toEqual([
      [false, 1, 3],
      [true, 1, 3],
      [true, 2, 3],
      [true, 3, 3],
    ]);
  });

  it('what has nothing but the ground below it, where no board is seen', async () => {
    // Looking 3 pixels below its lower edge at 30, the first box meets the second, which starts at
    // 31. The third ends at the photo's height, so nothing is examined.
    expect((await run([plain(0, 20), plain(3, 31), plain(0, 190)])).map(([linear]) => linear)).toEqual([false, true, true]);
  });
});
