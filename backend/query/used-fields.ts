/** Which fields of its records a pipeline uses. A chart of a whole year goes through more records than fit into the memory. */
import { isObject } from './paths';

/** The stages whose rows hold nothing but what they name. */
const makesAnew = (stage: Record<string, unknown>): boolean =>
  '$group' in stage || '$count' in stage || (isObject(stage['$project']) && Object.values(stage['$project']).includes(1));

/** The names of the fields; nothing where whole records are answered. */
export function usedFields(pipeline: unknown): Set<string> | undefined {
  const stages = Array.isArray(pipeline) ? pipeline.filter(isObject) : [];
  const end = stages.findIndex(makesAnew);
  const names = new Set<string>(['_id']);
  const gather = (value: unknown): boolean => {
    if (typeof value === 'string') {
      if (/^\$\$(ROOT|CURRENT)/.test(value)) return false;
      names.add(value.replace(/^\$/, '').split('.')[0]!);
      return true;
    }
    if (Array.isArray(value)) return value.every(gather);
    if (!isObject(value)) return true;
    return Object.entries(value).every(([key, member]) => gather(key) && gather(member));
  };
  return end >= 0 && stages.slice(0, end + 1).every(gather) ? names : undefined;
}
