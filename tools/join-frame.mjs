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
  /** What the first screen of customers, who have a weak network and no account, shares with all others. */
  visitor: ['src/shell/viewer/viewer.page.ts', 'src/features/queue/customer/open-queue.ts'],
  /** After every login, in both layouts. */
  frame: [
    ...['src/features.ts', 'src/models/index.ts', '.generated/icons.ts', '.generated/elements.ts'],
    ...below('src/core/data', 'broker.service', 'broker-parts'),
    ...below('src/core/services', 'push.service', 'custom-models.service', 'chat/pubnub.service', 'missions/mission-markers'),
    ...below('src/core/ui', 'dialog.service'),
    ...below('src/design-system/foundation/components', 'zux-ion-scroll', 'render-button'),
    ...below('src/design-system/foundation/fields', 'zux-field', 'user-markup'),
    ...below(
      'src/design-system/foundation/helpers',
      'media-url',
      'files',
      'markup',
      'caret',
      'keyboard',
      'svg-injector',
      'role-name',
    ),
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
      'tabs/zux-tabs',
    ),
    ...below(
      'src/features',
      'missions/submission/waiting-count',
      'learning/lessons/waiting-lessons',
      'queue/waiting-steps',
      'chat/people.flows',
    ),
    ...below('src/shell/account', 'app-update-banner.component'),
    ...below('src/shell/frame', 'base-menu.page', 'frame-banners.component', 'badges.flows', 'walkthrough.flows'),
    ...below('src/shell/frame/sync', 'translation.flows', 'upload.flows', 'database.flows'),
    ...below('src/shell/dialogs', 'kept-forms'),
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
  phone: [
    ...below('src/shell/frame', 'menu.mobile'),
    ...below('src/shell/account', 'device.flows'),
    ...below('src/design-system/widgets/overlays', 'zux-progress-bar', 'zux-toast'),
  ],
  /** With all widgets that somebody may have chosen. */
  home: [...below('src/features/home', 'home.mobile'), ...findFiles('src/features', /\/home\/[\w-]+-grid\.component\.ts$/)],
  /** Where head office begins. */
  desk: below('src/features/analytics/home', 'home-analytics.page'),
  /** What opens over a page. It comes once the first one stands. */
  over: [
    ...below(
      'src/design-system/foundation/overlays',
      'zux-ion-modal',
      'zux-ion-alert-controller',
      'zux-action-sheet-controller',
      'zux-action-sheet',
    ),
    ...below('src/design-system/widgets/overlays', 'zux-alert', 'zux-context-menu-dialog', 'zux-modal', 'zux-card-header'),
    ...below('src/shell', 'dialogs/grid-dialog.flows', 'utils/outcome.flows', 'frame/user-refresh', 'frame/session-end.flows'),
  ],
  /** Where the way out is, also without a network. */
  account: below('src/shell', 'account/profile.page', 'frame/more.page'),
  /** What a store has on its first page below the missions, and what the phone keeps at hand. */
  store: [
    ...below('src/features/queue', 'queue-summary.component'),
    ...below('src/features/chat', 'chat-wizard.component', 'shell-chat.flows', 'calls/call.flows'),
    ...below('src/features/stores/home', 'insights-widget.component', 'store-figures.component'),
    ...below('src/features/custom-apps', 'tile.flows', 'custom-page.component'),
    ...below('src/design-system/cards', 'other-cards', 'small/zux-card-cell', 'media/zux-card-sticky'),
    ...below('src/shell/menus', 'create-menu.flows'),
  ],
  /** A mission with its form. */
  mission: [
    ...below('src/features/missions', 'mission.flows', 'supply.flows', 'pages/index'),
    ...below('src/shell/comments', 'comments.page'),
  ],
};

/** What such a share of the client's parts imports belongs to the frame, whatever it is: none of them should bring the lists for it. */
const COMMON = 1 / 5;

const folder = process.argv[2] ?? 'dist/client';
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
const entries = new Set(Object.keys(outputs).flatMap((file) => importsOf(file, 'dynamic-import')));
for (const entry of entries) {
  const needed = new Set([entry]);
  for (const file of needed) for (const next of importsOf(file, 'import-statement')) needed.add(next);
  for (const file of needed) importers.set(file, (importers.get(file) ?? 0) + 1);
}

/** Nobody else loads these. */
const OF_VISITORS = /^src\/(features\/queue\/customer|design-system\/queue|shell\/viewer)\//;

const parts = Object.entries(PARTS).map(([name, roots]) => [name, sourcesOf(roots)]);

/** The first part to which all that a file is made of belongs. */
function partOf(file) {
  const sources = Object.keys(outputs[file]?.inputs ?? {});
  if (file === main || !sources.length) return undefined;
  if (sources.some((path) => OF_VISITORS.test(path))) return undefined;
  if (sources.every((path) => parts[0][1].has(path))) return 'visitor';
  if (importers.get(file) > entries.size * COMMON) return 'frame';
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
  // The server knows by them what never changes.
  hashCharacters: 'base36',
  // What the login shares with the frame stays with the login.
  codeSplitting: { includeDependenciesRecursively: false, groups },
});
await bundle.close();

const importsOfOutput = new Map(output.map(({ fileName, imports }) => [fileName, imports]));
/** A file, and all that it brings along. */
function withImports(fileName) {
  const files = new Set([fileName]);
  for (const file of files) for (const next of importsOfOutput.get(file) ?? []) files.add(next);
  return files;
}

/**
 * Where somebody asks for one module of a file, the bundler puts another file between, which only names it: a way to the
 * server and back for a line of code. Whoever asks goes straight to the file that has it, unless the one between brings more.
 */
const NAMING = /^(?:import"[^"]+";)*import\{([^}]+)\}from"\.\/([^"]+)";(?:import"[^"]+";)*export\{([^}]+)\};?\s*$/;
const ASKING = /import\(([`"])\.\/([\w-]+\.js)\1\)/g;
const pairsOf = (names) => names.split(',').map((name) => name.split(' as '));
const between = new Map();
const atStart = withImports(output.find(({ isEntry }) => isEntry).fileName);
for (const { fileName, code, imports, isDynamicEntry } of output) {
  const [, imported, file, exported] = (isDynamicEntry && NAMING.exec(code)) || [];
  if (!file) continue;
  const brought = withImports(file);
  if (!imports.every((next) => brought.has(next) || atStart.has(next))) continue;
  const origins = new Map(pairsOf(imported).map(([name, local = name]) => [local, name]));
  const members = pairsOf(exported).map(([local, name = local]) => `${name}:e.${origins.get(local)}`);
  between.set(fileName, { file, members });
}
const straight = (asked, _, name) => {
  const { file, members } = between.get(name) ?? {};
  return file ? `import(\`./${file}\`).then(e=>({${members}}))` : asked;
};
/**
 * Browsers read a function when it is first called, which holds up a slow phone for a second at each start. Of what nearly
 * everybody needs they read all while it comes, beside the page.
 */
const AT_ONCE = '//# allFunctionsCalledOnLoad\n';
/** Browsers answer whoever asks again for a file that is there only after all that waits already, drawing included. */
const partFiles = new Set(output.flatMap(({ name, fileName }) => (name in PARTS ? fileName : [])));
const keptPart = (asked, _, name) => (partFiles.has(name) ? `clientPart(\`./${name}\`)` : asked);
const KEEP_PARTS = `{const kept={};clientPart=(name)=>kept[name]??=import(name).catch((error)=>{delete kept[name];throw error})}`;
const chunks = output
  .filter(({ fileName }) => !between.has(fileName))
  .map(({ fileName, name, code, isEntry, moduleIds, imports, dynamicImports, facadeModuleId }) => ({
    fileName,
    name,
    isEntry,
    moduleIds,
    imports,
    facadeModuleId,
    code: (name in PARTS || atStart.has(fileName) ? AT_ONCE : '') + code.replace(ASKING, straight).replace(ASKING, keptPart),
    dynamicImports: dynamicImports.map((file) => between.get(file)?.file ?? file),
  }));

const lost = chunks.filter(({ code }) => [...between.keys()].some((file) => code.includes(file)));
if (lost.length) throw new Error(`Files ask for others that are gone: ${lost.map(({ fileName }) => fileName).join(', ')}`);

/** The same account of each file as the builder gives. */
const joined = {};
for (const { fileName, code, moduleIds, imports, dynamicImports, facadeModuleId } of chunks) {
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
for (const { fileName, code } of chunks) writeFileSync(`${folder}/${fileName}`, code);
writeFileSync(`${folder}/stats.json`, JSON.stringify({ inputs, outputs: { ...outputs, ...joined } }));

const index = readFileSync(`${folder}/index.html`, 'utf8');
const start = chunks.find(({ isEntry }) => isEntry);
// They come beside the start instead of after it.
const needed = start.imports.map((file) => `<link rel="modulepreload" href="${file}">`).join('');
const files = Object.fromEntries(chunks.filter(({ name }) => name in PARTS).map(({ name, fileName }) => [name, fileName]));
/** Whoever is in needs these next, and the browser reads them while the start runs. */
const next = JSON.stringify([files.frame, files.visitor]);
const readNext = `if(JSON.parse(localStorage.getItem('session.token')))for(const href of ${next})
document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',href,onerror:reloadOnce}))`;
/** Devices keep the page, which may name files of a build that is gone by then. A reload brings the page of today. */
const RELOAD_ONCE = `reloadOnce=()=>{if(performance.getEntriesByType('navigation')[0].type!=='reload')location.reload()};`;
const head = `${needed}<script>${RELOAD_ONCE}${KEEP_PARTS}clientParts=${JSON.stringify(files)};${readNext}</script></head>`;
const retry = 'onerror="reloadOnce()"';
const page = index.replace(`<script src="${main}"`, `<script ${retry} src="${main}"`).replaceAll(main, start.fileName);
if (!page.includes(retry)) throw new Error('The start page has no script that could be tried again.');
writeFileSync(`${folder}/index.html`, page.replace('</head>', head));
