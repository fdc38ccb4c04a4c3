/**
 * Draws the pictures for empty pages and lists into `src/assets/empty-state/`: each shows an outline icon on a card.
 * `zux-empty-state` puts the picture into the page, where its colours follow the theme.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { writeIfChanged } from './files.mjs';

/** Pictures that show the icon of their own name. */
const ICONS = `activity aisles barcode battle calendar campaign chart chat check contact courses dashboard database error feed
  file filter folder group incentives inventory kanban leaderboard location map mission note notification offline password
  photo plans poll questions request role security tag todo user videocall wiki`.split(/\s+/);
/** Pictures that show an icon of another name, with that name. */
const OUTLINES = {
  allowcamera: 'camera-plus',
  allstores: 'building-community',
  analytics: 'chart-dots',
  archived: 'archive',
  availablestores: 'building-store',
  barcodelong: 'scan',
  category: 'category',
  createannouncement: 'speakerphone',
  createmission: 'checklist',
  createpoll: 'chart-bar',
  createrequest: 'message-plus',
  customformfield: 'forms',
  custommodels: 'table',
  fielduser: 'user-pin',
  generic_chart: 'chart-line',
  goto: 'arrow-right-circle',
  hierarchy: 'sitemap',
  hq: 'building-skyscraper',
  inbox: 'inbox',
  locationtypes: 'building-store',
  'magic-link': 'link',
  nodata: 'mood-empty',
  oneoff: 'calendar-event',
  page: 'layout-dashboard',
  paperplane: 'send',
  payments: 'credit-card',
  pdfauditexport: 'report',
  pdfclassic: 'file-text',
  pdfcontract: 'signature',
  pdfphotoreport: 'photo',
  photosplaceholder: 'photo',
  podium: 'podium',
  recurring: 'repeat',
  reject: 'x',
  requestraised: 'message-plus',
  score: 'award',
  scoring: 'gauge',
  selectedstores: 'checklist',
  storemanager: 'user-star',
  subscription: 'credit-card',
  team: 'users',
  template: 'template',
  translations: 'language',
  userranks: 'trophy',
  welcomeuser: 'hand-stop',
};

/**
 * Maps a picture's name to the name of its outline. It is found beside this script, whereas the
 * pictures are written relative to the working directory.
 */
const names = JSON.parse(readFileSync(new URL('icon-names.json', import.meta.url), 'utf8'));
/**
 * `require` parses the JSON, which holds a list of `[tag, attributes]` pairs for each outline's
 * name.
 */
const outlines = createRequire(import.meta.url)('@tabler/icons/tabler-nodes-outline.json');
/**
 * Both lists become one table from picture to outline: `allowcamera` gives `camera-plus`, and
 * `chart` gives whatever `names` holds for it. `OUTLINES` comes last, so it wins if a name stands
 * in both.
 */
const pictures = { ...Object.fromEntries(ICONS.map((name) => [name, names[name]])), ...OUTLINES };

/**
 * Takes only `d` from each pair and ignores the tag, so an outline must consist of paths. Its
 * 24-unit grid, doubled to 48 and moved to 96/54, has its centre at 120/78, which is also the
 * centre of the 84-unit card at 78/36. The card's colours stand in `style` because `var()` doesn't
 * work in plain SVG attributes; without the page's variables the fallbacks apply.
 */
const draw = (outline) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 160">
<path fill="#7577ff" fill-opacity=".1" d="M52 118c-26-4-38-30-26-52 9-17 28-15 44-27 19-14 37-27 64-20 22 6 26 22 47 29 25 8 40 22 36 44-4 23-27 29-52 28z"/>
<g fill="none" stroke="#7577ff" stroke-opacity=".5" stroke-width="2" stroke-linecap="round"><path d="M44 40h8m-4-4v8M196 34h6m-3-3v6"/><circle cx="204" cy="118" r="3"/><circle cx="36" cy="98" r="2"/></g>
<ellipse cx="120" cy="136" rx="52" ry="4" fill="#807f83" fill-opacity=".15"/>
<rect x="78" y="36" width="84" height="84" rx="16" style="fill:var(--surface,#fff);stroke:var(--line,#e8e8ea)" stroke-width="1.5"/>
<g transform="translate(96 54) scale(2)" fill="none" stroke="#7577ff" stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round">${outline.map(([, { d }]) => `<path d="${d}"/>`).join('')}</g>
</svg>
`;

/**
 * Also catches a name from `ICONS` that `icon-names.json` lacks: its outline is then `undefined`,
 * which finds nothing.
 */
const missing = Object.keys(pictures).filter((name) => !outlines[pictures[name]]);
if (missing.length) {
  console.error(`Pictures without an outline: ${missing.join(', ')}`);
  // Ends before the first picture is written, so a wrong name leaves the folder as it was.
  process.exit(1);
}
// Pictures may share an outline: `createmission` and `selectedstores` both show `checklist`, each
// in its own file. Nothing is deleted here, so the file of a name taken off the lists stays.
for (const [name, outline] of Object.entries(pictures)) {
  writeIfChanged(`src/assets/empty-state/${name}.svg`, draw(outlines[outline]));
}
