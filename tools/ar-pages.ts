/**
 * Builds the pages of the augmented-reality view into `src/assets/ar`, each with its own folder, and draws the shelf that
 * their played camera shows.
 */
import { build } from 'esbuild';
import { copyFileSync, existsSync, readFileSync, readdirSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import { Dice } from '../backend/seed/dice';
import { product, thing } from '../backend/seed/drawings/product';
import { drawing, tint } from '../backend/seed/drawings/svg';
import { BOARDS, SHELF, boardAt } from '../src/features/ar/pages/scene/shelf';
import { appColorTokens, bigFontTokens, darkTokens, lightTokens } from '../src/design-system/foundation/theme/tokens';
import { writeIfChanged } from './files.mjs';

const FOLDER = 'src/assets/ar';

/**
 * The folder of each page, and the file in `src/features/ar/pages` that it runs. The page finds the name of its folder in
 * `data-page` of the document.
 */
const PAGES = {
  experience_image_reco: 'recognition',
  experience_object_reco: 'recognition',
  share_of_shelf: 'share-of-shelf',
  ar_stitching_camera: 'stitching',
  experience_ar_shapes: 'shapes',
};

const built = Object.entries(PAGES).filter(([, page]) => existsSync(`src/features/ar/pages/${page}.ts`));
const { outputFiles, metafile } = await build({
  entryPoints: [...new Set(built.map(([, page]) => `src/features/ar/pages/${page}.ts`))],
  outdir: `${FOLDER}/code`,
  entryNames: '[name]',
  // Browsers keep files with a hash in their name for good.
  chunkNames: '[name]-[hash]',
  bundle: true,
  splitting: true,
  minify: true,
  metafile: true,
  write: false,
  format: 'esm',
  target: 'es2022',
  tsconfig: 'tsconfig.json',
  conditions: ['production'],
  legalComments: 'none',
  logLevel: 'error',
});
for (const { path, text } of outputFiles) writeIfChanged(path, text);
const written = new Set(outputFiles.map(({ path }) => basename(path)));
for (const name of readdirSync(`${FOLDER}/code`)) if (!written.has(name)) rmSync(`${FOLDER}/code/${name}`, { force: true });

/** The scripts that a page needs before it can be used, beginning with its own. */
function scriptsOf(page: string): string[] {
  const needed = new Set([`${FOLDER}/code/${page}.js`]);
  // `needed` grows during the loop, which then visits the new files, too.
  for (const name of needed) {
    for (const { path, kind } of metafile.outputs[name]?.imports ?? []) if (kind === 'import-statement') needed.add(path);
  }
  return [...needed];
}

/** The theme's variables, but only those that the page's scripts use. */
function themeOf(scripts: string[]): string {
  const read = new Set<string>();
  const texts = scripts.map((path) => readFileSync(path, 'utf8'));
  for (const text of texts) for (const [, name] of text.matchAll(/var\(--([\w-]+)/g)) read.add(name!);
  const block = (selector: string, tokens: Record<string, string>): string => {
    const own = Object.entries(tokens).filter(([name]) => read.has(name));
    return `${selector}{${own.map(([name, value]) => `--${name}:${value}`).join(';')}}`;
  };
  const look = block(':root', { ...lightTokens, ...appColorTokens });
  return look + block(':root.dark-theme', darkTokens) + block(':root.big-fonts', bigFontTokens);
}

for (const [folder, page] of built) {
  const [script, ...others] = scriptsOf(page);
  const address = (path: string): string => path.replace(FOLDER, '..');
  const ahead = others.map((path) => `<link rel="modulepreload" href="${address(path)}" />`).join('');
  writeIfChanged(
    `${FOLDER}/${folder}/index.html`,
    `<!doctype html>
<html lang="en" data-page="${folder}">
<head>
<meta charset="utf-8" />
<title>AR</title>
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
<link rel="icon" href="data:," />
${ahead}
<style>@font-face{font-family:Lato;font-weight:400;font-display:swap;src:url(../lato-400.woff2)}@font-face{font-family:Lato;font-weight:700;font-display:swap;src:url(../lato-700.woff2)}${themeOf([script!, ...others])}</style>
<script type="module" src="${address(script!)}"></script>
</head>
<body></body>
</html>
`,
  );
}

/** The pixels of one unit of the scene. */
const UNIT = 500;
const [WIDTH, HEIGHT] = [SHELF.width * UNIT, SHELF.height * UNIT];
const [GOOD_WIDTH, GOOD_SCALE] = [75, 0.33];
const COLOURS = ['#2f8f9d', '#7577ff', '#3aa76d', '#fcae49', '#276ef1', '#fc459e', '#d9574a'];

/**
 * Draws a shelf on which four to eight goods of the same kind stand together. The drawing of each kind is stored once and
 * repeated.
 */
function shelf(): string {
  const dice = new Dice('shelf');
  const kinds = new Map<string, string>();
  const parts: string[] = [];
  for (let board = 0; board < BOARDS; board++) {
    const foot = Math.round(HEIGHT / 2 - boardAt(board) * UNIT);
    for (let x = 8, left = 0, kind = ''; x + GOOD_WIDTH <= WIDTH; x += GOOD_WIDTH, left--) {
      if (!left) {
        left = Math.floor(dice.between(4, 8));
        const [shape, colour] = [dice.pick(['bag', 'bag', 'box', 'jar', 'bottle', 'notebook']), dice.pick(COLOURS)];
        kind = `${shape}${colour.slice(1)}`;
        kinds.set(kind, thing(shape, colour));
      }
      parts.push(`<use href="#${kind}" x="${x}" y="${foot}"/>`);
    }
    const labels = Array.from({ length: WIDTH / 200 }, (_, at) => `M${60 + at * 200} ${foot + 7}h42v14h-42z`).join('');
    parts.push(
      `<path fill="#f7f7fa" d="M0 ${foot}h${WIDTH}v28H0z"/><path fill="#1a1a2e" opacity=".12" d="M0 ${foot + 28}h${WIDTH}v8H0z"/>`,
    );
    parts.push(`<path fill="#fcae49" d="${labels}"/>`);
  }
  // The point on which a good stands becomes the origin, in the middle of the good's place.
  const move = `translate(${GOOD_WIDTH / 2 - 300 * GOOD_SCALE} ${-470 * GOOD_SCALE}) scale(${GOOD_SCALE})`;
  const drawn = [...kinds].map(([kind, content]) => `<g id="${kind}"><g transform="${move}">${content}</g></g>`);
  const ground = `<rect width="${WIDTH}" height="${HEIGHT}" fill="${tint('#c6ccdd', 0.3)}"/>`;
  return drawing(WIDTH, HEIGHT, `<defs>${drawn.join('')}</defs>${ground}${parts.join('')}`);
}
writeIfChanged(`${FOLDER}/${SHELF.picture}`, shelf().replace(/\n\s*/g, ''));

/** The pictures that the recognition pages look for when they are opened without the client. */
const SAMPLES = { bag: '#d9574a', jar: '#3aa76d', bottle: '#fc459e' };
const targets = Object.entries(SAMPLES).map(([shape, colour]) => {
  writeIfChanged(`${FOLDER}/samples/${shape}.svg`, product(shape, colour.slice(1)).replace(/\n\s*/g, ''));
  return { name: shape, image: `${shape}.svg` };
});
for (const mode of ['image', 'object']) writeIfChanged(`${FOLDER}/samples/${mode}.json`, JSON.stringify({ mode, targets }));

for (const weight of [400, 700]) {
  const font = `${FOLDER}/lato-${weight}.woff2`;
  if (!existsSync(font)) copyFileSync(`node_modules/@fontsource/lato/files/lato-latin-${weight}-normal.woff2`, font);
}
