/** Calculates the figures of a shelf: numbers of products, their shares of the shelf, and whether the shelf is as it should be. */
import { type BoxGroup, type BoxRelation, type DetectionBox, find } from './boxes';
import type { AnalysisImage } from './front-line';

export interface ShelfRuleOperation {
  operator?: string;
  classes?: string[];
  numerator_classes?: string[];
  denominator_classes?: string[];
  all_classes?: string[];
  prefix?: string;
  spread?: boolean;
  threshold?: number;
  limit?: number;
  /** The middle range lies between these two limits; despite its name, `limit_low` is the upper one. */
  limit_high?: number;
  limit_low?: number;
  compliance_operation?: ShelfRuleOperation | ShelfRuleOperation[];
  compliance_threshold?: number;
  block_len?: number;
  categories?: string[][];
  distance?: number | null;
  /** The figure is stored, but not shown in the list of results. */
  hidden?: boolean;
}

export interface ShelfRule {
  name: string;
  operation: ShelfRuleOperation | ShelfRuleOperation[];
}

export interface RuleCall {
  rulename: string;
  operation: ShelfRuleOperation;
  boxes: readonly DetectionBox[];
  images?: readonly Pick<AnalysisImage, 'height' | 'shape'>[];
  /** False while the figure is only needed to calculate another one. */
  writeResults: boolean;
  warn?: RulesInput['warn'];
}

export type RuleResults = Record<string, unknown> & { hiddenFields?: string[] };
type Computation = (results: RuleResults, call: RuleCall) => unknown;
type Tally = Record<string, number>;

export interface RulesInput {
  boxes: readonly DetectionBox[];
  rules?: readonly ShelfRule[];
  images?: RuleCall['images'];
  relations?: readonly BoxRelation[];
  groups?: readonly BoxGroup[];
  /** Called when a figure can't be calculated. */
  warn?: (message: string) => void;
}

const NO_BOARDS = "Error: share_of_shelf rule need shelf detection, and didn't got it ";

/**
 * Fills the given results object in place and returns the same object. Rules run in their given
 * order, so a later rule with the same name replaces an earlier value. An entry with an unknown
 * operator is skipped, while an error from a calculation ends the whole run and leaves the figures
 * stored so far.
 */
export function calculateRules(results: RuleResults, { boxes, rules = [], images, relations, warn }: RulesInput): RuleResults {
  for (const { name: rulename, operation: given } of rules) {
    for (const entry of [given].flat()) {
      const compute = getOperator(entry.operator);
      if (!compute) continue;
      // The operators ending in "all" work on a list of classes. If the rule names none, the
      // distinct destinations of the relations are used. With neither, the list stays undefined,
      // which `countAll` takes as a sign to count whatever classes the boxes have.
      const all_classes = entry.operator?.endsWith('all') ? (entry.all_classes ?? destinationsOf(relations)) : entry.all_classes;
      compute(results, { rulename, operation: { ...entry, all_classes }, boxes, images, warn, writeResults: true });
    }
  }
  return results;
}

const destinationsOf = (relations?: readonly BoxRelation[]): string[] | undefined =>
  relations && [...new Set(relations.flatMap(({ destination }) => destination ?? []))];

export function getOperator(operator?: string): Computation | undefined {
  // The check for own keys keeps inherited names such as "toString" from being taken for an
  // operator.
  return operator && Object.hasOwn(OPERATORS, operator) ? OPERATORS[operator] : undefined;
}

export const sumSurface = (boxes: readonly DetectionBox[]): number =>
  boxes.reduce((sum, { xmin, ymin, xmax, ymax }) => sum + (xmax - xmin) * (ymax - ymin), 0);
/**
 * Widths are simply added, so boxes that overlap count in full: boxes from 0 to 40 and from 30 to
 * 70 give 80, not 70.
 */
export const sumWidth = (boxes: readonly DetectionBox[]): number => boxes.reduce((sum, { xmin, xmax }) => sum + xmax - xmin, 0);

/**
 * Each name is looked up once, even if a rule lists it twice, as its boxes would otherwise be
 * counted double. The result is ordered by class, not by the order of the boxes.
 */
const ofClasses = (boxes: readonly DetectionBox[], classes: readonly string[] = []): DetectionBox[] =>
  [...new Set(classes)].flatMap((name) => find(boxes, 'class', name));
const inFront = (boxes: readonly DetectionBox[]): DetectionBox[] => find(boxes, 'linear', true);

/** Stores one value under the rule's name. */
const single =
  (compute: (call: RuleCall, results: RuleResults) => unknown): Computation =>
  (results, call) => {
    const value = compute(call, results);
    // An undefined value leaves the results untouched, but is still returned, so that `compliance`
    // can tell a figure that is not available from a zero.
    if (call.writeResults && value !== undefined) results[call.rulename] = value;
    return value;
  };

/** Stores one value for each class. */
const tallied =
  (compute: (call: RuleCall) => Tally): Computation =>
  (results, call) => {
    const tally = compute(call);
    // The keys of the tally become names of results themselves, so they can replace figures that
    // other rules stored under the same name.
    if (call.writeResults) Object.assign(results, tally);
    return tally;
  };

/** Throws an error if the value is missing, as the figure would otherwise be wrong without notice. */
function needed<Value>(value: Value | undefined, name: string, { rulename }: RuleCall): Value {
  // Only undefined is refused. An empty list passes and leads to a figure of 0.
  if (value === undefined) throw new Error(`The rule "${rulename}" lacks ${name}`);
  return value;
}

const count = ({ boxes, operation }: RuleCall): number => ofClasses(boxes, operation.classes).length;
const presence = (call: RuleCall): boolean => count(call) >= (call.operation.threshold || 1);

function countAll({ boxes, operation, rulename }: RuleCall): Tally {
  const { all_classes, prefix = '', spread } = operation;
  const tally: Tally = {};
  // Equal keys are added up. With 2 boxes of class a and 3 of class b, `spread` and the prefix
  // "n_" give n_a = 2 and n_b = 3; without `spread`, a class list gives a single total of 5 under
  // the rule's name.
  const add = (key: string, number: number): void => void (tally[key] = (tally[key] ?? 0) + number);
  if (all_classes) {
    for (const name of all_classes) add(spread ? prefix + name : rulename, find(boxes, 'class', name).length);
  } else for (const box of boxes) add(`${spread ? prefix : ''}${box.class}`, 1);
  return tally;
}

/**
 * Builds a share from a way to measure boxes and a choice of the boxes that take part. The
 * denominator classes are the competitors, not the total, because the numerator's part is added to
 * them: 30 against 90 gives 30 / 120 = 0.25.
 */
const share =
  (measure: (boxes: readonly DetectionBox[]) => number, pick = (boxes: readonly DetectionBox[]) => boxes) =>
  (call: RuleCall): number => {
    const { numerator_classes, denominator_classes } = call.operation;
    const above = needed(numerator_classes, 'numerator_classes', call);
    const below = needed(denominator_classes, 'denominator_classes', call);
    const boxes = pick(call.boxes);
    const part = measure(ofClasses(boxes, above));
    // A part of 0 is returned at once, which avoids 0 / 0 when neither side has boxes.
    return part && part / (part + measure(ofClasses(boxes, below)));
  };
const surfaceShare = share(sumSurface);
const linearShare = share(sumWidth, inFront);

const shareAll =
  (compute: (call: RuleCall) => number) =>
  (call: RuleCall): Tally => {
    const { all_classes = [], prefix = '' } = call.operation;
    return Object.fromEntries(
      all_classes.map((name, place) => {
        // Each class in turn is measured against all the others. Widths of 20, 30 and 50 give 0.2,
        // 0.3 and 0.5.
        const others = all_classes.filter((_, at) => at !== place);
        const operation = { ...call.operation, numerator_classes: [name], denominator_classes: others };
        return [prefix + name, compute({ ...call, operation })];
      }),
    );
  };

/** The fraction of the boards that these classes take. Only boards on which they stand count. */
function shareOfShelf(call: RuleCall): number | undefined {
  const classes = needed(call.operation.classes, 'classes', call);
  const onBoards = call.boxes.filter(({ shelf_number }) => shelf_number);
  // Boxes without any board number mean that no boards were detected, so there is a warning and no
  // figure. Without any boxes at all, the result is 0 and nobody is warned.
  if (call.boxes.length && !onBoards.length) {
    call.warn?.(NO_BOARDS);
    return undefined;
  }
  const boxes = ofClasses(inFront(onBoards), classes);
  const width = sumWidth(boxes);
  // The boards of each photo are numbered from 1, so the photo is part of the key.
  const shelves = new Map(boxes.map((box) => [`${box.image_index ?? 0} ${box.shelf_number}`, box.shelf_size ?? 0]));
  // Each board counts once, however many of the products stand on it. Products 300 and 200 wide on
  // two boards of 1000 give 500 / 2000 = 0.25.
  const whole = [...shelves.values()].reduce((sum, size) => sum + size, 0);
  return width && Math.min(1, width / whole);
}

function compliance(call: RuleCall, results: RuleResults): boolean | undefined {
  // Of a list of operations, only the first one is judged.
  const [operation] = [needed(call.operation.compliance_operation, 'compliance_operation', call)].flat();
  const compute = getOperator(needed(operation?.operator, 'the operator of its compliance_operation', call));
  // The inner figure is calculated on the same boxes, but not stored. The comparison below is
  // strict: with a threshold of 2, a count of 3 meets the rule and a count of 2 does not.
  const value = compute?.(results, { ...call, operation: operation as ShelfRuleOperation, writeResults: false });
  // If the value can't be calculated, the rule is neither met nor broken.
  return value === undefined ? undefined : Number(value) > (call.operation.compliance_threshold || 1);
}

function presenceShare(call: RuleCall): number {
  const { classes = [], threshold } = call.operation;
  // The threshold applies to each class on its own. If 3 of 4 classes reach it, the share is 0.75.
  const present = classes.filter((name) => presence({ ...call, operation: { classes: [name], threshold } }));
  return classes.length && present.length / classes.length;
}

function eyesLevel(call: RuleCall, results: RuleResults): boolean {
  const { boxes, images, operation, rulename } = call;
  addHiddenResult(results, operation, rulename);
  const found = ofClasses(boxes, operation.classes);
  // Every photo must meet the rule by itself, and one without any of these products fails it.
  // Without photos the result is false.
  return Boolean(
    images?.length &&
    images.every(({ height }, position) => {
      const here = found.filter(({ image_index = 0 }) => image_index === position);
      // Heights are measured from the top. In a photo 1000 high, the default limit accepts middles
      // down to 600, and of 4 products at least 3 must lie there.
      const high = here.filter(({ ymin, ymax }) => (ymin + ymax) / 2 <= height * (operation.limit || 0.6));
      return here.length > 0 && high.length >= (operation.threshold || 0.75) * here.length;
    }),
  );
}

function eyesCentered({ boxes, images = [], operation }: RuleCall): number {
  const [from, to] = [operation.limit_high || 0.4, operation.limit_low || 0.7];
  if (to <= from) return 0;
  return ofClasses(boxes, operation.classes).filter(({ xmin, xmax, image_index = 0 }) => {
    // A box whose photo is not in the list has no width to compare with and is not counted. In a
    // photo 1000 wide, the default limits accept middles from 400 to 700, both included.
    const width = images[image_index]?.shape[0];
    const x = (xmin + xmax) / 2;
    return width !== undefined && x >= width * from && x <= width * to;
  }).length;
}

function brandBlock({ boxes, images, operation }: RuleCall): boolean {
  const { classes = [], categories = [], block_len, distance } = operation;
  if (!images?.length) return false;
  // The boxes of all classes are grouped together, so one block can mix several classes.
  const lists = classes.map((name) => find(boxes, 'class', name));
  const blocks = clustersBoxes(lists, distance).filter((cluster) => cluster.length >= (block_len || 3));
  // One block must contain every class of at least one category. Classes spread over separate
  // blocks do not add up.
  return blocks.some((block) => categories.some((category) => category.every((name) => find(block, 'class', name).length > 0)));
}

/** Marks the figure as hidden, if it is only needed for others. */
export function addHiddenResult(results: RuleResults, { hidden }: ShelfRuleOperation, rulename: string): void {
  if (hidden) results.hiddenFields = [...new Set([...(results.hiddenFields ?? []), rulename])];
}

/**
 * Groups neighbouring boxes. Two boxes of a photo are neighbours when the gap between them is at most `distance` times the
 * width of the narrower one.
 */
export function clustersBoxes(lists: readonly (readonly DetectionBox[])[], distance?: number | null): DetectionBox[][] {
  // A box that occurs in several lists is kept once, as it would otherwise be its own neighbour
  // and make the block look longer.
  const boxes = [...new Set(lists.flat())];
  const graph = new BoxAdjacencyGraph(boxes.length);
  boxes.forEach((box, at) => {
    // Each pair is compared once, as `addEdge` records the connection in both directions.
    for (let other = 0; other < at; other++)
      if (areNear(box, boxes[other] as DetectionBox, distance || 0.5)) graph.addEdge(at, other);
  });
  return graph.connectedComponents().map((component) => component.map((at) => boxes[at] as DetectionBox));
}

function areNear(one: DetectionBox, other: DetectionBox, distance: number): boolean {
  if ((one.image_index ?? 0) !== (other.image_index ?? 0)) return false;
  // The same limit holds across and down. Widths of 100 and 60 with a distance of 0.5 allow a gap
  // of 30. Boxes that overlap have a negative gap and always pass that direction.
  const most = distance * Math.min(one.xmax - one.xmin, other.xmax - other.xmin);
  const across = Math.max(one.xmin - other.xmax, other.xmin - one.xmax);
  const down = Math.max(one.ymin - other.ymax, other.ymin - one.ymax);
  return across <= most && down <= most;
}

/**
 * Finds groups of connected points, known only by their index. Connections work in chains: if 0
 * touches 1 and 1 touches 2, all three form one group, even when 0 and 2 are far apart.
 */
export class BoxAdjacencyGraph {
  readonly adj: number[][];

  constructor(readonly V: number) {
    this.adj = Array.from({ length: V }, () => []);
  }

  addEdge(u: number, v: number): void {
    this.adj[u]?.push(v);
    this.adj[v]?.push(u);
  }

  connectedComponents(): number[][] {
    // One list of visited points is shared by all searches, so each point ends up in exactly one
    // group. A point without neighbours forms its own.
    const visited = new Array<boolean>(this.V).fill(false);
    return [...this.adj.keys()].flatMap((v) => (visited[v] ? [] : [this.DFSUtil([], v, visited)]));
  }

  DFSUtil(component: number[], v: number, visited: boolean[]): number[] {
    // The point must be marked before its neighbours are followed, as every connection also leads
    // back and the recursion would not end.
    visited[v] = true;
    component.push(v);
    for (const next of this.adj[v] ?? []) if (!visited[next]) this.DFSUtil(component, next, visited);
    return component;
  }
}

/**
 * The keys are the operator names that rules use. The table is built on loading from the constants
 * above, such as `surfaceShare`, so it has to come after them.
 */
const OPERATORS: Record<string, Computation> = {
  count: single(count),
  count_all: tallied(countAll),
  surface_share: single(surfaceShare),
  linear_share: single(linearShare),
  surface_share_all: tallied(shareAll(surfaceShare)),
  linear_share_all: tallied(shareAll(linearShare)),
  share_of_shelf: single(shareOfShelf),
  compliance: single(compliance),
  presence: single(presence),
  presence_share: single(presenceShare),
  eyes_level: single(eyesLevel),
  eyes_centered: single(eyesCentered),
  brand_block: single(brandBlock),
};
