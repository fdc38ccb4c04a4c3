/**
 * Reads an expression once for all records of a stage. All that it works out, it pays for here: whatever an operator looks at and makes is
 * counted, so that no long list or text is made unseen.
 */
import { resolve as valueAt } from 'mingo/util';
import { invalid } from '../http/errors';
import { countMade, spend } from './budget';
import { OPERATORS } from './expressions';
import type { Options, Row } from './library';
import { listOf } from './operators';
import { isObject, splitPath } from './paths';

export type ValueOf = (row: Row) => unknown;
/** What expressions may name with "$$". */
type Scope = Pick<Options, 'variables'>;

/** A variable that holds another value for each entry of a list. */
class Entry {
  /**
   * Set just before a compiled part runs and read by the function from variableOf, so one compiled
   * part serves all entries.
   */
  value: unknown;
}

/** Working out one of the operators here takes less than a step. */
const [STEP, PARTS] = [1 / 8, 64];

/**
 * An empty text counts as true here, unlike in JavaScript; 0, NaN, null and missing values stay
 * false.
 */
export const isTrue = (value: unknown): boolean => Boolean(value) || value === '';

const recordOf = (operand: unknown, name: string): Row => {
  if (!isObject(operand)) throw invalid(`"${name}" takes a record`);
  return operand;
};

/** These operators only work out the parts that they need, or some for each entry of a list. */
const BRANCHES: Record<string, (operand: unknown, scope: Scope) => ValueOf> = {
  $and: (operand, scope) => {
    const parts = listOf(operand, '$and').map((part) => compile(part, scope));
    return (row) => parts.every((part) => isTrue(part(row)));
  },
  $or: (operand, scope) => {
    const parts = listOf(operand, '$or').map((part) => compile(part, scope));
    return (row) => parts.some((part) => isTrue(part(row)));
  },
  $ifNull: (operand, scope) => {
    const parts = listOf(operand, '$ifNull').map((part) => compile(part, scope));
    return (row) => {
      let value: unknown;
      // Missing becomes null, so either one moves on to the next part, while 0, false and an empty
      // text end the search.
      for (const part of parts) if ((value = part(row) ?? null) !== null) break;
      return value;
    };
  },
  $cond: (operand, scope) => {
    const [condition, then, otherwise] = isObject(operand)
      ? [operand['if'], operand['then'], operand['else']]
      : listOf(operand, '$cond');
    return choice([[condition, then]], otherwise, scope);
  },
  $switch: (operand, scope) => {
    const { branches, default: otherwise } = recordOf(operand, '$switch');
    const cases = listOf(branches, '$switch').map((branch) => recordOf(branch, '$switch'));
    return choice(cases.map((branch) => [branch['case'], branch['then']]), otherwise, scope); // prettier-ignore
  },
  $filter: (operand, scope) => {
    const { limit = Infinity } = recordOf(operand, '$filter');
    return forEach(operand, 'cond', scope, (entries, work) => {
      const kept: unknown[] = [];
      // push answers the new length: with a limit of 2, the second entry kept gives 2 >= 2, and
      // the rest of the list is not looked at.
      for (const entry of entries) if (isTrue(work(entry)) && kept.push(entry) >= Number(limit)) break;
      return countMade(kept);
    });
  },
  $map: (operand, scope) => forEach(operand, 'in', scope, (entries, work) => countMade(entries.map(work))),
  $reduce: (operand, scope) => {
    // Holds the sum, while forEach adds another Entry for the list's own entry. The initial value
    // is compiled in the outer scope, so it sees neither. With input [1, 2, 3], start 0 and an
    // "in" that adds "$$value" and "$$this", the sum goes 1, 3, 6; an empty list gives the initial
    // value.
    const value = new Entry();
    const start = compile(recordOf(operand, '$reduce')['initialValue'], scope);
    return forEach(operand, 'in', { variables: { ...scope.variables, value } }, (entries, work, row) => {
      let sum = start(row);
      for (const entry of entries) {
        value.value = sum;
        sum = work(entry);
      }
      return sum;
    });
  },
};

/**
 * Compiles all cases at once, but for a row it works out the conditions in order and only the
 * result of the first true one.
 */
function choice(cases: unknown[][], otherwise: unknown, scope: Scope): ValueOf {
  const parts = cases.map(([condition, then]) => [compile(condition, scope), compile(then, scope)] as const);
  const last = compile(otherwise, scope);
  return (row) => {
    for (const [condition, then] of parts) if (isTrue(condition(row))) return then(row);
    return last(row);
  };
}

function forEach(
  operand: unknown,
  part: 'cond' | 'in',
  scope: Scope,
  gather: (entries: unknown[], work: (entry: unknown) => unknown, row: Row) => unknown,
): ValueOf {
  const { input, as = 'this', [part]: expression } = recordOf(operand, part);
  const entry = new Entry();
  // The input is compiled in the outer scope; only the other part can name the entry. An inner
  // list with the same name, such as the default "this", hides the outer one.
  const [listIn, work] = [compile(input, scope), compile(expression, { variables: { ...scope.variables, [String(as)]: entry } })];
  return (row) => {
    const list = listIn(row);
    const workFor = (value: unknown): unknown => {
      spend(STEP);
      entry.value = value;
      return work(row);
    };
    return Array.isArray(list) ? gather(list, workFor, row) : null;
  };
}

/** Whether a value is the same for all rows. */
function isPlain(value: unknown): boolean {
  if (typeof value === 'string') return !value.startsWith('$');
  if (Array.isArray(value)) return value.every(isPlain);
  return !isObject(value) || Object.entries(value).every(([name, part]) => !name.startsWith('$') && isPlain(part));
}

/** An expression that nobody can work out spoils only the rows that come to it. */
const never = (message: string): ValueOf => {
  return () => {
    throw invalid(message);
  };
};

export function compile(expression: unknown, scope: Scope): ValueOf {
  // Must come first: what gets past it is a text that starts with "$", or a list or record with
  // something to work out, as the cast below needs. Each row gets the same value, not a copy.
  if (isPlain(expression)) return () => expression;
  if (typeof expression === 'string')
    return expression.startsWith('$$') ? variableOf(expression.slice(2), scope) : fieldOf(expression.slice(1));
  const names = Object.keys(expression as Row);
  const [name = ''] = names;
  if (Array.isArray(expression) || !name.startsWith('$')) {
    const valueOf = gathering(expression, scope);
    return (row) => countMade(valueOf(row));
  }
  if (names.length > 1) return never('An expression has a single operator');
  const operand = (expression as Row)[name];
  if (name === '$literal') return () => operand;
  // A list of 16 operands costs 1/8 + 16/64 = 0.375 steps for each row.
  const steps = STEP + (Array.isArray(operand) ? operand.length / PARTS : 0);
  const branch = Object.hasOwn(BRANCHES, name) && BRANCHES[name]!(operand, scope);
  if (branch) {
    return (row) => {
      spend(steps);
      return branch(row);
    };
  }
  if (!Object.hasOwn(OPERATORS, name)) return never(`There is no operator "${name}"`);
  const [operator, given] = [OPERATORS[name]!, gathering(operand, scope)];
  const isList = Array.isArray(operand);
  if (isPlain(operand)) {
    let known: { value: unknown } | undefined;
    // Worked out when the first row comes, then kept for the others. The record around the value
    // lets a null or missing result count as known too.
    return () => (known ??= { value: countMade(operator(operand, isList)) }).value;
  }
  return (row) => {
    spend(steps);
    return countMade(operator(given(row), isList));
  };
}

/** A list or record of expressions is made anew for each row. What an operator is given is let go at once. */
function gathering(expression: unknown, scope: Scope): ValueOf {
  const names = isObject(expression) ? Object.keys(expression) : [];
  // compile comes here with the same expression only if it is a list or a record without an
  // operator in front, so the two cannot call each other in circles.
  if (isPlain(expression) || names[0]?.startsWith('$') || typeof expression !== 'object') return compile(expression, scope);
  const parts = Object.values(expression as Row).map((part) => compile(part, scope));
  if (Array.isArray(expression)) return (row) => parts.map((part) => part(row));
  return (row) => {
    const record: Row = {};
    for (const [at, name] of names.entries()) record[name] = parts[at]!(row);
    return record;
  };
}

function fieldOf(path: string): ValueOf {
  const keys = splitPath(path);
  const [only = ''] = keys;
  // A single key is read directly and makes nothing new. Names such as "constructor" go the longer
  // way, as row[only] would find what objects inherit.
  if (keys.length === 1 && !(only in Object.prototype)) return (row) => row[only];
  return (row) => {
    const value = valueAt(row, path);
    return Array.isArray(value) ? countMade(value as unknown[]) : value;
  };
}

function variableOf(text: string, { variables = {} }: Scope): ValueOf {
  // "$$this.user.name" gives the name "this" and the path "user.name"; without a path the value is
  // passed on as it is.
  const [name = '', ...below] = splitPath(text);
  const path = below.join('.');
  const within = (value: unknown): unknown => (path ? countMade(valueAt(value as Row, path)) : value);
  if (Object.hasOwn(variables, name)) {
    const value: unknown = variables[name];
    // The value of an Entry changes between calls, so it is read at each call; other variables are
    // the same for all rows.
    return value instanceof Entry ? () => within(value.value) : () => within(value);
  }
  if (name === 'ROOT' || name === 'CURRENT') return within;
  if (name === 'NOW') return () => new Date();
  return name === 'REMOVE' ? () => undefined : never(`There is no variable "${name}"`);
}
