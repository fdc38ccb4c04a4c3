/** What is found on a photo, and which of it counts. */

/** A product on a photo. Its corners are pixels of the analysed copy; y grows downwards. */
export interface DetectionBox {
  class?: string | null;
  /** What the detector called it, before it joined a group. */
  original_class?: string;
  color?: string | null;
  score: number;
  xmin: number;
  ymin: number;
  xmax: number;
  ymax: number;
  width?: number;
  height?: number;
  /** Its place in the list of its photo. */
  id?: number;
  image_index?: number;
  /** It stands in front. */
  linear?: boolean;
  /** 0 or none: it stands on no board. */
  shelf_number?: number;
  shelf_size?: number;
}

/** Which group a class of the detector belongs to. */
export interface BoxRelation {
  source: string;
  destination?: string;
  confidence?: number;
  /** Width by height. */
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

/** Entries whose field has this value. */
export const find = <Entry, Field extends keyof Entry>(list: readonly Entry[], field: Field, value: Entry[Field]): Entry[] =>
  list.filter((entry) => entry[field] === value);

export const getLabelmapFromClasses = (classes: readonly string[] = []): LabelmapEntry[] =>
  classes.map((name, classNumber) => ({ classNumber, class: name }));

/** Rows hold ymin, xmin, ymax and xmax as shares of the photo. */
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

/** The boxes that a server has found; rows without four numbers say nothing. */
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

/** The boxes that belong to a group, each once, under the name of the last one that takes it. */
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

/** A time as it is stored: seconds, with two digits that count. */
export const toSeconds = (milliseconds: number): number => Number((milliseconds / 1000).toPrecision(2));

/** Notes how long some work took. */
export async function timed<Result>(timings: Timings, key: string, work: () => Result | Promise<Result>): Promise<Result> {
  const start = Date.now();
  const result = await work();
  timings[key] = toSeconds(Date.now() - start);
  return result;
}
