/** Finds the keys of texts that a source file contains literally. Keys that the code puts together while it runs are not found. */
import ts from 'typescript';

/** The properties of fields, columns and menu entries whose value is a key. */
const KEY_PROPERTIES = [
  ...['title', 'header', 'help', 'description', 'placeholder', 'message'],
  ...['acceptText', 'cancelText', 'closeButtonText'],
];
const CALL = /(^translateKey|\bpolyglot|\btranslate\.get)$/;

export function findTextKeys(path, source) {
  const texts = path.endsWith('.html') ? textsInTemplate(source) : textsInCode(path, source);
  return texts.filter((text) => /^[A-Z][A-Z0-9_]+$/.test(text));
}

/** Finds the keys in templates such as `text="SAVE"`, `'SAVE' | translate` and `(isNew ? 'CREATE' : 'SAVE') | translate`. */
function textsInTemplate(source) {
  const expressions = source.match(/\stext="[^"]*"|(?:'[^']*'|[^'{}"|])*\|\s*translate\b/g) ?? [];
  return expressions.flatMap((expression) => [...expression.matchAll(/(['"])(.*?)\1/g)].map((match) => match[2]));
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

/** The texts that an expression can result in: of 'A', `isNew ? 'A' : 'B'` and `title ?? 'A'`. */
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

/** The key that labels a model's field without a title: the field's name in upper case. */
function defaultTitle(property) {
  const field = ts.getDecorators(property)?.find(({ expression }) => /^Field\(/.test(expression.getText()));
  const options = field?.expression.arguments.find(ts.isObjectLiteralExpression)?.properties ?? [];
  const given = options.map((option) => option.name?.getText());
  return !field || ['title', 'name', 'hideLabel'].some((name) => given.includes(name))
    ? []
    : [property.name.getText().toUpperCase()];
}
