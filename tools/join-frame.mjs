/**
 * Joins what every login loads into one file. The builder parts code by who may ask for it, which leaves more than a hundred
 * small files that wait for each other. Runs between `ng build` and the budgets.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rolldown } from 'rolldown';

/** The frame asks for these at once, in both layouts; what they import comes along. */
const FRAME = [
  ...['src/features.ts', 'src/models/index.ts', '.generated/icons.ts'],
  ...[
    'data/broker.service',
    'data/broker-parts',
    'services/push.service',
    'ui/dialog.service',
    'services/custom-models.service',
  ].map((name) => `src/core/${name}.ts`),
  ...['components/zux-ion-scroll', 'helpers/media-url', 'helpers/files', 'helpers/markup', 'overlays/presenters'].map(
    (name) => `src/design-system/foundation/${name}.ts`,
  ),
  ...['img', 'tag', 'avatar', 'badge', 'truncate', 'ion-content'].map((name) => `src/design-system/widgets/zux-${name}.ts`),
  ...['badges', 'sync/translation', 'sync/upload', 'walkthrough'].map((name) => `src/shell/frame/${name}.flows.ts`),
];

const folder = 'dist/client';
const { inputs, outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const main = Object.keys(outputs).find((file) => outputs[file].entryPoint === 'src/main.ts');

const missing = FRAME.filter((path) => !inputs[path]);
if (missing.length) throw new Error(`The frame asks for files that the client lacks: ${missing.join(', ')}`);

const frame = new Set(FRAME);
// A set grows while it is walked through.
for (const path of frame) {
  for (const { path: next, kind } of inputs[path]?.imports ?? []) if (kind === 'import-statement') frame.add(next);
}
function isFrame(file) {
  const sources = Object.keys(outputs[file]?.inputs ?? {});
  return file !== main && sources.length > 0 && sources.every((path) => frame.has(path));
}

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
  chunkFileNames: ({ name }) => (name === 'frame' ? 'frame-[hash].js' : 'chunk-[hash].js'),
  // What the login shares with the frame stays with the login.
  codeSplitting: { includeDependenciesRecursively: false, groups: [{ name: 'frame', test: isFrame }] },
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
writeFileSync(`${folder}/index.html`, index.replaceAll(main, start.fileName).replace('</head>', `${needed}</head>`));
