/** Reads what the elements of the design system offer to templates: the type checker finds it in their classes. */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import ts from 'typescript';

/** Maps each tag to `{type, attributes}`: the type of its class, and its attributes with the types of their properties. */
export function readElements(program) {
  const checker = program.getTypeChecker();
  const elements = new Map();
  for (const file of program.getSourceFiles()) {
    if (!/(^|\/)src\/.*\/zux-[\w-]+\.ts$/.test(file.fileName)) continue;
    for (const node of file.statements.filter(ts.isClassDeclaration)) {
      const tag = decoratorOf(node, 'customElement')?.arguments[0]?.text;
      if (!tag) continue;
      const type = checker.getTypeAtLocation(node);
      elements.set(tag, { type, attributes: attributesOf(type, checker) });
    }
  }
  return elements;
}

function attributesOf(type, checker) {
  const attributes = new Map();
  for (const member of type.getProperties()) {
    const options = member.declarations?.map((declaration) => decoratorOf(declaration, 'property')).find(Boolean)?.arguments;
    if (!options) continue;
    const given = options[0]?.properties?.find((option) => option.name?.getText() === 'attribute')?.initializer;
    if (given?.kind === ts.SyntaxKind.FalseKeyword) continue;
    attributes.set(given?.text ?? member.name.toLowerCase(), checker.getTypeOfSymbol(member));
  }
  return attributes;
}

/** Maps each tag to the events that whoever places it must listen to. Those with a `?` in `Raising` are optional. */
export function readRaised(program) {
  const checker = program.getTypeChecker();
  const raised = new Map();
  const visit = (node) => {
    const isRaising = ts.isPropertySignature(node) && node.type?.typeName?.text === 'Raising';
    if (!isRaising) return ts.forEachChild(node, visit);
    const details = checker.getTypeFromTypeNode(node.type.typeArguments[1]).getProperties();
    const needed = details.filter(({ flags }) => !(flags & ts.SymbolFlags.Optional));
    return void raised.set(
      node.name.text,
      needed.map(({ name }) => name),
    );
  };
  for (const file of program.getSourceFiles()) if (!file.isDeclarationFile && file.text.includes('Raising<')) visit(file);
  return raised;
}

/**
 * Maps the selector of each Angular component of the client to its inputs, including those of its base classes, and to the
 * outputs that its hosts must listen to. Where the comment of a component or of an output says "Listening is optional", they need not.
 */
export function readComponents(program) {
  const checker = program.getTypeChecker();
  const components = new Map();
  for (const file of program.getSourceFiles()) {
    if (file.isDeclarationFile || !file.text.includes('@Component(')) continue;
    for (const node of file.statements.filter(ts.isClassDeclaration)) {
      const options = decoratorOf(node, 'Component')?.arguments[0]?.properties ?? [];
      const selector = options.find((option) => option.name?.getText() === 'selector')?.initializer.text;
      const members = selector ? checker.getTypeAtLocation(node).getProperties() : [];
      const own = members.filter(({ declarations = [] }) => declarations.some(isInput)).map(({ name }) => name);
      const inputs = selector ? [...own, ...namedInputs(checker, node)] : own;
      const needed = isOptional(node) ? [] : members.filter(({ declarations = [] }) => declarations.some(isNeededOutput));
      if (selector) components.set(selector, { inputs: new Set(inputs), outputs: needed.map(({ name }) => name) });
    }
  }
  return components;
}

/** The inputs that the decorators of a class and of its base classes name in a list. */
function namedInputs(checker, node) {
  const options = ['Component', 'Directive'].flatMap((name) => decoratorOf(node, name)?.arguments[0]?.properties ?? []);
  const list = options.find((option) => option.name?.getText() === 'inputs')?.initializer;
  const names = list ? (checker.getIndexTypeOfType(checker.getTypeAtLocation(list), ts.IndexKind.Number)?.types ?? []) : [];
  const [base] = checker.getTypeAtLocation(node).getBaseTypes?.() ?? [];
  const above = base?.symbol?.declarations?.find(ts.isClassDeclaration);
  return [...names.map(({ value }) => value), ...(above ? namedInputs(checker, above) : [])];
}

const isOptional = (node) => ts.getJSDocCommentsAndTags(node).some((comment) => /listening is optional/i.test(comment.getText()));
const isNeededOutput = (member) => /^output\b/.test(member.initializer?.getText() ?? '') && !isOptional(member);
const isInput = (member) => Boolean(decoratorOf(member, 'Input')) || /^(input|model)\b/.test(member.initializer?.getText() ?? '');

function decoratorOf(node, name) {
  const calls = ts.canHaveDecorators(node) ? (ts.getDecorators(node) ?? []).map((decorator) => decorator.expression) : [];
  return calls.find((call) => ts.isCallExpression(call) && call.expression.getText() === name);
}

/**
 * The names of all events: those that browsers raise, and those that the code raises with `emit('…')` or announces with
 * `@fires …`.
 */
export function readEvents(program) {
  const dom = readFileSync(createRequire(import.meta.url).resolve('typescript/lib/lib.dom.d.ts'), 'utf8');
  const maps = dom.match(/interface (GlobalEventHandlers|Element|HTMLElement|HTMLMedia\w*)EventMap [^}]*}/g).join('');
  const names = [...maps.matchAll(/^ {4}"(\w+)"/gm)];
  for (const file of program.getSourceFiles()) {
    if (file.isDeclarationFile) continue;
    names.push(...file.text.matchAll(/(?:\bemit(?:<[^()]*>)?\(|new (?:Custom)?Event(?:<[^()]*>)?\(|@fires)\s*'?([\w-]+)/g));
  }
  return new Set(names.map(([, name]) => name));
}
