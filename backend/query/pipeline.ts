/** Runs the pipelines that clients send, with the stages and expressions that they may use. */
import type { PipelineStage } from '@contract/wire';
import { Aggregator } from 'mingo/aggregator';
import { Context } from 'mingo/core';
import { invalid, Refusal } from '../errors';
import { EXPRESSIONS } from './expressions';
import { type Condition, libraryAccumulators, libraryConditions, libraryProjections, type Resolve, type Row } from './library';
import { circleOf } from './operators';
import { isObject, reader } from './paths';
import { patternTest } from './patterns';
import { metresBetween, positionOf } from './places';
import { STAGES } from './stages';

const MAX_STAGES = 60;
const MAX_DEPTH = 60;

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

const context = Context.init({
  accumulator: libraryAccumulators as never,
  expression: EXPRESSIONS,
  pipeline: STAGES,
  projection: libraryProjections as never,
  query: { ...libraryConditions, $nearSphere: nearSphere, $regex: regex },
});

export function aggregate(rows: readonly Row[], given: unknown, resolve: Resolve): Row[] {
  const pipeline = checkPipeline(given);
  try {
    return new Aggregator(pipeline, { context, collectionResolver: resolve, scriptEnabled: false }).run([...rows]) as Row[];
  } catch (error) {
    if (error instanceof Refusal) throw error;
    throw invalid(`This pipeline does not run: ${error instanceof Error ? error.message : String(error)}`);
  }
}

/** These neither drop nor add rows in the way that clients use them, so pages can be counted before them. */
const AFTER_PAGING = ['$skip', '$limit', '$project', '$addFields', '$lookup', '$unwind', '$replaceRoot', '$sort'];

/** One page of the rows, and how many there are without its `$skip` and `$limit`. */
export function aggregateWithCount(rows: readonly Row[], given: unknown, resolve: Resolve): { count: number; data: Row[] } {
  const names = checkPipeline(given).map((stage) => Object.keys(stage)[0] ?? '');
  const pipeline = given as PipelineStage[];
  const tail = names.length - [...names].reverse().findIndex((name) => !AFTER_PAGING.includes(name));
  const from = names.findIndex((name, at) => at >= (tail > names.length ? 0 : tail) && (name === '$skip' || name === '$limit'));
  const all = aggregate(rows, from < 0 ? pipeline : pipeline.slice(0, from), resolve);
  return { count: all.length, data: from < 0 ? all : aggregate(all, pipeline.slice(from), resolve) };
}

function checkPipeline(given: unknown, depth = 0): PipelineStage[] {
  if (!Array.isArray(given) || given.length > MAX_STAGES) throw invalid('A pipeline is a list of stages');
  return given.map((stage) => {
    const [name = '', ...more] = isObject(stage) ? Object.keys(stage) : [];
    if (more.length || !Object.hasOwn(STAGES, name)) throw invalid(`There is no stage "${[name, ...more].join(', ')}"`);
    const value = unwrapped((stage as PipelineStage)[name]);
    if (name === '$lookup' && isObject(value) && value['pipeline'] !== undefined) {
      if (depth > 3) throw invalid('The lookups are nested too deeply');
      value['pipeline'] = checkPipeline(value['pipeline'], depth + 1);
    }
    return { [name]: value };
  });
}

/** Ids are texts: `{$oid: id}` means the id. */
function unwrapped(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) throw invalid('The pipeline is nested too deeply');
  if (Array.isArray(value)) return value.map((entry) => unwrapped(entry, depth + 1));
  if (!isObject(value)) return value;
  if (typeof value['$oid'] === 'string') return value['$oid'];
  if (value['$date'] !== undefined) return new Date(value['$date'] as string | number);
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, unwrapped(member, depth + 1)]));
}
