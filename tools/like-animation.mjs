/**
 * Draws the animation of the heart that fills itself: 24 pictures in a row in one file. Run `node tools/like-animation.mjs`
 * after changing this file.
 */
import sharp from 'sharp';

const FRAMES = 24;
const SIZE = 120;
/** Room for the sparks around the icon, whose box has 32 pixels. */
const MARGIN = 9;
const BOX = 32 + 2 * MARGIN;
const HEART = 'M26 16.76l-10 9.9l-10-9.9a6.67 6.67 0 1 1 10-8.75a6.67 6.67 0 1 1 10 8.76';
const SPARKS = ['#f46885', '#7577ff', '#fcae49', '#3aa76d', '#276ef1', '#fc459e', '#fed05b'];

const between = (value, from, to) => Math.min(1, Math.max(0, (value - from) / (to - from)));
const easeOut = (value) => 1 - (1 - value) ** 3;
/** An easing that goes a little too far and comes back. */
const swing = (value) => 1 + 2.7 * (value - 1) ** 3 + 1.7 * (value - 1) ** 2;

function frame(index) {
  const time = index / (FRAMES - 1);
  if (time === 0) return `<path d="${HEART}" fill="none" stroke="#807f83" stroke-width="2" stroke-linejoin="round"/>`;
  const ring = easeOut(between(time, 0, 0.45));
  const ringWidth = 6 * (1 - between(time, 0.1, 0.5));
  const heart = swing(between(time, 0.2, 0.75));
  const spark = easeOut(between(time, 0.3, 1));
  const sparkSize = 1.8 * (1 - between(time, 0.55, 1));
  const sparks = SPARKS.map((color, number) => {
    const angle = (number / SPARKS.length) * 2 * Math.PI - Math.PI / 2;
    const reach = 11 + 11 * spark;
    const [x, y] = [16 + reach * Math.cos(angle), 16 + reach * Math.sin(angle)];
    return `<circle cx="${x}" cy="${y}" r="${sparkSize}" fill="${color}"/>`;
  });
  return `
    ${time < 0.5 ? `<circle cx="16" cy="16" r="${2 + 9 * ring}" fill="none" stroke="#f46885" stroke-width="${ringWidth}" opacity="0.6"/>` : ''}
    ${time > 0.3 && time < 1 ? sparks.join('') : ''}
    <path d="${HEART}" fill="#f46885" stroke="#f46885" stroke-width="2" stroke-linejoin="round"
      transform="translate(16 16) scale(${Math.max(0, heart)}) translate(-16 -16)"/>`;
}

const frames = Array.from(
  { length: FRAMES },
  (_, index) =>
    `<svg x="${index * BOX}" width="${BOX}" height="${BOX}" viewBox="${-MARGIN} ${-MARGIN} ${BOX} ${BOX}">${frame(index)}</svg>`,
);
const sprite = `<svg xmlns="http://www.w3.org/2000/svg" width="${FRAMES * SIZE}" height="${SIZE}" viewBox="0 0 ${FRAMES * BOX} ${BOX}">${frames.join('')}</svg>`;
await sharp(Buffer.from(sprite)).png({ palette: true, quality: 90, effort: 10 }).toFile('src/assets/icon/like_animation.png');
