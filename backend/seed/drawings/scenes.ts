/** Draws what people photograph in a shop or add to a post. */
import { Dice } from '../dice';
import { portrait } from './portrait';
import { thing } from './product';
import { backdrop, drawing, hexColour, tint } from './svg';

const GOODS = ['#d9574a', '#fcae49', '#3aa76d', '#276ef1', '#fc459e', '#7577ff', '#b07a45', '#2f8f9d'];
const SHELF_GOODS = ['jar', 'bottle', 'bag', 'box', 'candle', 'soap', 'book', 'notebook'];
/** All kinds of goods that can stand on a shelf, by their names. */
export const KINDS = SHELF_GOODS.flatMap((shape) =>
  GOODS.flatMap((colour) =>
    [false, true].map((isLight) => ({ shape, colour, isLight, name: kindName({ shape, colour, isLight }) })),
  ),
);

export function kindName({ shape, colour, isLight }: Pick<Good, 'shape' | 'colour' | 'isLight'>): string {
  return `${shape}-${colour.slice(1)}${isLight ? '-light' : ''}`;
}

/** The distances between two goods on a board, and between two boards: whole cells of the grid in which recognition sees. */
const [ACROSS, DOWN] = [96, 176];
const PLACES = 8;

/** One of the goods on a shelf. */
export interface Good {
  shape: string;
  colour: string;
  isLight: boolean;
  x: number;
  y: number;
}

/** The goods on the three boards of a shelf, two or three kinds on each; some places are empty. */
export function goodsOf(word: string): Good[] {
  const dice = new Dice(word);
  return [0, 1, 2].flatMap((board) => {
    const kinds = Array.from({ length: dice.between(2, 3) }, () => ({ shape: dice.pick(SHELF_GOODS), colour: dice.pick(GOODS) }));
    return Array.from({ length: PLACES }, (_, at) => ({
      ...kinds[Math.floor((at * kinds.length) / PLACES)]!,
      isLight: at > 4,
      x: 4 + at * ACROSS,
      y: 18 + board * DOWN,
      isThere: dice.roll() >= 0.12,
    })).filter(({ isThere }) => isThere);
  });
}

/** A good at its place, or shifted by some pixels. */
export const onShelf = ({ shape, colour, isLight, x, y }: Good): string =>
  placed(thing(shape, isLight ? tint(colour, 0.3) : colour), x, y, 0.29);

/** Three boards of goods, here and there a gap, as on the photo of a shelf check. */
export function shelf(_colour: string, word: string): string {
  const boards = [0, 1, 2].map((board) => {
    const y = 30 + board * DOWN;
    const labels = [60, 250, 448, 640].map((x) => `<rect x="${x}" y="${y + 128}" width="58" height="18" rx="3" fill="#fcae49"/>`);
    return `<rect y="${y + 122}" width="800" height="30" fill="#f7f7fa"/><rect y="${y + 152}" width="800" height="10" fill="#1a1a2e" opacity=".1"/>${labels.join('')}`;
  });
  const goods = goodsOf(word).map(onShelf);
  return drawing(800, 560, `${backdrop(800, 560, '#dfe3ee', '#c6ccdd')}${boards.join('')}${goods.join('')}`);
}

/** Marks that somebody has drawn on a photo by hand. */
export function pen(colour: string, word: string): string {
  const dice = new Dice(word);
  const [x, y] = [dice.between(420, 620), dice.between(150, 400)];
  const ring = `M${x - 95} ${y + 12}C${x - 100} ${y - 90} ${x + 90} ${y - 110} ${x + 100} ${y - 8}S${x - 70} ${y + 120} ${x - 88} ${y - 18}`;
  const arrow = `M${x - 330} ${y + 130}Q${x - 230} ${y + 140} ${x - 130} ${y + 60}m-52 4l54-8l-8 54`;
  return drawing(
    800,
    560,
    `<path d="${ring}${arrow}" fill="none" stroke="${hexColour(colour)}" stroke-width="10" stroke-linecap="round" stroke-linejoin="round"/>`,
  );
}

/** What somebody has signed with his finger. */
export const signature = (colour: string): string =>
  drawing(
    600,
    240,
    `<path d="M40 160c60-140 100-120 80-20s20 60 60-20 60-60 50 10 40 40 80-30 60-20 50 20 60 10 160-40" fill="none" stroke="${hexColour(colour)}" stroke-width="8" stroke-linecap="round"/>`,
  );

/** A decorated window with a few things on plinths. */
export function display(colour: string, word: string): string {
  const dice = new Dice(word);
  const main = hexColour(colour);
  const flags = Array.from({ length: 12 }, (_, at) => {
    const x = 30 + at * 64;
    const y = 56 + Math.sin((at / 11) * Math.PI) * 46;
    return `<path d="M${x} ${y}h46l-23 44z" fill="${GOODS[at % GOODS.length]}"/>`;
  });
  const plinths = [
    [90, 400],
    [300, 340],
    [510, 410],
  ].map(([x, y]) => {
    const goods = placed(
      thing(dice.pick(SHELF_GOODS.concat('plant', 'lamp', 'basket')), dice.pick(GOODS)),
      x! - 30,
      y! - 222,
      0.47,
    );
    return `<rect x="${x}" y="${y}" width="200" height="${560 - y!}" rx="6" fill="${tint(main, 0.55)}"/><rect x="${x}" y="${y}" width="200" height="14" rx="6" fill="${tint(main, 0.75)}"/>${goods}`;
  });
  return drawing(
    800,
    560,
    `${backdrop(800, 560, tint(main, 0.2), tint(main, -0.2))}<circle cx="400" cy="330" r="240" fill="#fff" opacity=".14"/>
<path d="M10 50q390 120 780 0" fill="none" stroke="#fffaf0" stroke-width="5"/>${flags.join('')}${plinths.join('')}
<path d="M0 560L210 0h90L90 560z" fill="#fff" opacity=".07"/><rect x="8" y="8" width="784" height="544" fill="none" stroke="#2f3a56" stroke-width="16"/>`,
  );
}

/** Three colleagues in a row. */
export function team(colour: string, word: string): string {
  const dice = new Dice(word);
  const people = [0, 1, 2].map((at) => {
    const person = portrait(dice.roll() < 0.5 ? 'f' : 'm', `${word}${at}`).replace(
      /width="400" height="400"/,
      `x="${36 + at * 250}" y="160" width="228" height="228"`,
    );
    return `${person}<rect x="${32 + at * 250}" y="156" width="236" height="236" rx="24" fill="none" stroke="#fff" stroke-width="12"/>`;
  });
  const main = hexColour(colour);
  return drawing(800, 560, `${bubbles(main)}${people.join('')}`);
}

/** Parcels that have come in. */
export function delivery(colour: string, word: string): string {
  const dice = new Dice(word);
  const boxes = [
    [40, 210],
    [210, 210],
    [380, 210],
    [120, 60],
    [300, 60],
  ].map(([x, y]) => placed(thing('box', dice.pick(['#b07a45', '#c98a52', '#a46a45'])), x!, y!, 0.6));
  return drawing(
    800,
    560,
    `${backdrop(800, 560, tint(hexColour(colour), 0.75), '#fff4e6')}<rect y="490" width="800" height="70" fill="#d5d5dc"/>${boxes.join('')}`,
  );
}

/** One thing in the light, for an announcement. */
export function spotlight(colour: string, shape: string): string {
  const main = hexColour(colour);
  return drawing(
    800,
    560,
    `${bubbles(main)}<circle cx="400" cy="290" r="190" fill="#fffaf0"/>${placed(thing(shape, main), 205, 92, 0.65)}`,
  );
}

/** The background of the login screen: the brand's colour with two large circles. */
function bubbles(main: string): string {
  return `${backdrop(800, 560, tint(main, 0.06), tint(main, -0.3))}<g fill="#fff" opacity=".09"><circle cx="640" cy="360" r="270"/><circle cx="60" cy="500" r="150"/></g>`;
}

function placed(content: string, x: number, y: number, scale: number): string {
  return `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`;
}
