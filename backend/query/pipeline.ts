/** Runs the pipelines that clients send, with the stages and expressions that they may use. */
import type { PipelineStage, WhereOperator } from '@contract/wire';
import { Context } from 'mingo/core';
import { invalid, Refusal } from '../http/errors';
import { atOnce, type Work } from '../work/turns';
import { Budget, during, countContents, countEntries, countRewritten } from './budget';
import { compile, isTrue } from './compile';
import { groupingBy } from './group';
import { streamed } from './in-bits';
import {
  type Condition,
  countParts,
  libraryConditions,
  type Options,
  type Resolve,
  type Row,
  type Rows,
  SETTINGS,
  type Stage,
} from './library';
import { circleOf, conditionTest } from './operators';
import { isObject, reader } from './paths';
import { patternTest } from './patterns';
import { metresBetween, positionOf } from './places';
import { ROW_BY_ROW } from './stages';
import { usedOfJoined } from './used-fields';
import { WHOLE } from './whole-stages';

const MAX_STAGES = 60;
const MAX_DEPTH = 60;
/** The most parts of a pipeline: each of them is worked out for each row. */
const MOST_PARTS = 10_000;
/** So many entries of a list are compared in one step. */
const FEW = 8;

const nearSphere: Condition = (path, operand) => {
  const { position, maxDistance } = circleOf(operand);
  const read = reader(path);
  return (row) => {
    const place = positionOf(read(row));
    return place !== undefined && metresBetween(place, position) <= maxDistance;
  };
};

const regex: Condition = (path, pattern: unknown) => {
  const test = pattern instanceof RegExp ? patternTest(pattern.source, pattern.flags) : patternTest(String(pattern));
  const read = reader(path);
  return (row) => [read(row)].flat(2).some((value) => typeof value === 'string' && test(value));
};

/** These operators work as in the conditions of any other call. The library's own compare each entry of a list with each other one. */
const asInWhere = (name: WhereOperator): [string, Condition] => [
  `$${name}`,
  (path, operand) => {
    const [test, read] = [conditionTest({ [name]: operand }), reader(path)];
    return (row) => test(read(row));
  },
];
const SHARED = Object.fromEntries((['in', 'nin', 'all', 'gt', 'gte', 'lt', 'lte'] as const).map(asInWhere));

const expression: Condition = (_, given, options) => {
  const valueOf = compile(given, options);
  return (row) => isTrue(valueOf(row));
};

/** The library's own conditions, for values that are read here: so a long list is paid for wherever it is looked through. */
const forValues = ([name, condition]: [string, Condition]): [string, Condition] => {
  return [
    name,
    (path, operand, options) => {
      const [test, read] = [condition('value', operand, options), reader(path)];
      const isWhole = (name === '$eq' || name === '$ne') && (isObject(operand) || Array.isArray(operand));
      return (row) => {
        const value = read(row);
        if (isWhole) countContents(value);
        else if (Array.isArray(value)) countEntries(value, FEW);
        return test({ value });
      };
    },
  ];
};
const { $and, $or, $nor, ...others } = libraryConditions;
const conditions = {
  ...Object.fromEntries(Object.entries(others).map(forValues)),
  ...SHARED,
  $and,
  $or,
  $nor,
  $expr: expression,
  $nearSphere: nearSphere,
  $regex: regex,
};
const context = Context.init({ query: conditions as Record<string, Condition> });

export const aggregate = (rows: readonly Row[], given: unknown, resolve: Resolve): Row[] =>
  atOnce(aggregating(rows, given, resolve));

export function* aggregating(rows: readonly Row[], given: unknown, resolve: Resolve, budget = new Budget()): Work<Row[]> {
  if (countParts(given) > MOST_PARTS) throw invalid('This pipeline is too long');
  yield;
  const pipeline = checkPipeline(given);
  yield;
  // The library only hands the resolver on.
  const options = { ...SETTINGS, context, collectionResolver: resolve as unknown as Options['collectionResolver'] };
  try {
    const found = yield* run(rows, pipeline, options, budget);
    yield* budget.checkAnswer(found);
    return [...found];
  } catch (error) {
    if (error instanceof Refusal) throw error;
    throw invalid(`This pipeline does not run: ${error instanceof Error ? error.message : String(error)}`);
  }
}

/** For so many rows related records are looked up at once: those of a year's answers would not fit into the memory. */
const LOOKED_UP = 200;

/** A lookup that finds few records for each row, by these fields. */
const findsFew = (stage: Row): boolean => {
  const { foreignField, pipeline } = (stage['$lookup'] ?? {}) as Row;
  return (foreignField === '_id' || foreignField === 'missionRef') && pipeline === undefined;
};

function* run(all: readonly Row[], pipeline: readonly Row[], options: Options, budget: Budget): Work<readonly Row[]> {
  let rows = all;
  for (let at = 0; at < pipeline.length;) {
    const next = pipeline.findIndex((stage, index) => index >= at && !(nameOf(stage) in ROW_BY_ROW) && !findsFew(stage));
    const byPart = pipeline.slice(at, next < 0 ? undefined : next);
    const groups = pipeline[at + byPart.length]?.['$group'];
    if (rows.length > LOOKED_UP && (byPart.some(findsFew) || (groups && byPart.length))) {
      at += byPart.length;
      // What was made of a part is let go again when the rows are only added up.
      const grouping = groups ? groupingBy(groups as Row, options, budget) : undefined;
      const made: Row[] = [];
      for (let from = 0; from < rows.length; from += LOOKED_UP) {
        const part = run(rows.slice(from, from + LOOKED_UP), byPart, options, budget);
        if (grouping) yield* grouping.take(yield* budget.passing(part));
        else for (const row of yield* part) made.push(row);
      }
      rows = grouping ? yield* grouping.end() : made;
      if (grouping) at++;
      continue;
    }
    const end = pipeline.findIndex((stage, index) => index >= at && !(nameOf(stage) in ROW_BY_ROW));
    const stages = pipeline.slice(at, end < 0 ? undefined : end);
    at += stages.length || 1;
    if (stages.length) {
      const works = during(budget, () => countRewritten(stages).map((stage) => workOf(stage, options, budget)));
      rows = yield* streamed(rows, budget, (all) => works.reduce<Rows>((before, work) => work(before), all));
    } else {
      const stage = pipeline[end]!;
      const made = WHOLE[nameOf(stage)]!(rows, stage[nameOf(stage)], options, budget, run);
      rows = Array.isArray(made) ? (made as readonly Row[]) : yield* made as Work<readonly Row[]>;
    }
  }
  return rows;
}

type RowWork = ReturnType<Stage>;

function workOf(stage: Row, options: Options, budget: Budget): RowWork {
  const name = nameOf(stage);
  const work = ROW_BY_ROW[name]!(stage[name] as Row, options);
  if (name === '$match' || name === '$unwind') return work;
  const checked = (row: Row): Row => {
    budget.checkSize(row);
    return row;
  };
  return (rows) => work(rows).map(checked);
}

const nameOf = (stage: Row): string => Object.keys(stage)[0] ?? '';

/** In the way that clients use them, these stages neither drop nor add rows, so the rows can be counted before them. */
export const AFTER_PAGING = ['$skip', '$limit', '$project', '$addFields', '$lookup', '$unwind', '$replaceRoot', '$sort'];

/** One page of the rows, and how many there are without the pipeline's `$skip` and `$limit`. */
export function* aggregatingWithCount(
  rows: readonly Row[],
  given: unknown,
  resolve: Resolve,
  budget = new Budget(),
): Work<{ count: number; data: Row[] }> {
  const names = checkPipeline(given).map(nameOf);
  const pipeline = given as PipelineStage[];
  const tail = names.length - [...names].reverse().findIndex((name) => !AFTER_PAGING.includes(name));
  const from = names.findIndex((name, at) => at >= (tail > names.length ? 0 : tail) && (name === '$skip' || name === '$limit'));
  const all = yield* aggregating(rows, from < 0 ? pipeline : pipeline.slice(0, from), resolve, budget);
  return { count: all.length, data: from < 0 ? all : yield* aggregating(all, pipeline.slice(from), resolve, budget) };
}

function checkPipeline(given: unknown, depth = 0): PipelineStage[] {
  if (!Array.isArray(given) || given.length > MAX_STAGES) throw invalid('A pipeline is a list of stages');
  return given.map((stage, at) => {
    const [name = '', ...more] = isObject(stage) ? Object.keys(stage) : [];
    if (more.length || !(Object.hasOwn(ROW_BY_ROW, name) || Object.hasOwn(WHOLE, name)))
      throw invalid(`There is no stage "${[name, ...more].join(', ')}"`);
    const value = unwrapped((stage as PipelineStage)[name]);
    if (name === '$lookup' && isObject(value) && value['pipeline'] !== undefined) {
      if (depth > 3) throw invalid('The lookups are nested too deeply');
      value['pipeline'] = checkPipeline(value['pipeline'], depth + 1);
    }
    // Few records are taken as they are.
    if (name === '$lookup' && isObject(value))
      value['fields'] = findsFew({ $lookup: value }) ? undefined : usedOfJoined(value, given.slice(at + 1));
    return { [name]: value };
  });
}

/** Ids are stored as texts, so `{$oid: id}` becomes the plain id. */
function unwrapped(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) throw invalid('The pipeline is nested too deeply');
  // A long list of ids or numbers is taken as it is.
  if (Array.isArray(value))
    return value.some((entry) => typeof entry === 'object') ? value.map((entry) => unwrapped(entry, depth + 1)) : value;
  if (!isObject(value)) return value;
  if (typeof value['$oid'] === 'string') return value['$oid'];
  if (value['$date'] !== undefined) return new Date(value['$date'] as string | number);
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, unwrapped(member, depth + 1)]));
}
