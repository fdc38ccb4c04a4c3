/** How photos of shelves are analysed: which goods count, what they are called and which figures follow. */
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { AlgorithmKpiFiles } from '@media/vision/analysis/front-line';
import type { Seed } from '../backend';
import { KINDS } from './drawings/scenes';

/**
 * All three algorithms share these fields. Name and version also begin the ids of the stored
 * files, as in shelf-goods/1/classes.json, so changing either changes those ids.
 */
const model = {
  model_name: 'shelf-goods',
  model_version: '1',
  model_json: 'assets/vision/model.json',
  model_type: 'fcos_shelf',
};

/** The algorithms. Questions and requests name them by their ids. */
export const ALGORITHMS: Record<'here' | 'both' | 'boxes', ImageRecognitionAlgorithm & { title: string }> = {
  here: { ...model, _id: 'shelf-here', title: 'Goods on the shelf', offline: true },
  both: { ...model, _id: 'shelf-goods', title: 'Goods on the shelf', offline: true, server: true },
  boxes: { ...model, _id: 'shelf-boxes', title: 'Goods on the shelf', server: true, return_bbox: true, return_kpis: false },
};

/** The company's own products have warm colours. */
const OWN_COLOURS = ['#d9574a', '#fcae49', '#fc459e', '#b07a45'];
/** A short name, to be read beside its neighbours on the photo. */
const groupOf = ({ shape, colour }: { shape: string; colour: string }): string =>
  `${OWN_COLOURS.includes(colour) ? 'Our ' : ''}${shape}`;
/**
 * Relies on the prefix that groupOf writes, with its space. The two must change together, or no
 * group counts as the company's own.
 */
const isOwn = (name: string): boolean => name.startsWith('Our ');

/**
 * Goods with the same shape fall into one group if they are both own or both foreign, whatever
 * their colours. The Set keeps one name for each, in the order of KINDS.
 */
const names = [...new Set(KINDS.map(groupOf))];
const groups = names.map((name) => ({ name, color: isOwn(name) ? 'success' : 'royal' }));
/**
 * Together with others this splits the groups in two without overlap. The shares below set one
 * against the other.
 */
const own = names.filter(isOwn);
const others = names.filter((name) => !isOwn(name));

/**
 * The relations lead from the class of a product to its group, and the rules count by group. Their
 * class lists therefore hold names out of groupOf, not those in classes. The brand block makes
 * each own group a category by itself: two groups a and b give [[a], [b]].
 */
export const SHELF_FILES: AlgorithmKpiFiles = {
  classes: KINDS.map(({ name }) => name),
  relations: KINDS.map((kind) => ({ source: kind.name, destination: groupOf(kind), confidence: 0.6 })),
  groups,
  postprocessing: {
    linear: [{}],
    rules: [
      { name: 'allproducts', operation: { operator: 'count_all' } },
      { name: 'ownfacings', operation: { operator: 'count', classes: own } },
      { name: 'surfaceshare', operation: { operator: 'surface_share', numerator_classes: own, denominator_classes: others } },
      { name: 'frontshare', operation: { operator: 'linear_share', numerator_classes: own, denominator_classes: others } },
      { name: 'shelfshare', operation: { operator: 'share_of_shelf', classes: own } },
      { name: 'eyelevel', operation: { operator: 'eyes_level', classes: own, hidden: true } },
      {
        name: 'brandblock',
        operation: { operator: 'brand_block', classes: own, categories: own.map((name) => [name]), distance: 1 },
      },
    ],
  },
};

/**
 * Makes one record for each of the four entries of SHELF_FILES, with the entry's name in the id.
 * For other editions the collection is there but empty.
 */
export const seed: Seed = ({ tenant }) => ({
  deep_learning_json_files: (tenant.edition === 'tolvarin' ? Object.entries(SHELF_FILES) : []).map(([entry, content]) => ({
    _id: [model.model_name, model.model_version, `${entry}.json`].join('/'),
    content,
  })),
});
