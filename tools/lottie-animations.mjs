/**
 * Draws the client's small animations into `src/assets/lottie/`: an outline draws itself on a card, moves, and sends out
 * some sparks. Run `node tools/lottie-animations.mjs` after changing this file. The layers have classes by which the element
 * that plays an animation gives them the theme's colours.
 */
import { createRequire } from 'node:module';
import svgpath from 'svgpath';
import { writeIfChanged } from './files.mjs';

/** For each animation the outline (an icon of Tabler Icons), its movement, and whether it celebrates something. */
const ANIMATIONS = {
  builtin: ['layout-grid-add', 'pulse'],
  chat: ['message-circle', 'swing'],
  confetti: ['confetti', 'swing', true],
  copy: ['copy', 'lift'],
  dashboard: ['chart-bar', 'lift'],
  fail: ['mood-sad', 'shake'],
  feed: ['news', 'lift'],
  heart: ['heart', 'pulse', true],
  learning: ['school', 'lift'],
  medal: ['medal', 'swing', true],
  notification: ['bell', 'swing'],
  notquite: ['mood-puzzled', 'shake'],
  rating: ['star', 'pulse'],
  startfromscratch: ['pencil', 'swing'],
  thankyou: ['heart-handshake', 'pulse', true],
  thumbsup: ['thumb-up', 'swing', true],
  time: ['hourglass', 'turn'],
  todo: ['checklist', 'lift'],
  transition: ['arrows-exchange', 'slide'],
  trophy: ['trophy', 'lift', true],
};

const [WIDTH, HEIGHT, FRAMES] = [240, 200, 120];
const CENTER = [120, 92];
const SIZE = 2.6;
const CELEBRATION = ['#fcae49', '#fc459e', '#276ef1', '#3aa76d', '#f46885', '#7577ff'];
const outlines = createRequire(import.meta.url)('@tabler/icons/tabler-nodes-outline.json');

const round = (value) => Math.round(value * 100) / 100;
const still = (k) => ({ a: 0, k });
/** A value that changes from step to step, each given as frame and value. Every change slows down towards its end. */
const through = (...steps) => ({
  a: 1,
  k: steps.map(([t, ...s], index) => ({ t, s, ...(index < steps.length - 1 && { i: { x: 0.3, y: 1 }, o: { x: 0.4, y: 0 } }) })),
});
const colour = (hex) => still([1, 3, 5].map((at) => round(parseInt(hex.slice(at, at + 2), 16) / 255)).concat(1));

const MOVES = {
  swing: { r: through([60, 0], [70, -12], [80, 10], [90, -6], [100, 0]) },
  shake: { p: through([60, ...CENTER], [66, 113, 92], [74, 127, 92], [82, 115, 92], [90, ...CENTER]) },
  pulse: { s: through([60, 100, 100], [70, 116, 116], [80, 100, 100], [90, 110, 110], [100, 100, 100]) },
  lift: { p: through([60, ...CENTER], [74, 120, 84], [92, ...CENTER]) },
  turn: { r: through([60, 0], [96, 180]) },
  slide: { p: through([60, ...CENTER], [72, 130, 92], [84, 110, 92], [98, ...CENTER]) },
};

const group = (...it) => ({
  ty: 'gr',
  it: [...it, { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) }],
});
const fill = (hex) => ({ ty: 'fl', c: colour(hex), o: still(100), r: 1 });
const box = (width, height, radius) => ({ ty: 'rc', p: still([0, 0]), s: still([width, height]), r: still(radius) });
const dot = (size) => ({ ty: 'el', p: still([0, 0]), s: still([size, size]) });

const layer = (name, cl, ks, shapes, more = { ty: 4 }) => ({
  nm: name,
  cl,
  ind: 0,
  sr: 1,
  ip: 0,
  op: FRAMES,
  st: 0,
  bm: 0,
  ddd: 0,
  ao: 0,
  ks: { o: still(100), r: still(0), p: still(CENTER), a: still([0, 0]), s: still([100, 100]), ...ks },
  ...(shapes && { shapes }),
  ...more,
});

/** The curves of an icon's outline, in the form of the animations, with its middle at 0, 0. */
function curvesOf(path) {
  const curves = [];
  let curve;
  let [x, y] = [0, 0];
  const add = (nextX, nextY, out = [0, 0], into = [0, 0]) => {
    curve.o[curve.o.length - 1] = out;
    curve.v.push([nextX, nextY]);
    curve.i.push(into);
    curve.o.push([0, 0]);
    [x, y] = [nextX, nextY];
  };
  const drawn = svgpath(path).abs().unarc().unshort().translate(-12, -12).scale(SIZE);
  drawn.iterate(([command, ...at]) => {
    if (command === 'M') {
      curve = { i: [[0, 0]], o: [[0, 0]], v: [at], c: false };
      curves.push(curve);
      [x, y] = at;
    } else if (command === 'L') add(...at);
    else if (command === 'H') add(at[0], y);
    else if (command === 'V') add(x, at[0]);
    else if (command === 'C') add(at[4], at[5], [at[0] - x, at[1] - y], [at[2] - at[4], at[3] - at[5]]);
    else if (command === 'Z') curve.c = true;
    else throw new Error(`There is no way to draw "${command}"`);
  });
  const tidy = (points) => points.map((point) => point.map(round));
  return curves.map(({ i, o, v, c }) => ({ i: tidy(i), o: tidy(o), v: tidy(v), c }));
}

function outlineLayer(name, move) {
  const curves = outlines[name].flatMap(([, { d }]) => curvesOf(d));
  const lines = curves.map((curve, index) => {
    const start = 18 + Math.round((20 * index) / curves.length);
    return group(
      { ty: 'sh', ks: still(curve) },
      { ty: 'tm', s: still(0), e: through([start, 0], [start + 24, 100]), o: still(0), m: 1 },
      { ty: 'st', c: colour('#7577ff'), o: through([start, 0], [start + 2, 100]), w: still(4), lc: 2, lj: 2 },
    );
  });
  return layer('outline', 'app-color', MOVES[move], lines);
}

/** A spark that flies out and stays there. */
function spark(index, isParty) {
  const angle = (index / 6) * 2 * Math.PI - 2.1;
  const [x, y] = CENTER;
  const reach = index % 2 ? 78 : 68;
  const from = [round(x + 30 * Math.cos(angle)), round(y + 30 * Math.sin(angle))];
  const to = [round(x + reach * Math.cos(angle)), round(y + reach * 0.85 * Math.sin(angle))];
  const start = 44 + index * 3;
  const look = { o: still(isParty ? 100 : 50), p: through([start, ...from], [start + 26, ...to]) };
  const size = through([start, 0, 0], [start + 12, 130, 130], [start + 26, 100, 100]);
  const shape = index % 3 ? dot(index % 2 ? 7 : 5) : box(isParty ? 9 : 8, isParty ? 5 : 2, 2);
  return layer(`spark ${index + 1}`, isParty ? undefined : 'app-color', { ...look, s: size }, [
    group(shape, fill(isParty ? CELEBRATION[index] : '#7577ff')),
  ]);
}

const words = () =>
  layer('words', 'dark-to-light', { p: still([120, 188]), o: through([50, 0], [70, 100]) }, undefined, {
    ty: 5,
    t: {
      d: { k: [{ t: 0, s: { s: 20, f: 'Lato-Bold', t: 'Thank you!', j: 2, tr: 0, lh: 24, ls: 0, fc: [0, 0, 0] } }] },
      p: {},
      m: { g: 1, a: still([0, 0]) },
      a: [],
    },
  });

function draw(name, [outline, move, isParty = false]) {
  const pop = { s: through([4, 60, 60], [18, 104, 104], [26, 100, 100]), o: through([4, 0], [12, 100]) };
  const layers = [
    outlineLayer(outline, move),
    ...Array.from({ length: 6 }, (_, index) => spark(index, isParty)),
    layer('card', 'light-to-dark', pop, [group(box(92, 92, 20), fill('#ffffff'))]),
    layer('edge', 'app-color', { ...pop, o: through([4, 0], [12, 25]) }, [group(box(95, 95, 21.5), fill('#7577ff'))]),
    // The tenth layer of "thankyou" has to be its text.
    ...(name === 'thankyou' ? [words()] : []),
    layer('ground', 'app-color', { o: still(10), s: through([0, 70, 70], [24, 100, 100]) }, [
      group({ ty: 'el', p: still([-14, 6]), s: still([150, 128]) }, fill('#7577ff')),
      group({ ty: 'el', p: still([26, -8]), s: still([140, 134]) }, fill('#7577ff')),
    ]),
  ];
  return {
    v: '5.13.0',
    nm: name,
    fr: 60,
    ip: 0,
    op: FRAMES,
    w: WIDTH,
    h: HEIGHT,
    ddd: 0,
    assets: [],
    ...(name === 'thankyou' && {
      fonts: { list: [{ fName: 'Lato-Bold', fFamily: 'Lato', fStyle: 'Bold', fWeight: '700', ascent: 75, origin: 0 }] },
    }),
    layers: layers.map((one, index) => ({ ...one, ind: index + 1 })),
  };
}

for (const [name, parts] of Object.entries(ANIMATIONS)) {
  if (!outlines[parts[0]]) throw new Error(`There is no outline "${parts[0]}"`);
  writeIfChanged(`src/assets/lottie/${name}.json`, JSON.stringify(draw(name, parts)));
}
