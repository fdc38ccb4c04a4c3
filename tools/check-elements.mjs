/**
 * Checks how templates use the elements of the design system. Reports `zux-` tags, properties, attributes and events that do
 * not exist, elements that nobody imports and, in Lit's templates, values of the wrong type; for the client's own Angular
 * components also inputs that do not exist. The types of events are not checked. As all types are loaded anyway, it also
 * reports Observables that nobody subscribes to. `node tools/check-elements.mjs [folder or file …]`
 */
import { readFileSync, statSync } from 'node:fs';
import { dirname, relative } from 'node:path';
import ts from 'typescript';
import { readComponents, readElements, readEvents, readRaised } from './element-classes.mjs';
import { findFiles } from './files.mjs';
import { lostStreams } from './lost-streams.mjs';

const ATTRIBUTE = /([^\s=>"'/]+)(?:\s*=\s*("[^"]*"|'[^']*'|[^\s>"']+))?/g;
const TAG = /<(zux-[\w-]+)((?:\s+|"[^"]*"|'[^']*'|[^>"'])*)>/g;
const COMPONENT = /<(app-[\w-]+)((?:\s+|"[^"]*"|'[^']*'|[^>"'])*)>/g;
const GLOBAL_ATTRIBUTE =
  /^(aria-.*|data-.*|class|dir|draggable|exportparts|hidden|id|inert|lang|part|role|slot|style|tabindex|title|key)$/;
/** Stands in the text of a Lit template for the expression with this index. */
const hole = (index) => `\ue000${index}\ue000`;

const asked = process.argv.slice(2);
const inFolder = (path) => (statSync(path).isDirectory() ? findFiles(path, /(?<!\.d)\.(ts|html)$/) : [path]);
const files = (asked.length ? asked : ['src']).flatMap(inFolder);

const { options } = ts.parseJsonConfigFileContent(ts.readConfigFile('tsconfig.json', ts.sys.readFile).config, ts.sys, '.');
const isComponent = (path) => readFileSync(path, 'utf8').includes('@Component(');
const sources = new Set([
  ...files.filter((path) => path.endsWith('.ts')),
  ...findFiles('src', /\/zux-[\w-]+\.ts$/),
  ...findFiles('src', /(?<!\.d|\.spec|\.examples)\.ts$/).filter(isComponent),
]);
const program = ts.createProgram([...sources], { ...options, noEmit: true });
const checker = program.getTypeChecker();
const elements = readElements(program);
const components = readComponents(program);
const events = readEvents(program);
const raised = readRaised(program);
/** The selectors of the client's directives, which add inputs of their own to the elements on which they stand. */
const directives = findFiles('src', /\.directive\.ts$/).flatMap(
  (path) => readFileSync(path, 'utf8').match(/(?<=selector: '\[)[\w-]+/g) ?? [],
);
const problems = [];

/**
 * Reports events of an element to which nobody listens: a press would do nothing. Examples and specs only show what they are
 * about.
 */
function checkHeard(tag, names, attributes, report, index, path) {
  if (/\.(spec|examples)\.ts$|\/(testing|workshop)\//.test(path)) return;
  const heard = Array.from(attributes.matchAll(/[@(]([\w-]+)\)?\s*=/g), ([, name]) => name);
  for (const name of names) if (!heard.includes(name)) report(`<${tag}> raises "${name}", and nobody listens`, index);
}

/**
 * Checks all `zux-` elements of a template. `code` is the code that should import them. `expressions` are those of a Lit
 * template; Angular's templates have none, so only names are checked there.
 */
function checkTemplate(template, code, report, path, expressions) {
  for (const { 1: tag, 2: attributes, index } of template.matchAll(TAG)) {
    const element = elements.get(tag);
    if (!element) {
      report(`There is no element <${tag}>`, index);
      continue;
    }
    const loads = new RegExp(`^import (?!type)[^;]*/${tag}'|\\('${tag}'`, 'm');
    if (!loads.test(code)) report(`<${tag}> is not imported`, index);
    for (const [, name, value] of attributes.matchAll(ATTRIBUTE)) {
      const problem = expressions ? checkLit(element, name, value, expressions) : checkAngular(element, name);
      if (problem) report(`<${tag}> ${problem}`, index);
    }
    checkHeard(tag, raised.get(tag) ?? [], attributes, report, index, path);
  }
}

/** Reports `$any()` in templates. All strings of the code are checked, as templates that several components share are constants. */
function checkCasts(template, report) {
  for (const { index } of template.matchAll(/\$any\(/g))
    report('$any() hides mistakes: name the type where the value comes from, that of an event beside its element', index);
}

/** Reports inputs such as `[settings]` that the Angular component does not have, and outputs to which nobody listens. */
function checkComponents(template, report, path) {
  for (const { 1: tag, 2: attributes, index } of template.matchAll(COMPONENT)) {
    const { inputs, outputs = [] } = components.get(tag) ?? {};
    checkHeard(tag, outputs, attributes, report, index, path);
    for (const [, name] of inputs ? attributes.matchAll(ATTRIBUTE) : []) {
      const input = /^\[\(?([\w-]+)\)?\]$/.exec(name)?.[1];
      if (input && !inputs.has(input) && !GLOBAL_ATTRIBUTE.test(input) && !directives.includes(input))
        report(`<${tag}> has no input "${input}"`, index);
    }
  }
}

const noProperty = (element, name) => !checker.getPropertyOfType(element.type, name) && `has no property "${name}"`;
const noEvent = (name) => !events.has(name) && `raises no event "${name}"`;
const noAttribute = (element, name) =>
  !GLOBAL_ATTRIBUTE.test(name) && !element.attributes.has(name.toLowerCase()) && `has no attribute "${name}"`;

function checkLit(element, name, value = '', expressions) {
  const bound = expressions[/^["']?\ue000(\d+)\ue000["']?$/.exec(value)?.[1]];
  if (name.startsWith('\ue000')) return false;
  if (name.startsWith('@')) return noEvent(name.slice(1));
  if (name.startsWith('?')) return noAttribute(element, name.slice(1));
  if (!name.startsWith('.'))
    return noAttribute(element, name) || wrongText(element.attributes.get(name.toLowerCase()), name, value);
  const property = checker.getPropertyOfType(element.type, name.slice(1));
  return property ? wrongType(checker.getTypeOfSymbol(property), name.slice(1), bound) : noProperty(element, name.slice(1));
}

/** `live(value)` hands on its value, but compares it with what the element has now. */
const valueOf = (expression) =>
  expression && ts.isCallExpression(expression) && expression.expression.getText() === 'live'
    ? expression.arguments[0]
    : expression;

function wrongType(wanted, name, expression) {
  const given = expression && checker.getTypeAtLocation(valueOf(expression));
  if (!given || checker.isTypeAssignableTo(given, wanted)) return false;
  return `takes ${checker.typeToString(wanted)} as "${name}", not ${checker.typeToString(given)}`;
}

/** Reports a fixed text such as `size="huge"` that is not among the values of the property's type. */
function wrongText(wanted, name, value) {
  const values = wanted?.isUnion() ? wanted.types.filter((type) => type.isStringLiteral()).map((type) => type.value) : [];
  const text = value.replace(/^["']|["']$/g, '');
  const open = !values.length || wanted.types.some((type) => type.flags & (ts.TypeFlags.String | ts.TypeFlags.Number));
  return !open && !text.includes('\ue000') && !values.includes(text) && `takes no "${text}" as "${name}"`;
}

function checkAngular(element, name) {
  const [, opening, binding] = /^([[(]*)([^\])]*)/.exec(name);
  if (/^[*#@]/.test(name) || /^(attr|class|style)\./.test(binding) || directives.includes(binding)) return false;
  if (opening === '(') return noEvent(binding);
  return opening ? noProperty(element, binding) : noAttribute(element, name);
}

function checkCode(file) {
  const reportAt = (position, problem) =>
    problems.push(`${relative('.', file.fileName)}:${file.getLineAndCharacterOfPosition(position).line + 1} ${problem}`);
  const visit = (node) => {
    if (ts.isTaggedTemplateExpression(node) && node.tag.getText() === 'html') {
      const { head = node.template, templateSpans: spans = [] } = node.template;
      const parts = [head, ...spans.map((span) => span.literal)];
      const text = parts.map((part, index) => (index ? hole(index - 1) : '') + part.text).join('');
      const report = (problem, index) => {
        const before = text.slice(0, index).split(/\ue000\d+\ue000/);
        reportAt(parts[before.length - 1].getStart() + 1 + before.at(-1).length, problem);
      };
      checkTemplate(
        text,
        file.text,
        report,
        file.fileName,
        spans.map((span) => span.expression),
      );
    }
    if (ts.isStringLiteralLike(node)) checkCasts(node.text, (problem, index) => reportAt(node.getStart() + index, problem));
    if (ts.isPropertyAssignment(node) && node.name.getText() === 'template' && ts.isStringLiteralLike(node.initializer)) {
      const report = (problem, index) => reportAt(node.initializer.getStart() + index, problem);
      checkTemplate(node.initializer.text, file.text, report, file.fileName);
      checkComponents(node.initializer.text, report, file.fileName);
    }
    ts.forEachChild(node, visit);
  };
  visit(file);
  for (const call of lostStreams(file, checker))
    reportAt(call.getStart(), 'Nobody subscribes to this Observable: it does nothing');
}

for (const path of files) {
  if (path.endsWith('.ts')) {
    checkCode(program.getSourceFile(path));
    continue;
  }
  const template = readFileSync(path, 'utf8');
  // The elements may be imported by any code file of the folder: by the component, or by the page that it extends.
  const code = findFiles(dirname(path), /\.ts$/).map((file) => readFileSync(file, 'utf8'));
  const report = (problem, index) => problems.push(`${path}:${template.slice(0, index).split('\n').length} ${problem}`);
  checkTemplate(template, code.join('\n'), report, path);
  checkCasts(template, report);
  checkComponents(template, report, path);
}
if (problems.length) {
  console.error(problems.join('\n'));
  process.exit(1);
}
