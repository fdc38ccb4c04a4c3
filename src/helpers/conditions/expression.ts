/**
 * The small language of stored conditions and formulas, such as `type == "poll" or length("group") > 0`. An expression is
 * parsed once and evaluated by the functions below; it never runs as code.
 */
import jsep, { type Expression } from 'jsep';
import { dateDifference, isDateAfter, isDateValue, type DateInput } from '../dates';
import { getAtPath, isEmptyValue } from '../objects';
import { sayOnce } from '../say-once';
import { contains } from './choices';
import { NOT_APPLICABLE } from './field-value';

jsep.addUnaryOp('not');
jsep.addBinaryOp('or', 1);
jsep.addBinaryOp('and', 2);

export interface ExpressionScope {
  /** Reads a value for functions that take a path. */
  read(path: string): unknown;
  /** Reads a value for a plain name in the expression. */
  variable(path: string): unknown;
}

type Evaluate = (scope: ExpressionScope) => unknown;

/** Null for expressions that can't be evaluated. */
const parsed = new Map<string, Evaluate | null>();

/** The result of an expression, or `fallback` when it can't be evaluated. */
export function evaluateExpression(expression: string, scope: ExpressionScope, fallback: unknown): unknown {
  const evaluate = parse(expression);
  try {
    return evaluate ? evaluate(scope) : fallback;
  } catch (error) {
    report(expression, error);
    return fallback;
  }
}

export const canEvaluate = (expression: string): boolean => parse(expression) !== null;

function parse(expression: string): Evaluate | null {
  let evaluate = parsed.get(expression);
  if (evaluate !== undefined) return evaluate;
  try {
    parsed.set(expression, (evaluate = compile(jsep(expression))));
    return evaluate;
  } catch (error) {
    report(expression, error);
    return null;
  }
}

/** Reports an expression that can't be evaluated, and never tries it again. */
function report(expression: string, error: unknown): void {
  parsed.set(expression, null);
  sayOnce(`"${expression}" cannot be evaluated: ${String(error)}`);
}

/** Reads a name from the record or from its flattened copy; a name that leads to a whole record has no value. */
export function readVariable(record: object, path: string): unknown {
  const value = Object.hasOwn(record, path) ? (record as Record<string, unknown>)[path] : getAtPath(record, path);
  return Object.prototype.toString.call(value) === '[object Object]' ? undefined : value;
}

function compile(expression: Expression): Evaluate {
  const node = expression as jsep.CoreExpression;
  switch (node.type) {
    case 'Literal': {
      const { value } = node;
      return () => value;
    }
    case 'Identifier':
    case 'MemberExpression': {
      const path = pathOf(node);
      return ({ variable }) => variable(path);
    }
    case 'UnaryExpression': {
      const operand = compile(node.argument);
      const apply = lookUp(UNARY, node.operator);
      return (scope) => apply(operand(scope));
    }
    case 'BinaryExpression': {
      const { operator } = node;
      const [first, second] = [compile(node.left), compile(node.right)];
      if (operator === 'and') return (scope) => first(scope) && second(scope);
      if (operator === 'or') return (scope) => first(scope) || second(scope);
      const apply = lookUp(BINARY, operator);
      return (scope) => apply(first(scope), second(scope));
    }
    case 'CallExpression': {
      const call = lookUp(FUNCTIONS, pathOf(node.callee));
      const operands = node.arguments.map(compile);
      return (scope) => call(scope, ...operands.map((operand) => operand(scope)));
    }
    default:
      throw new SyntaxError(`${node.type} is not part of the language`);
  }
}

function pathOf(expression: Expression): string {
  const node = expression as jsep.CoreExpression;
  if (node.type === 'Identifier') return node.name;
  if (node.type !== 'MemberExpression' || node.computed) throw new SyntaxError('a name is expected');
  return `${pathOf(node.object)}.${pathOf(node.property)}`;
}

function lookUp<T>(table: Record<string, T>, name: string): T {
  if (!Object.hasOwn(table, name)) throw new SyntaxError(`"${name}" is unknown`);
  return table[name];
}

const UNARY: Record<string, (value: unknown) => unknown> = {
  not: (value) => !value,
  '-': (value) => -numberOf(value),
  '+': (value) => numberOf(value),
};

const BINARY: Record<string, (a: unknown, b: unknown) => unknown> = {
  '==': looselyEqual,
  '!=': (a, b) => !looselyEqual(a, b),
  '<': (a, b) => compareValues(a, b) < 0,
  '<=': (a, b) => compareValues(a, b) <= 0,
  '>': (a, b) => compareValues(a, b) > 0,
  '>=': (a, b) => compareValues(a, b) >= 0,
  '+': (a, b) => numberOf(a) + numberOf(b),
  '-': (a, b) => numberOf(a) - numberOf(b),
  '*': (a, b) => numberOf(a) * numberOf(b),
  '/': (a, b) => numberOf(a) / numberOf(b),
};

const untilNow = (unit: string) => (_: ExpressionScope, date: unknown) =>
  isDateValue(date) ? dateDifference(date, new Date(), unit) : undefined;

/** All functions that expressions can call. */
const FUNCTIONS: Record<string, (scope: ExpressionScope, ...args: unknown[]) => unknown> = {
  getAttributeValue: ({ read }, path) => read(String(path)),
  contains: (_, actual, expected, operator) => contains(actual, expected, String(operator)),
  isNullOrEmpty: (_, value) => isEmptyValue(value),
  toStringAndUppercase: (_, value) => textOf(value),
  endsWith: (_, value, end) => String(value ?? '').endsWith(String(end)),
  indexOf: ({ read }, path, text) => {
    const value = read(String(path));
    return Array.isArray(value) ? value.indexOf(text) : String(value ?? '').indexOf(String(text));
  },
  length: ({ read }, path) => lengthOf(read(String(path))),
  isFuture: (_, date) => isDateAfter(date as DateInput, new Date()),
  days: untilNow('day'),
  hours: untilNow('hour'),
  minutes: untilNow('minute'),
  isOnlineURL: ({ read }, path) => /^https?:\/\//i.test(String(read(String(path)) ?? '')),
};

function lengthOf(value: unknown): number {
  if (isEmptyValue(value)) return 0;
  return Array.isArray(value) ? value.length : String(value).length;
}

/** Texts are compared without regard to upper and lower case. */
export const textOf = (value: unknown): string => String(value ?? '').toUpperCase();

/** A text counts as the number that it contains, a pair of numbers as its lower one, a missing answer as NaN. */
export function numberOf(value: unknown): number {
  if (value === NOT_APPLICABLE) return NaN;
  if (Array.isArray(value)) return typeof value[0] === 'number' ? value[0] : NaN;
  return isEmptyValue(value) || value instanceof Date ? NaN : Number(value);
}

/** True equals 1 and "3" equals 3, but an empty text is not 0. */
function looselyEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (isEmptyValue(a) || isEmptyValue(b)) return isEmptyValue(a) && isEmptyValue(b) && a !== '' && b !== '';
  if (typeof a === 'string' && typeof b === 'string') return false;
  return numberOf(a) === numberOf(b) || String(a) === String(b);
}

/** Negative when the first value is smaller; NaN, so neither smaller nor greater, unless both sides have a value. */
function compareValues(a: unknown, b: unknown): number {
  if (isEmptyValue(a) || isEmptyValue(b)) return NaN;
  if (a instanceof Date || b instanceof Date) {
    return isDateValue(a) && isDateValue(b) ? dateDifference(a, b, 'millisecond') : NaN;
  }
  if (typeof a === 'string' && typeof b === 'string') return a < b ? -1 : Number(a > b);
  return numberOf(a) - numberOf(b);
}
