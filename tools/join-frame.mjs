/**
 * Joins what is needed together into one file each. The builder parts code by who may ask for it, which leaves more than a
 * hundred small files that wait for each other. Runs between `ng build` and the budgets.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rolldown } from 'rolldown';
import { findFiles } from './files.mjs';

const below = (folder, ...names) => names.map((name) => `${folder}/${name}.ts`);

/** By name: what is asked for at once. What it imports comes along, unless it belongs to an earlier one. */
const PARTS = {
  /** After every login, in both layouts. */
  frame: [
    ...['src/features.ts', 'src/models/index.ts', '.generated/icons.ts', '.generated/elements.ts'],
    ...below('src/core/data', 'broker.service', 'broker-parts'),
    ...below('src/core/services', 'push.service', 'custom-models.service', 'chat/pubnub.service', 'missions/mission-markers'),
    ...below('src/core/ui', 'dialog.service'),
    ...below('src/design-system/foundation/components', 'zux-ion-scroll', 'render-button'),
    ...below('src/design-system/foundation/fields', 'zux-field', 'user-markup'),
    ...below('src/design-system/foundation/helpers', 'media-url', 'files', 'markup', 'caret', 'keyboard', 'svg-injector'),
    ...below(
      'src/design-system/foundation/overlays',
      'presenters',
      'pan',
      'zux-ion-modal-controller',
      'zux-ion-toast-controller',
    ),
    ...below('src/design-system/widgets', 'zux-img', 'zux-tag', 'zux-avatar', 'zux-badge', 'zux-truncate', 'zux-ion-content'),
    ...below(
      'src/design-system/widgets',
      'menus/current-color',
      'zux-header',
      'zux-navbar',
      'zux-tooltip',
      'overlays/zux-context-menu',
    ),
    ...below('src/features', 'missions/submission/waiting-count', 'chat/people.flows'),
    ...below('src/shell/account', 'app-update-banner.component'),
    ...below('src/shell/frame', 'base-menu.page', 'frame-banners.component', 'badges.flows', 'walkthrough.flows'),
    ...below('src/shell/frame/sync', 'translation.flows', 'upload.flows', 'database.flows'),
    ...below('src/shell/pages', 'base.page', 'page-header.component', 'icon-button.component'),
  ],
  lists: [
    ...below('src/shell/grid', 'app-grid.component'),
    ...below('src/design-system/cards', 'zux-entity', 'list/zux-card-list', 'placeholder/zux-card-placeholder'),
    ...below(
      'src/design-system/widgets',
      'overlays/zux-empty-state',
      'lists/zux-ion-refresher',
      'lists/zux-ion-refresher-content',
    ),
  ],
  web: below('src/shell/frame', 'menu.web'),
  phone: below('src/shell/frame', 'menu.mobile'),
  /** With all widgets that somebody may have chosen. */
  home: [...below('src/features/home', 'home.mobile'), ...findFiles('src/features', /\/home\/[\w-]+-grid\.component\.ts$/)],
};

/** What so many parts of the client import belongs to the frame, whatever it is: none of them should bring the lists for it. */
const COMMON = 70;

const folder = 'dist/client';
const { inputs, outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const main = Object.keys(outputs).find((file) => outputs[file].entryPoint === 'src/main.ts');

/** The files of a part, and all that they import at once. */
function sourcesOf(roots) {
  const missing = roots.filter((path) => !inputs[path]);
  if (missing.length) throw new Error(`The client lacks files that tools/join-frame.mjs names: ${missing.join(', ')}`);
  const sources = new Set(roots);
  // A set grows while it is walked through.
  for (const path of sources) {
    for (const { path: next, kind } of inputs[path]?.imports ?? []) if (kind === 'import-statement') sources.add(next);
  }
  return sources;
}

/** By file: how many parts of the client that load by themselves need it. */
const importers = new Map();
const importsOf = (file, wanted) => (outputs[file]?.imports ?? []).flatMap(({ path, kind }) => (kind === wanted ? path : []));
for (const entry of new Set(Object.keys(outputs).flatMap((file) => importsOf(file, 'dynamic-import')))) {
  const needed = new Set([entry]);
  for (const file of needed) for (const next of importsOf(file, 'import-statement')) needed.add(next);
  for (const file of needed) importers.set(file, (importers.get(file) ?? 0) + 1);
}

const parts = Object.entries(PARTS).map(([name, roots]) => [name, sourcesOf(roots)]);

/** The first part to which all that a file is made of belongs. */
function partOf(file) {
  const sources = Object.keys(outputs[file]?.inputs ?? {});
  if (file === main || !sources.length) return undefined;
  if (importers.get(file) >= COMMON) return 'frame';
  return parts.find(([, members]) => sources.every((path) => members.has(path)))?.[0];
}
const groups = Object.keys(PARTS).map((name) => ({ name, test: (file) => partOf(file) === name }));

const used = new Set();
const builtClient = {
  name: 'built-client',
  resolveId(source) {
    const file = source.replace(/^\.\//, '');
    return outputs[file] ? file : { id: source, external: true };
  },
  load(file) {
    used.add(file);
    return readFileSync(`${folder}/${file}`, 'utf8');
  },
};
const bundle = await rolldown({ input: main, preserveEntrySignatures: 'allow-extension', plugins: [builtClient] });
const { output } = await bundle.generate({
  // Names that several files shared can be short now.
  minify: true,
  entryFileNames: 'main-[hash].js',
  chunkFileNames: ({ name }) => `${name in PARTS ? name : 'chunk'}-[hash].js`,
  // What the login shares with the frame stays with the login.
  codeSplitting: { includeDependenciesRecursively: false, groups },
});
await bundle.close();

/** The same account of each file as the builder gives. */
const joined = {};
for (const { fileName, code, moduleIds, imports, dynamicImports, facadeModuleId } of output) {
  const link = (kind) => (path) => ({ path, kind });
  joined[fileName] = {
    bytes: Buffer.byteLength(code),
    inputs: Object.assign({}, ...moduleIds.map((file) => outputs[file]?.inputs)),
    imports: [...imports.map(link('import-statement')), ...dynamicImports.map(link('dynamic-import'))],
    exports: [],
    ...(facadeModuleId && { entryPoint: outputs[facadeModuleId]?.entryPoint }),
  };
}
for (const file of used) {
  rmSync(`${folder}/${file}`);
  delete outputs[file];
}
for (const { fileName, code } of output) writeFileSync(`${folder}/${fileName}`, code);
writeFileSync(`${folder}/stats.json`, JSON.stringify({ inputs, outputs: { ...outputs, ...joined } }));

const index = readFileSync(`${folder}/index.html`, 'utf8');
const start = output.find(({ isEntry }) => isEntry);
// They come beside the start instead of after it.
const needed = start.imports.map((file) => `<link rel="modulepreload" href="${file}">`).join('');
const files = Object.fromEntries(output.filter(({ name }) => name in PARTS).map(({ name, fileName }) => [name, fileName]));
const head = `${needed}<script>clientParts=${JSON.stringify(files)}</script></head>`;
writeFileSync(`${folder}/index.html`, index.replaceAll(main, start.fileName).replace('</head>', head));
