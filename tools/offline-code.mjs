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
  'src/forms/creator/',
  'src/forms/exchange/',
  'src/features/admin/',
  'src/features/analytics/dashboards/insights.page',
  'src/features/analytics/home/',
  'src/features/analytics/outside/',
  'src/features/analytics/sales/',
  'src/features/analytics/stores/stores-performance',
  'src/features/campaigns/',
  'src/features/custom-apps/creator/',
  'src/features/datasets/',
  'src/features/form-creator/',
  'src/.*(\\.web|-editor\\.page|zux-pivot-table|vision\\.worker|sheet-reader\\.worker)\\.ts$',
  'node_modules/(ag-grid|maplibre|@e965|docx|@sentry|@tensorflow|@vimeo|gridstack)',
];

/**
 * By what people do: the code that they begin with, and drawings and the like. What that imports comes along, unless it is only
 * asked for in some moments and weighs more than `heaviest`.
 */
const USES = {
  /** Forms, missions, requests, tasks and posts: everybody's from the first start on. */
  work: {
    begins: [
      'src/core/platform/',
      'src/features/feeds/[^/]+$',
      'src/features/missions/',
      'src/features/queue/[^/]+$',
      'src/features/tasks/',
      'src/forms/',
      'src/media/capture/',
      'src/media/devices/',
      'src/media/documents/zux-',
      'src/media/photo-editor/',
      'src/media/players/',
      'src/media/uploader/',
      'src/shell/comments/',
      'src/shell/dialogs/',
      'src/shell/forms/',
      'src/shell/media/',
    ],
    heaviest: 200_000,
    // Phones read PDFs with a viewer of their own.
    leftOut: [...LEFT_OUT, 'src/media/documents/pdf-kit'],
    assets: below('lottie'),
  },
  /** With a course that is kept. */
  lessons: {
    begins: [
      'src/design-system/learning/',
      'src/features/learning/courses/',
      'src/features/learning/lessons/',
      'src/features/questions/',
      'src/forms/',
      'src/media/documents/',
      'src/media/players/',
      'src/shell/lists/list.flows',
    ],
    heaviest: Infinity,
    assets: below('lottie'),
  },
  /** With a form whose photos are recognised on the device. */
  recognition: {
    begins: ['src/media/vision/vision.worker'],
    heaviest: Infinity,
    leftOut: [],
    assets: below('vision').filter((file) => file.endsWith('.wasm')),
  },
  /** "Download now". */
  all: {
    begins: ['src/'],
    heaviest: Infinity,
    assets: [...below('lottie'), ...below('photos'), 'assets/scanner/zxing_reader.wasm'],
  },
};
/** These come with every start, and ask for all the others. All pages need what they ask of these: tooltips, for instance. */
const START = /^(main|frame|visitor|web|phone|home|desk)-/;
const SHARED = /^(node_modules|src\/design-system\/(foundation|widgets|cards))\//;

const { outputs } = JSON.parse(readFileSync(`${folder}/stats.json`, 'utf8'));
const sourcesOf = (file) => Object.keys(outputs[file].inputs);
const files = Object.keys(outputs).filter((file) => file.endsWith('.js') && existsSync(`${folder}/${file}`));
const workers = files.filter((file) => file.startsWith('worker-'));
const importsOf = new Map(
  files.map((file) => {
    const code = readFileSync(`${folder}/${file}`, 'utf8');
    const started = workers.filter((worker) => worker !== file && code.includes(worker));
    return [file, [...outputs[file].imports, ...started.map((path) => ({ path, kind: 'dynamic-import' }))]];
  }),
);

/** Some files have no code of their own: they pass on what another one holds. */
function placesOf(file) {
  if (sourcesOf(file).length) return sourcesOf(file);
  const passedOn = readFileSync(`${folder}/${file}`, 'utf8').matchAll(/from"\.\/([^"]+)"/g);
  return [...passedOn].flatMap(([, name]) => (START.test(name) ? [] : placesOf(name)));
}

/** The files with code of one of these places. A place without any has moved, and people would lack its code. */
function filesIn(places) {
  const found = places.map((place) => files.filter((file) => placesOf(file).some((path) => path.search(place) === 0)));
  const gone = places.filter((_, index) => !found[index].length);
  if (gone.length) throw new Error(`No code lies in ${gone.join(', ')} any more.`);
  return new Set(found.flat());
}

function filesOf({ begins, heaviest, leftOut = LEFT_OUT }) {
  const without = filesIn(leftOut);
  const found = new Set([...filesIn(begins)].filter((file) => !without.has(file)));
  // A set grows while it is walked through.
  for (const file of found) {
    for (const { path, kind } of importsOf.get(file)) {
      if (!importsOf.has(path)) continue;
      const isNear = !START.test(file) || sourcesOf(path).every((source) => SHARED.test(source));
      const isWanted = isNear && !without.has(path) && statSync(`${folder}/${path}`).size <= heaviest;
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
