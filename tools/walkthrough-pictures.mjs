/**
 * Draws the pictures of the walkthrough into `src/assets/walkthrough/`: a phone with a page that resembles the real one, and
 * a card on either side. Run `node tools/walkthrough-pictures.mjs` after changing this file. The element that shows the
 * pictures gives them the theme's colours.
 */
import { createRequire } from 'node:module';
import { writeIfChanged } from './files.mjs';

/**
 * The icon data maps each name to a list of `[tag, attributes]` pairs. `require` reads the JSON at
 * once, without the import attribute that an `import` of JSON needs.
 */
const outlines = createRequire(import.meta.url)('@tabler/icons/tabler-nodes-outline.json');
/**
 * These four colours are the same in each theme; only the surfaces, lines and sunken parts below
 * follow CSS variables.
 */
const APP = '#7577ff';
const PINK = '#f46885';
const YELLOW = '#fcae49';
const GREEN = '#3aa76d';
/**
 * This is a whole `style` attribute, so an element that takes it can't have a second one. The
 * colours after the commas apply where the variables are not set.
 */
const SURFACE = 'style="fill:var(--surface,#fff);stroke:var(--line,#e8e8ea)"';
const SUNKEN = 'style="fill:var(--sunken,#f1f1f1)"';

const icon = (name, x, y, size, colour) => {
  // A misspelt name stops the run before the picture that uses it is written.
  if (!outlines[name]) throw new Error(`There is no outline "${name}"`);
  // Only `d` is taken from each node, so an outline has to consist of paths.
  const paths = outlines[name].map(([, { d }]) => `<path d="${d}"/>`).join('');
  return `<g transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 24})" fill="none" stroke="${colour}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${paths}</g>`;
};
/**
 * `x` and `y` are the upper left corner here, unlike in `icon`. The ends are fully round up to a
 * height of 16: a height of 6 gives a radius of 3, a height of 26 stays at 8.
 */
const bar = (x, y, width, height = 6, look = SUNKEN) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${Math.min(height / 2, 8)}" ${look}/>`;
/**
 * Gives attributes, not an element. The opacity applies to the fill alone, so a stroke beside it
 * keeps its full colour.
 */
const filled = (colour, opacity = 1) => `fill="${colour}" fill-opacity="${opacity}"`;
const tile = (x, y, colour, name) => bar(x, y, 26, 26, filled(colour)) + icon(name, x + 13, y + 13, 15, '#fff');

/** The drawings of the phone's screen, which reaches from 112, 62 to 248, 246. */
const PAGES = {
  // The last value is the share of the 76 wide track that is filled: 0.6 gives 45.6, and 0 draws
  // no filling. Rows are 42 apart and 36 high, so the fourth ends at 230, within the screen.
  todo: () =>
    [
      [APP, 'photo', 62, 1],
      [YELLOW, 'tag', 50, 0.6],
      [PINK, 'snowflake', 66, 0.2],
      [GREEN, 'coffee', 44, 0],
    ]
      .map(
        ([colour, name, width, part], row) =>
          `<rect x="118" y="${68 + row * 42}" width="124" height="36" rx="8" ${SURFACE}/>` +
          tile(123, 73 + row * 42, colour, name) +
          bar(156, 76 + row * 42, width) +
          bar(156, 90 + row * 42, 76, 4) +
          (part ? bar(156, 90 + row * 42, 76 * part, 4, filled(APP)) : ''),
      )
      .join(''),
  // The hills end at 242, 166, the lower right corner of the picture's frame, and their last arc
  // follows its rounded lower left corner.
  feed: () =>
    `<circle cx="130" cy="78" r="9" ${filled(PINK)}/>${bar(145, 71, 54)}${bar(145, 81, 34, 4)}` +
    `<rect x="118" y="94" width="124" height="72" rx="8" ${filled(APP, 0.2)}/>` +
    `<path d="M118 150l32-30 26 22 18-14 48 38h-116a8 8 0 0 1-8-8z" ${filled(APP, 0.5)}/><circle cx="216" cy="112" r="8" ${filled(YELLOW)}/>` +
    icon('heart', 127, 180, 15, PINK) +
    icon('message-circle', 149, 180, 15, APP) +
    bar(118, 196, 116) +
    bar(118, 208, 88) +
    bar(118, 220, 100),
  // Later shapes cover earlier ones, so each bubble comes before the lines of text on it.
  chat: () =>
    `<circle cx="126" cy="86" r="8" ${filled(YELLOW)}/>` +
    bar(140, 74, 80, 24) +
    bar(148, 83, 56, 6, filled(APP, 0.35)) +
    bar(152, 106, 90, 36, filled(APP)) +
    bar(162, 116, 64, 6, filled('#fff', 0.9)) +
    bar(162, 127, 40, 6, filled('#fff', 0.6)) +
    `<circle cx="126" cy="162" r="8" ${filled(YELLOW)}/>` +
    bar(140, 150, 92, 24) +
    bar(148, 159, 70, 6, filled(APP, 0.35)) +
    `<rect x="118" y="212" width="124" height="24" rx="12" ${SURFACE}/>` +
    icon('send', 230, 224, 13, APP),
  // The route ends at 182, 144, exactly at the pin's tip, so both have to move together. Its
  // dashes of 1 with round caps look like dots. The roads run to the screen's edges, where the
  // clip in `draw` cuts their wide ends.
  geolocation: () =>
    `<rect x="112" y="62" width="136" height="184" ${filled(GREEN, 0.12)}/>` +
    `<g fill="none" style="stroke:var(--surface,#fff)" stroke-width="8"><path d="M112 110c50 4 70-24 136-18M112 196c40-22 88 8 136-26M160 62c-6 70 22 110 8 184M214 62c8 60-10 120 4 184"/></g>` +
    `<path d="M138 210c10-30 40-30 44-66" fill="none" stroke="${APP}" stroke-width="4" stroke-linecap="round" stroke-dasharray="1 9"/><circle cx="138" cy="212" r="7" ${filled(APP)}/>` +
    `<path d="M182 144c-14-16-20-24-20-34a20 20 0 0 1 40 0c0 10-6 18-20 34z" ${filled(PINK)}/><circle cx="182" cy="110" r="8" fill="#fff"/>`,
  notification: () =>
    [
      [APP, 'bell', 74],
      [PINK, 'message-circle', 58],
      [YELLOW, 'star', 68],
    ]
      .map(
        ([colour, name, width], row) =>
          `<rect x="114" y="${72 + row * 50}" width="132" height="42" rx="10" ${SURFACE}/>` +
          `<circle cx="132" cy="${93 + row * 50}" r="12" ${filled(colour)}/>${icon(name, 132, 93 + row * 50, 14, '#fff')}` +
          bar(152, 84 + row * 50, width) +
          bar(152, 97 + row * 50, 82, 5),
      )
      .join(''),
  // The first two rows are ticked and the third is open. The play icon sits one unit right of the
  // circle's centre.
  learning: () =>
    `<rect x="118" y="68" width="124" height="76" rx="8" ${filled(APP)}/><circle cx="180" cy="106" r="17" fill="#fff"/>${icon('player-play', 181, 106, 18, APP)}` +
    bar(118, 154, 92, 8, filled(APP, 0.35)) +
    [0, 1, 2]
      .map(
        (row) =>
          icon(row < 2 ? 'circle-check' : 'circle', 125, 180 + row * 22, 14, row < 2 ? GREEN : APP) +
          bar(140, 177 + row * 22, 84 - row * 14),
      )
      .join(''),
  'learning-skills': () =>
    `<g fill="none" style="stroke:var(--line,#e8e8ea)" stroke-width="1.5"><path d="M180 74l52 38-20 60h-64l-20-60z"/><path d="M180 94l33 24-13 38h-40l-13-38z"/></g>` +
    `<path d="M180 82l34 34-10 46-46 4-18-50z" ${filled(APP, 0.25)} stroke="${APP}" stroke-width="3" stroke-linejoin="round"/>` +
    [
      [180, 82],
      [214, 116],
      [204, 162],
      [158, 166],
      [140, 116],
    ]
      .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="5" ${filled(APP)}/>`)
      .join('') +
    tile(122, 198, YELLOW, 'medal') +
    tile(167, 198, PINK, 'trophy') +
    tile(212, 198, GREEN, 'star'),
  'learning-questions': () =>
    bar(118, 72, 108, 8, filled(APP, 0.35)) +
    bar(118, 86, 74) +
    ['A', 'B', 'C']
      .map((letter, row) => {
        // The tick below has a fixed height of 165, which is 123 + 42 for row 1. Choosing another
        // row means moving it too.
        const chosen = row === 1;
        const look = chosen ? `${filled(APP, 0.12)} stroke="${APP}"` : SURFACE;
        return (
          `<rect x="118" y="${106 + row * 42}" width="124" height="34" rx="8" ${look}/>` +
          `<circle cx="135" cy="${123 + row * 42}" r="9" ${chosen ? filled(APP) : SUNKEN}/>` +
          (chosen ? icon('check', 135, 165, 12, '#fff') : '') +
          bar(152, 120 + row * 42, 70 - row * 10)
        );
      })
      .join(''),
};
/** The icons of the two cards: the one on the left above, the one on the right below. */
const CARDS = {
  todo: ['clock', 'circle-check'],
  feed: ['speakerphone', 'thumb-up'],
  chat: ['users', 'video'],
  geolocation: ['building-store', 'route'],
  notification: ['calendar', 'bell-ringing'],
  learning: ['school', 'certificate'],
  'learning-skills': ['chart-radar', 'trending-up'],
  'learning-questions': ['help-circle', 'bulb'],
};

/**
 * The middle of the 64 wide card is 32 from its corner, which centres both the circle and the
 * icon.
 */
const card = (x, y, name, colour) =>
  `<rect x="${x}" y="${y}" width="64" height="64" rx="16" ${SURFACE}/><circle cx="${x + 32}" cy="${y + 32}" r="20" ${filled(colour, 0.14)}/>${icon(name, x + 32, y + 32, 24, colour)}`;

/**
 * The order is the order of painting: background, phone, then the page, clipped to the screen, and
 * the cards beside it. The clip's sides end at 246 and its rounded bottom at 252.
 */
const draw = (name) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 360 280">
<path ${filled(APP, 0.1)} d="M60 208c-42-8-54-54-34-88 16-28 50-22 74-46 32-32 62-54 112-44 40 8 50 40 84 56 40 18 56 46 48 84-8 40-52 52-92 50z"/>
<g fill="none" stroke="${APP}" stroke-opacity=".5" stroke-width="2.5" stroke-linecap="round"><path d="M72 44h12m-6-6v12M300 52h10m-5-5v10"/><circle cx="330" cy="132" r="4"/><circle cx="48" cy="236" r="3"/></g>
<ellipse cx="180" cy="264" rx="84" ry="5" fill="#807f83" fill-opacity=".15"/>
<rect x="106" y="24" width="148" height="234" rx="22" ${SURFACE} stroke-width="1.5"/>
<clipPath id="screen"><path d="M112 62h136v184a12 12 0 0 1-12 6h-112a12 12 0 0 1-12-6z"/></clipPath>
${bar(162, 33, 36, 5)}${bar(120, 46, 46, 8, filled(APP, 0.35))}<circle cx="236" cy="50" r="6" ${filled(APP)}/>
<g clip-path="url(#screen)">${PAGES[name]()}</g>
${card(36, 74, CARDS[name][0], PINK)}${card(262, 160, CARDS[name][1], APP)}
</svg>
`;

// The keys of `PAGES` name the files. A new page also needs an entry in `CARDS`, or `draw` throws,
// with the pictures before it already handled.
for (const name of Object.keys(PAGES)) writeIfChanged(`src/assets/walkthrough/${name}.svg`, draw(name));
