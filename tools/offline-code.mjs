/**
 * Lists which files of the built client people need without a network, so that it can fetch them while there is one. Runs
 * after the parts are joined. `src/core/platform/kept-code.ts` reads the list.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';

const folder = process.argv[2] ?? 'dist/client';
const below = (name) => readdirSync(`${folder}/assets/${name}`).map((file) => `assets/${name}/${file}`);

/** Head office works at a desk; some libraries are of use with a network only. */
const LEFT_OUT = [
  /^src\/(analytics|forms\/(creator|exchange)|features\/(form-creator|campaigns|admin|datasets|displays|custom-apps\/creator))\//,
  /^src\/.*(\.web|-editor\.page|zux-pivot-table|vision\.worker|sheet-reader\.worker)\.ts$/,
  /^node_modules\/(ag-grid|maplibre|@e965|docx|@sentry|@tensorflow|@vimeo|gridstack)/,
];

/**
 * By what people do: the code that they begin with, and drawings and the like. What that imports comes along, unless it is only
 * asked for in some moments and weighs more than `heaviest`.
 */
const USES = {
  /** Forms, missions, requests, tasks and posts: everybody's from the first start on. */
  work: {
    begins:
      /^src\/((forms|features\/(missions|tasks)|media\/(capture|devices|photo-editor|players|uploader)|core\/platform|shell\/(forms|dialogs|comments|media))\/|features\/(queue|feeds)\/[^/]+$|media\/documents\/zux-)/,
    heaviest: 200_000,
    // Phones read PDFs with a viewer of their own.
    leftOut: [...LEFT_OUT, /^src\/media\/documents\/pdf-kit\.ts$/],
    assets: below('lottie'),
  },
  /** With a course that is kept. */
  lessons: {
    begins:
      /^src\/((features\/(learning\/(courses|lessons)|questions)|forms|media\/(players|documents)|design-system\/learning)\/|shell\/grid\/list\.flows)/,
    heaviest: Infinity,
    assets: below('lottie'),
  },
  /** With a form whose photos are recognised on the device. */
  recognition: {
    begins: /^src\/media\/vision\/vision\.worker\.ts$/,
    heaviest: Infinity,
    leftOut: [],
    assets: below('vision').filter((file) => file.endsWith('.wasm')),
  },
  /** "Download now". */
  all: {
    begins: /^src\//,
    heaviest: Infinity,
    assets: [...below('lottie'), ...below('photos'), 'assets/scanner/zxing_reader.wasm'],
  },
};
/** These come with every start, and ask for all the others. All pages need what they ask of these: tooltips, for instance. */
const START = /^(main|frame|visitor|web|phone|home|desk)-/;
const SHARED = /^(node_modules|src\/design-system\/(foundation|widgets|cards))\//;

const { outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const files = Object.keys(outputs).filter((file) => file.endsWith('.js') && existsSync(`${folder}/${file}`));
const workers = files.filter((file) => file.startsWith('worker-'));
const importsOf = new Map(
  files.map((file) => {
    const code = readFileSync(`${folder}/${file}`, 'utf8');
    const started = workers.filter((worker) => worker !== file && code.includes(worker));
    return [file, [...outputs[file].imports, ...started.map((path) => ({ path, kind: 'dynamic-import' }))]];
  }),
);
const sourcesOf = (file) => Object.keys(outputs[file].inputs);

function filesOf({ begins, heaviest, leftOut = LEFT_OUT }) {
  const isAnyOf = (file, patterns) => sourcesOf(file).some((path) => patterns.some((pattern) => pattern.test(path)));
  const found = new Set(files.filter((file) => isAnyOf(file, [begins]) && !isAnyOf(file, leftOut)));
  // A set grows while it is walked through.
  for (const file of found) {
    for (const { path, kind } of importsOf.get(file)) {
      if (!importsOf.has(path)) continue;
      const isNear = !START.test(file) || sourcesOf(path).every((source) => SHARED.test(source));
      const isWanted = isNear && !isAnyOf(path, leftOut) && statSync(`${folder}/${path}`).size <= heaviest;
      if (kind === 'import-statement' || isWanted) found.add(path);
    }
  }
  return [...found];
}

const list = Object.fromEntries(Object.entries(USES).map(([use, parts]) => [use, [...filesOf(parts), ...parts.assets]]));
const text = JSON.stringify(list);
const name = `offline-${createHash('sha256').update(text).digest('hex').slice(0, 8)}.json`;
writeFileSync(`${folder}/${name}`, text);

const page = readFileSync(`${folder}/index.html`, 'utf8');
if (!page.includes('clientParts={')) throw new Error('The start page names no parts to which the list could be added.');
writeFileSync(`${folder}/index.html`, page.replace('clientParts={', `clientParts={"offline":"${name}",`));
