/** Draws a friendly flat portrait. Everything but the sex follows from the word. */
import { Dice } from '../dice';
import { backdrop, drawing, tint } from './svg';

/**
 * Composes a face from fixed SVG paths, with colours and variants picked by one Dice. portrait
 * passes that Dice on to the hair and collar helpers, so the choices share one sequence of
 * numbers, and adding, dropping or moving a roll changes the choices after it. The helpers return
 * markup, which portrait stacks from back to front.
 */
const SKINS = ['#f7d5bd', '#f0c2a0', '#e3a985', '#c98a62', '#a46a45', '#7b4a30'];
const HAIRS = ['#2b2326', '#3d2b24', '#5a3a28', '#7d5233', '#b07a45', '#d9ad6b', '#a94f32', '#8d8a8c'];
const SHIRTS = ['#7577ff', '#276ef1', '#3aa76d', '#fcae49', '#fc459e', '#d9574a', '#2f3a56', '#f4f1ea'];
const WALLS = ['#e4e4ff', '#dbe8ff', '#dcf3e6', '#fff0d9', '#ffe1ef', '#e9e9ee'];

export function portrait(sex: string, word: string): string {
  // The sex is part of the seed, so 'f' and 'm' with the same word start different sequences.
  const dice = new Dice(`${sex}${word}`);
  const skin = dice.pick(SKINS);
  // The last two skins, at indexes 4 and 5, go with the first three hair colours, the others with
  // all eight. A roll of 0.5 gives hair 1 in the first case and hair 4 in the second, so the order
  // of both lists matters.
  const hair = dice.pick(HAIRS.slice(0, SKINS.indexOf(skin) > 3 ? 3 : HAIRS.length));
  const shirt = dice.pick(SHIRTS);
  const wall = dice.pick(WALLS);
  const shade = tint(skin, -0.14);
  const [behind, before] = sex === 'f' ? womansHair(dice, hair) : mansHair(dice, hair);
  // For a sex other than 'm' the condition stops before the roll, so no number is used up and the
  // glasses take the next one.
  const beard = sex === 'm' && dice.roll() < 0.35 ? manBeard(hair) : '';
  const glasses = dice.roll() < 0.25 ? GLASSES : '';
  // team in scenes.ts looks for width="400" height="400" in the result and puts its own place and
  // size there, so the two must change together. Inside the group the middle stays where it is:
  // 200 × 1.14 − 28 = 200.
  return drawing(
    400,
    400,
    `${backdrop(400, 400, tint(wall, 0.35), tint(wall, -0.06))}
<circle cx="${dice.between(40, 360)}" cy="${dice.between(60, 140)}" r="${dice.between(70, 130)}" fill="#fff" opacity=".35"/>
<g transform="translate(-28 -40) scale(1.14)">
${behind}
<path d="M60 400c4-70 58-98 140-98s136 28 140 98z" fill="${shirt}"/>
${collar(dice, shirt, skin)}
<path d="M168 250h64v58c0 18-14 30-32 30s-32-12-32-30z" fill="${shade}"/>
<ellipse cx="128" cy="196" rx="13" ry="19" fill="${shade}"/><ellipse cx="272" cy="196" rx="13" ry="19" fill="${shade}"/>
<path d="M130 170c0-52 30-80 70-80s70 28 70 80c0 62-30 112-70 112s-70-50-70-112z" fill="${skin}"/>
<g fill="#2b2326"><ellipse cx="173" cy="192" rx="6.5" ry="8"/><ellipse cx="227" cy="192" rx="6.5" ry="8"/></g>
<g fill="none" stroke="${tint(hair, -0.2)}" stroke-width="6" stroke-linecap="round"><path d="M159 171q13-9 27-2M214 169q14-7 27 2"/></g>
<path d="M200 200q-8 20-4 25t11 2" fill="none" stroke="${tint(skin, -0.28)}" stroke-width="4.5" stroke-linecap="round"/>
<g fill="#f2705f" opacity=".22"><circle cx="155" cy="222" r="14"/><circle cx="245" cy="222" r="14"/></g>
${beard}
<path d="M177 241q23 ${Math.round(dice.between(18, 26))} 46 0q-23 7-46 0z" fill="#fff" stroke="#b3514c" stroke-width="4" stroke-linejoin="round"/>
${before}${glasses}</g>`,
  );
}

/** The hair behind the shoulders, and over the forehead. */
function womansHair(dice: Dice, hair: string): [string, string] {
  const fringe = dice.pick([
    'M128 188c-8-66 28-112 74-112 50 0 80 44 70 112-6-34-26-50-50-62-24 24-60 34-94 62z',
    'M126 186c-6-70 32-110 74-110s82 40 74 110c-10-28-14-40-30-52-34 10-66 8-92-2-14 14-20 30-26 54z',
    'M128 190c-10-70 24-114 72-114s82 42 72 114c-4-40-22-62-58-74-40 8-76 30-86 74z',
  ]);
  const length = dice.pick([
    'M112 180c0-70 38-110 88-110s88 40 88 110c0 60 6 96 22 130H90c16-34 22-70 22-130z',
    'M114 180c0-70 38-108 86-108s86 38 86 108c0 36 4 56 2 78-30 14-146 14-176 0-2-22 2-42 2-78z',
    'M158 74a42 40 0 1 1 84 0 42 40 0 1 1-84 0zM122 196c-8-76 30-122 78-122s86 46 78 122z',
    'M104 190c-14-40 6-66 20-80 10-36 46-50 76-46 34-4 66 12 76 46 16 14 34 42 20 80 10 30-2 62-22 70H126c-20-8-32-40-22-70z',
  ]);
  // The first part is painted before the shoulders and the second after the mouth, so a swap would
  // lay the long hair over the face.
  return [`<path d="${length}" fill="${tint(hair, -0.12)}"/>`, `<path d="${fringe}" fill="${hair}"/>`];
}

function mansHair(dice: Dice, hair: string): [string, string] {
  const top = dice.pick([
    'M126 182c-10-62 22-108 76-108 52 0 84 42 72 108-6-24-10-38-20-50-40 6-76 0-100-8-14 14-22 32-28 58z',
    'M126 180c-14-50 8-92 52-104 50-14 104 18 98 104-6-20-10-34-22-46-30-2-70-8-86-22-22 16-34 36-42 68z',
    'M128 176c-4-30 2-54 14-66 20-22 92-26 116 0 14 14 18 36 14 66-4-14-8-26-14-34-34-10-82-10-116 0-6 8-10 20-14 34z',
    'M124 178c-16-22-8-50 8-60 4-26 34-42 58-36 24-14 58-4 66 18 24 6 34 44 20 78-6-18-12-28-22-38-36 2-70 4-104-2-14 12-20 22-26 40z',
  ]);
  return ['', `<path d="${top}" fill="${hair}"/>`];
}

function manBeard(hair: string): string {
  return `<path d="M132 200c4 60 32 92 68 92s64-32 68-92c-8 18-14 26-26 28-26-10-58-10-84 0-12-2-18-10-26-28z" fill="${hair}" opacity=".92"/>`;
}

/**
 * All three collars are built, but a single roll chooses one; the neck is painted afterwards and
 * covers part of it.
 */
function collar(dice: Dice, shirt: string, skin: string): string {
  return dice.pick([
    `<path d="M154 306q46 62 92 0l8 6q-54 80-108 0z" fill="${tint(shirt, -0.18)}"/>`,
    `<path d="M160 304l40 58-26 24-36-72zM240 304l-40 58 26 24 36-72z" fill="${tint(shirt, 0.3)}"/>`,
    `<path d="M152 305q48 74 96 0z" fill="${tint(skin, -0.08)}"/>`,
  ]);
}

const GLASSES =
  '<g fill="#fff" fill-opacity=".18" stroke="#2b2326" stroke-width="5"><rect x="148" y="174" width="46" height="36" rx="15"/><rect x="206" y="174" width="46" height="36" rx="15"/><path d="M194 188q6-5 12 0" fill="none"/></g>';
