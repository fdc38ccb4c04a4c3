/** The products that were found on a photo, and which of them count. */

/** A product on a photo. Its corners are in pixels of the analysed copy; y increases downwards. */
export interface DetectionBox {
  class?: string | null;
  /** The class that the detector found, before it was replaced by that of a group. */
  original_class?: string;
  color?: string | null;
  score: number;
  xmin: number;
  ymin: number;
  xmax: number;
  ymax: number;
  width?: number;
  height?: number;
  /** The index in the list of the photo's boxes. */
  id?: number;
  image_index?: number;
  /** The product stands in front. */
  linear?: boolean;
  /** 0 or missing: the product stands on no board. */
  shelf_number?: number;
  shelf_size?: number;
}

/** The group to which a class of the detector belongs. */
export interface BoxRelation {
  source: string;
  destination?: string;
  confidence?: number;
  /** Width divided by height. */
  min_aspect_ratio?: number;
  max_aspect_ratio?: number;
}

export interface BoxGroup {
  name: string;
  color?: string;
}

export interface LabelmapEntry {
  classNumber: number;
  class: string;
}

export type Point = [x: number, y: number];
export type Timings = Record<string, number>;

export const CONF_THRESH = 0.3;

/** All entries whose field has this value. */
export const find = <Entry, Field extends keyof Entry>(list: readonly Entry[], field: Field, value: Entry[Field]): Entry[] =>
  list.filter((entry) => entry[field] === value);

export const getLabelmapFromClasses = (classes: readonly string[] = []): LabelmapEntry[] =>
  classes.map((name, classNumber) => ({ classNumber, class: name }));

/** Each row contains ymin, xmin, ymax and xmax as fractions of the photo's size. */
export function convertFCOStoBoxes(
  rows: readonly (readonly number[])[],
  names: readonly string[],
  scores: readonly number[],
  height: number,
  width: number,
): DetectionBox[] {
  return rows.map(([top = 0, left = 0, bottom = 0, right = 0], at) =>
    measured({
      class: names[at],
      score: scores[at] ?? 0,
      xmin: left * width,
      ymin: top * height,
      xmax: right * width,
      ymax: bottom * height,
    }),
  );
}

const measured = (box: DetectionBox): DetectionBox => ({ ...box, width: box.xmax - box.xmin, height: box.ymax - box.ymin });

/** The boxes that a server has found. Rows without four numbers are left out. */
export function convertServerBoxes(rows: unknown): DetectionBox[] {
  if (!Array.isArray(rows)) return [];
  return (rows as (DetectionBox | null)[])
    .filter((row): row is DetectionBox => [row?.xmin, row?.ymin, row?.xmax, row?.ymax].every(Number.isFinite))
    .map((row) => measured({ ...row, image_index: row.image_index ?? 0 }));
}

export function checkAspectRatio({ min_aspect_ratio, max_aspect_ratio }: BoxRelation, box: DetectionBox): boolean {
  const ratio = (box.xmax - box.xmin) / (box.ymax - box.ymin);
  return (
    (min_aspect_ratio === undefined || ratio >= min_aspect_ratio) && (max_aspect_ratio === undefined || ratio <= max_aspect_ratio)
  );
}

/** All boxes that belong to a group, each only once. If several groups take a box, it gets the name of the last one. */
export function buildResultBoxes(
  boxes: readonly DetectionBox[],
  { relations = [], groups = [] }: { relations?: readonly BoxRelation[]; groups?: readonly BoxGroup[] },
): DetectionBox[] {
  return boxes.flatMap((box) => {
    const destinations = find(relations, 'source', box.class ?? '').filter(
      (relation) =>
        relation.destination && box.score && box.score >= (relation.confidence || CONF_THRESH) && checkAspectRatio(relation, box),
    );
    if (!destinations.length) return [];
    const group = destinations.flatMap(({ destination }) => find(groups, 'name', destination ?? '').slice(0, 1)).at(-1);
    return group ? { ...box, original_class: box.class ?? '', class: group.name, color: group.color ?? null } : { ...box };
  });
}

/** The duration as it is stored: in seconds, with two significant digits. */
export const toSeconds = (milliseconds: number): number => Number((milliseconds / 1000).toPrecision(2));

/** Runs some work and notes how long it took. */
export async function timed<Result>(timings: Timings, key: string, work: () => Result | Promise<Result>): Promise<Result> {
  const start = Date.now();
  const result = await work();
  timings[key] = toSeconds(Date.now() - start);
  return result;
}
