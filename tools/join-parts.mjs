/**
 * Joins files of the built client that are needed at the same time. The builder splits the code into more than a hundred
 * small files, which wait for each other when they load. Runs between `ng build` and the check of the budgets.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rolldown } from 'rolldown';
import { findFiles } from './files.mjs';

const below = (folder, ...names) => names.map((name) => `${folder}/${name}.ts`);

/**
 * The parts by name, with the sources that load at the same time. What these import belongs to the same part, unless an
 * earlier part has it.
 */
const PARTS = {
  /**
   * What the first page for customers shares with other pages. It loads on its own, because customers have a weak network
   * and no account.
   */
  visitor: ['src/shell/viewer/viewer.page.ts', 'src/features/queue/customer/open-queue.ts'],
  /** Needed after every login, on phones and desktops. */
  frame: [
    ...['src/features.ts', 'src/models/index.ts', '.generated/icons.ts', '.generated/elements.ts'],
    ...below('src/core/data', 'broker.service', 'broker-parts'),
    ...below('src/core/services', 'push.service', 'custom-models.service', 'chat/pubnub.service', 'missions/mission-markers'),
    ...below('src/core/ui', 'dialog.service'),
    ...below('src/design-system/foundation/components', 'zux-ion-scroll', 'render-button'),
    ...below('src/design-system/foundation/fields', 'zux-field', 'user-markup'),
    ...below('src/helpers', 'media-url', 'files', 'markup', 'caret', 'keyboard', 'svg-injector', 'role-name'),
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
    ...below('src/shell/pages', 'base.page', 'page-header.component'),
  ],
  lists: [
    ...below('src/shell/lists', 'app-grid.component'),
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
  /** The phone's home page with all widgets that people can choose. */
  home: [...below('src/features/home', 'home.mobile'), ...findFiles('src/features', /\/home\/[\w-]+-grid\.component\.ts$/)],
  /** The first page of head office. */
  desk: below('src/features/analytics/home', 'home-analytics.page'),
  /** What opens above a page, such as dialogs and menus. It loads once the first page is shown. */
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
  /** The pages with the logout, which must also work without a network. */
  account: below('src/shell', 'account/profile.page', 'frame/more.page'),
  /** What the home page of a store shows below the missions, and what the phone keeps ready for use. */
  store: [
    ...below('src/features/queue', 'queue-summary.component'),
    ...below('src/features/chat', 'chat-wizard.component', 'shell-chat.flows', 'calls/call.flows'),
    ...below('src/features/stores/home', 'insights-widget.component', 'store-figures.component'),
    ...below('src/features/custom-apps', 'tile.flows', 'custom-page.component'),
    ...below('src/design-system/cards', 'other-cards', 'small/zux-card-cell', 'media/zux-card-sticky'),
    ...below('src/shell/menus', 'create-menu.flows'),
  ],
  /** A mission and its form. */
  mission: [
    ...below('src/features/missions', 'mission.flows', 'supply.flows', 'pages/index'),
    ...below('src/shell/comments', 'comments.page'),
  ],
};

/**
 * A file that more than this share of the separately loaded parts imports belongs to the frame. Otherwise these parts would
 * have to load the lists to get it.
 */
const COMMON = 1 / 5;

const folder = process.argv[2] ?? 'dist/client';
const { inputs, outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const main = Object.keys(outputs).find((file) => outputs[file].entryPoint === 'src/main.ts');

/** The sources of a part, including everything that they import statically. */
function sourcesOf(roots) {
  const missing = roots.filter((path) => !inputs[path]);
  if (missing.length) throw new Error(`The client lacks files that tools/join-parts.mjs names: ${missing.join(', ')}`);
  const sources = new Set(roots);
  // `sources` grows during the loop, which then visits the new files, too.
  for (const path of sources) {
    for (const { path: next, kind } of inputs[path]?.imports ?? []) if (kind === 'import-statement') sources.add(next);
  }
  return sources;
}

/** How many of the separately loaded parts need each file. */
const importers = new Map();
const importsOf = (file, wanted) => (outputs[file]?.imports ?? []).flatMap(({ path, kind }) => (kind === wanted ? path : []));
const entries = new Set(Object.keys(outputs).flatMap((file) => importsOf(file, 'dynamic-import')));
for (const entry of entries) {
  const needed = new Set([entry]);
  for (const file of needed) for (const next of importsOf(file, 'import-statement')) needed.add(next);
  for (const file of needed) importers.set(file, (importers.get(file) ?? 0) + 1);
}

/** Sources that only the pages for customers load. */
const OF_VISITORS = /^src\/(features\/queue\/customer|design-system\/queue|shell\/viewer)\//;

const parts = Object.entries(PARTS).map(([name, roots]) => [name, sourcesOf(roots)]);

/** The first part to which all sources of a file belong. */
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
  // Names that were shared between files can be shortened now.
  minify: true,
  entryFileNames: 'main-[hash].js',
  chunkFileNames: ({ name }) => `${name in PARTS ? name : 'chunk'}-[hash].js`,
  // The server recognises by this form of the hash that a file never changes.
  hashCharacters: 'base36',
  // Keeps code that login and frame share with the login.
  codeSplitting: { includeDependenciesRecursively: false, groups },
});
await bundle.close();

const importsOfOutput = new Map(output.map(({ fileName, imports }) => [fileName, imports]));
/** A file and everything that it imports statically. */
function withImports(fileName) {
  const files = new Set([fileName]);
  for (const file of files) for (const next of importsOfOutput.get(file) ?? []) files.add(next);
  return files;
}

/**
 * When code imports a single module of a larger file, the bundler adds a file in between that only passes the module on.
 * Loading it would cost another request for one line of code. So the import is changed to name the larger file itself,
 * unless the file in between imports more.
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
 * Browsers usually read a function when it is first called, which holds up a slow phone for a second at each start. This
 * comment makes them read all functions of a file while it loads, beside the page. It is set where nearly everybody needs
 * the code.
 */
const AT_ONCE = '//# allFunctionsCalledOnLoad\n';
/**
 * A browser answers a repeated `import()` of a loaded file only after everything else that waits, including drawing. So the
 * client remembers what the first `import()` of a part has answered.
 */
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

/** Describes the new files in the way the builder does in `stats.json`. */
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
// Load the files that the start imports at the same time as the start itself.
const needed = start.imports.map((file) => `<link rel="modulepreload" href="${file}">`).join('');
const files = Object.fromEntries(chunks.filter(({ name }) => name in PARTS).map(({ name, fileName }) => [name, fileName]));
/** The parts that signed-in users and customers need next. The browser loads them while the start runs. */
const next = JSON.stringify([files.frame, files.visitor]);
const readNext = `if(JSON.parse(localStorage.getItem('session.token')))for(const href of ${next})
document.head.append(Object.assign(document.createElement('link'),{rel:'modulepreload',href,onerror:()=>reloadOnce()}))`;
/**
 * Devices keep the start page, which may name files of an earlier build that no longer exist. Reloading brings the present
 * page, once there is a server that gives it: another page is none of ours.
 */
const RELOAD_ONCE = `reloadOnce=async(isFirst=performance.getEntriesByType('navigation')[0].type!=='reload')=>{
const page=await fetch('./',{cache:'no-store',signal:AbortSignal.timeout(5000)}).then((answer)=>answer.text()).catch(()=>'');
if(page.includes('clientParts='))isFirst&&location.reload();
else if(!document.querySelector('[ng-version]'))setTimeout(reloadOnce,3000,true)};`;
const head = `${needed}<script>${RELOAD_ONCE}${KEEP_PARTS}clientParts=${JSON.stringify(files)};${readNext}</script></head>`;
const retry = 'onerror="reloadOnce()"';
const page = index.replace(`<script src="${main}"`, `<script ${retry} src="${main}"`).replaceAll(main, start.fileName);
if (!page.includes(retry)) throw new Error('The start page has no script that could be tried again.');
writeFileSync(`${folder}/index.html`, page.replace('</head>', head));
