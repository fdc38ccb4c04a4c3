/** Finds the keys of texts that a source file names outright; keys put together at run time are not seen. */
import ts from 'typescript';

/** Properties of fields, columns and menu entries that hold a key. */
const KEY_PROPERTIES = [
  ...['title', 'header', 'help', 'description', 'placeholder', 'message'],
  ...['acceptText', 'cancelText', 'closeButtonText'],
];
const CALL = /(^translateKey|\bpolyglot|\btranslate\.get)$/;

export function findTextKeys(path, source) {
  const texts = path.endsWith('.html') ? textsInTemplate(source) : textsInCode(path, source);
  return texts.filter((text) => /^[A-Z][A-Z0-9_]+$/.test(text));
}

/** `'SAVE' | translate` and `(isNew ? 'CREATE' : 'SAVE') | translate`. */
function textsInTemplate(source) {
  const expressions = source.match(/(?:'[^']*'|[^'{}"|])*\|\s*translate\b/g) ?? [];
  return expressions.flatMap((expression) => [...expression.matchAll(/'([^']*)'/g)].map((match) => match[1]));
}

function textsInCode(path, source) {
  const texts = [];
  const visit = (node) => {
    if (ts.isCallExpression(node) && CALL.test(node.expression.getText())) texts.push(...literals(node.arguments[0]));
    if (ts.isPropertyAssignment(node) && KEY_PROPERTIES.includes(node.name.getText())) texts.push(...literals(node.initializer));
    if (ts.isPropertyAssignment(node) && node.name.getText() === 'template') {
      texts.push(...textsInTemplate(node.initializer.getText()));
    }
    if (ts.isPropertyDeclaration(node)) texts.push(...defaultTitle(node));
    ts.forEachChild(node, visit);
  };
  visit(ts.createSourceFile(path, source, ts.ScriptTarget.Latest, true));
  return texts;
}

/** The texts that an expression may give: 'A', `isNew ? 'A' : 'B'`, `title ?? 'A'`. */
function literals(node) {
  if (!node) return [];
  if (ts.isStringLiteralLike(node)) return [node.text];
  if (ts.isParenthesizedExpression(node)) return literals(node.expression);
  if (ts.isConditionalExpression(node)) return [...literals(node.whenTrue), ...literals(node.whenFalse)];
  if (ts.isBinaryExpression(node) && ['||', '??'].includes(node.operatorToken.getText())) {
    return [...literals(node.left), ...literals(node.right)];
  }
  return [];
}

/** A model's field without a title is labelled by its name in upper case. */
function defaultTitle(property) {
  const field = ts.getDecorators(property)?.find(({ expression }) => /^Field\(/.test(expression.getText()));
  const options = field?.expression.arguments.find(ts.isObjectLiteralExpression)?.properties ?? [];
  const given = options.map((option) => option.name?.getText());
  return !field || ['title', 'name', 'hideLabel'].some((name) => given.includes(name))
    ? []
    : [property.name.getText().toUpperCase()];
}
