/** A shop seen from the street; the word decides the house, the window and the time of day, the colour is the brand's. */
import { Dice } from '../dice';
import { backdrop, drawing, hexColour, tint } from './svg';

/**
 * Draws a house front with a sign, a shop window and a door on a street, with its variants chosen
 * by one Dice. storefront settles the sky, the wall, the height and the side of the door, then
 * fills one template that calls the helpers from top to bottom. That order fixes both what covers
 * what and which number each choice gets.
 */
const SKIES: readonly (readonly [string, string])[] = [
  ['#bfe0ff', '#f4fbff'],
  ['#ffd9b8', '#fff4e6'],
  ['#cfd6ff', '#f4f2ff'],
  ['#d8ecf0', '#fbfdfa'],
];
const WALLS = ['#f3e6d3', '#e9e3ee', '#f6d9c8', '#dfe7e3', '#efe9dc', '#d9dfea'];
const GOODS = ['#d9574a', '#fcae49', '#3aa76d', '#276ef1', '#fc459e', '#7577ff', '#b07a45'];

export function storefront(colour: string, word: string): string {
  const dice = new Dice(word);
  const [sky, horizon] = dice.pick(SKIES);
  const wall = dice.pick(WALLS);
  const brand = hexColour(colour);
  // A low house starts at 150 instead of 60 with the same height of 400, so it ends at 550; the
  // street, painted later from 460 on, hides the rest.
  const floors = dice.roll() < 0.5;
  const doorLeft = dice.roll() < 0.5;
  // With the door on the left, it takes 200 to 288 and the window 330 to 610; otherwise the window
  // takes 190 to 470 and the door 516 to 604, in both cases inside the house from 160 to 640.
  const windowX = doorLeft ? 330 : 190;
  const doorX = doorLeft ? 200 : 516;
  return drawing(
    800,
    560,
    `${backdrop(800, 560, sky, horizon)}
<circle cx="${dice.between(80, 720)}" cy="${dice.between(60, 110)}" r="34" fill="#fff" opacity=".8"/>
${neighbours(dice)}
<rect x="160" y="${floors ? 60 : 150}" width="480" height="400" fill="${wall}"/>
<rect x="148" y="${floors ? 48 : 138}" width="504" height="20" rx="4" fill="${tint(wall, -0.18)}"/>
${floors ? upstairs(wall) : ''}
<rect x="176" y="186" width="448" height="44" rx="6" fill="${tint(brand, -0.2)}"/>
<g fill="#fff" opacity=".92"><rect x="${dice.between(310, 340)}" y="200" width="${dice.between(120, 160)}" height="14" rx="7"/><circle cx="290" cy="207" r="10"/></g>
<rect x="${windowX}" y="262" width="280" height="154" fill="#eaf4fb"/><path d="M${windowX} 416l110-154h70l-110 154z" fill="#fff" opacity=".6"/>
${shelf(dice, windowX + 18)}
<rect x="${windowX}" y="262" width="280" height="154" fill="none" stroke="${tint(brand, -0.35)}" stroke-width="9"/>
<rect x="${doorX}" y="262" width="88" height="198" rx="4" fill="${tint(brand, -0.35)}"/><rect x="${doorX + 12}" y="276" width="64" height="120" rx="3" fill="#eaf4fb"/>
<circle cx="${doorX + 74}" cy="416" r="5" fill="#fcae49"/>
${awning(brand)}
<rect y="460" width="800" height="100" fill="#d5d5dc"/><rect y="460" width="800" height="12" fill="#efeff3"/>
${dice.roll() < 0.6 ? planter(doorLeft ? 112 : 620) : ''}${tree(dice, doorLeft ? 700 : 90)}`,
  );
}

function awning(brand: string): string {
  // Ten stripes of 47.2 make 472, the width of the bar across their top; another count needs
  // another width.
  const stripes = Array.from({ length: 10 }, (_, index) => {
    const x = 164 + index * 47.2;
    return `<path d="M${x} 228h47.2v44a23.6 20 0 0 1-47.2 0z" fill="${index % 2 ? '#fffaf0' : brand}"/>`;
  });
  return `${stripes.join('')}<rect x="164" y="224" width="472" height="10" fill="${tint(brand, -0.3)}"/>`;
}

function shelf(dice: Dice, left: number): string {
  // Each good uses three rolls, for height, colour and form, even though a ball ignores the
  // height, so the numbers left for the planter and the tree don't depend on the forms.
  const goods = Array.from({ length: 7 }, (_, index) => {
    const height = Math.round(dice.between(22, 54));
    const x = left + 4 + index * 34;
    const colour = dice.pick(GOODS);
    return dice.roll() < 0.3
      ? `<circle cx="${x + 13}" cy="387" r="13" fill="${colour}"/>`
      : `<rect x="${x}" y="${400 - height}" width="25" height="${height}" rx="4" fill="${colour}"/>`;
  });
  return `${goods.join('')}<rect x="${left - 12}" y="400" width="268" height="10" fill="#b07a45"/>`;
}

function upstairs(wall: string): string {
  return [191, 311, 431, 551]
    .map(
      (x) =>
        `<rect x="${x}" y="88" width="58" height="72" rx="4" fill="#cfe2f2" stroke="${tint(wall, -0.25)}" stroke-width="6"/><path d="M${x + 29} 88v72M${x} 124h58" stroke="${tint(wall, -0.25)}" stroke-width="4"/>`,
    )
    .join('');
}

/**
 * With a height of 340 and a top at 130 or lower, the houses reach down to at least 470, so the
 * street hides their foot.
 */
function neighbours(dice: Dice): string {
  return [-20, 60, 630, 720]
    .map(
      (x) =>
        `<rect x="${x}" y="${dice.between(130, 250)}" width="110" height="340" fill="${tint(dice.pick(WALLS), 0.35)}" opacity=".85"/>`,
    )
    .join('');
}

function tree(dice: Dice, x: number): string {
  const green = dice.pick(['#3aa76d', '#5bb884', '#8fbf5a', '#d99a3d']);
  return `<rect x="${x - 6}" y="370" width="12" height="96" fill="#7d5233"/><circle cx="${x}" cy="330" r="56" fill="${green}"/><circle cx="${x - 18}" cy="314" r="28" fill="#fff" opacity=".16"/>`;
}

/**
 * Here x is the left edge, whereas tree takes its middle. The box is painted last and hides the
 * foot of the plants.
 */
function planter(x: number): string {
  return `<g fill="#3aa76d"><circle cx="${x + 14}" cy="418" r="17"/><circle cx="${x + 36}" cy="412" r="20"/><circle cx="${x + 58}" cy="418" r="17"/></g><g fill="#fc459e"><circle cx="${x + 16}" cy="412" r="5"/><circle cx="${x + 40}" cy="404" r="5"/><circle cx="${x + 58}" cy="416" r="5"/></g><rect x="${x}" y="428" width="72" height="36" rx="5" fill="#b07a45"/>`;
}
