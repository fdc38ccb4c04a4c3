/** Reads from the source files which fields the code of client and backend writes into records. */
import { readFileSync } from 'node:fs';
import ts from 'typescript';
import { findFiles } from '../../tools/files.mjs';

export interface WrittenNames {
  file: string;
  /** Fields that get a value of their own, rather than that of the same field of another record … */
  made: ReadonlySet<string>;
  /** … and those that were copied. */
  copied: ReadonlySet<string>;
  /** All names and texts in the file. */
  words: ReadonlySet<string>;
}

/** Not counted: the demo's data is what is checked, models only declare fields, examples and specs show them, and guards remove them. */
const OTHERS = /\.(spec|examples|model|data|d)\.ts$|-guard\.ts$|^src\/(assets|workshop)\/|^backend\/(seed|testing)\//;

export const writtenNames = (): WrittenNames[] =>
  ['src', 'backend'].flatMap((folder) => findFiles(folder, /\.ts$/).filter((file) => !OTHERS.test(file)).map(namesIn)); // prettier-ignore

export function namesIn(file: string): WrittenNames {
  const source = ts.createSourceFile(file, readFileSync(file, 'utf8'), ts.ScriptTarget.Latest);
  const [made, copied, words, taken] = [new Set<string>(), new Set<string>(), new Set<string>(), new Set<string>()];
  const written: [name: string, value?: ts.Expression][] = [];
  const visit = (node: ts.Node): void => {
    if (ts.isStringLiteralLike(node) || ts.isIdentifier(node)) words.add(node.text);
    if (ts.isBindingElement(node) && ts.isIdentifier(node.name)) taken.add(node.name.text);
    if (ts.isPropertyAssignment(node) || ts.isShorthandPropertyAssignment(node) || ts.isMethodDeclaration(node)) {
      const value = ts.isPropertyAssignment(node) ? node.initializer : ts.isMethodDeclaration(node) ? undefined : node.name;
      const name = ts.isIdentifier(node.name) || ts.isStringLiteral(node.name) ? node.name.text : '';
      written.push([name, value]);
      // The name of a field that is added to a form.
      if (name === 'name' && value && ts.isStringLiteral(value)) made.add(value.text);
    }
    if (ts.isBinaryExpression(node) && /^(\?\?|\|\|)?=$/.test(ts.tokenToString(node.operatorToken.kind) ?? '')) {
      const name = memberOf(node.left);
      if (name) written.push([name, node.right]);
    }
    ts.forEachChild(node, visit);
  };
  visit(source);
  for (const [name, value] of written) {
    const isCopy = value && (ts.isIdentifier(value) ? value.text === name && taken.has(name) : memberOf(value) === name);
    (isCopy ? copied : made).add(name);
  }
  return { file, made, copied, words };
}

/** The last member of `record.name`, `record['name']` and `record.name ?? something`. */
function memberOf(node: ts.Expression): string | undefined {
  if (ts.isPropertyAccessExpression(node)) return node.name.text;
  if (ts.isElementAccessExpression(node) && ts.isStringLiteral(node.argumentExpression)) return node.argumentExpression.text;
  if (ts.isNonNullExpression(node) || ts.isAsExpression(node) || ts.isParenthesizedExpression(node))
    return memberOf(node.expression);
  const isDefaulted = ts.isBinaryExpression(node) && node.operatorToken.kind === ts.SyntaxKind.QuestionQuestionToken;
  return isDefaulted ? memberOf(node.left) : undefined;
}
