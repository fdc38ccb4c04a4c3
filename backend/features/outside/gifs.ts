/** Stands in for a library of moving pictures: it makes the things of the demo shops dance. */
import type { GifAnswer, OutsideGif } from '@contract/outside';
import { once } from '@helpers/async';
import sharp from 'sharp';
import { ownAddress } from '../../media/addresses';
import { thing } from '../../seed/drawings/product';
import { drawing, tint } from '../../seed/drawings/svg';

/**
 * Twelve frames of 80 ms each make a round of 960 ms. The moments run from 0 to 11/12 and leave
 * out 1, where each movement is back at its start, so no picture shows twice in a row.
 */
const FRAMES = 12;
const THINGS = ['mug', 'candle', 'plant', 'lamp', 'cheese', 'bread', 'book', 'globe', 'basket', 'soap'];
const COLOURS = ['#276ef1', '#fc459e', '#3aa76d', '#fcae49', '#7577ff', '#d9574a'];

/** For each movement, the words by which people find it, and where the thing is at each moment, from 0 to 1. */
const MOVES: Record<string, { words: string; at(share: number): string }> = {
  Jumping: { words: 'yes happy bravo hello', at: (t) => `translate(0 ${-90 * Math.abs(Math.sin(t * 2 * Math.PI))})` },
  Dancing: { words: 'party thank you thanks weekend', at: (t) => `rotate(${14 * Math.sin(t * 2 * Math.PI)} 300 470)` },
  Spinning: { words: 'wow surprise monday', at: (t) => `rotate(${360 * t} 300 300)` },
  Shaking: { words: 'no oops sorry late', at: (t) => `translate(${34 * Math.sin(t * 4 * Math.PI)} 0)` },
};

/**
 * Four movements with ten things make 40 pictures, such as "jumping-mug" with the title "Jumping
 * mug". The draw function splits the title at its one space, so neither part may hold another.
 */
const GIFS = Object.entries(MOVES).flatMap(([move, { words }]) =>
  THINGS.map((name) => ({ id: `${move.toLowerCase()}-${name}`, title: `${move} ${name}`, words })),
);

/**
 * The name built here must fit the pattern in drawGif, which knows the widths 100 and 400 only.
 */
const addressOf = (id: string, isSticker: boolean, width: number): string =>
  ownAddress(`external/gif/${id}-${isSticker ? 'sticker' : 'gif'}-${width}.gif`);

export function listGifs(type: string, search: string, offset: number, limit: number): GifAnswer {
  const words = search.toLowerCase().split(/\s+/).filter(Boolean);
  // Each word must occur somewhere in the title or the movement's words, even as part of a longer
  // word: "party" finds ten pictures, "party mug" one. An empty search finds all 40.
  const found = GIFS.filter((gif) => words.every((word) => `${gif.title} ${gif.words}`.toLowerCase().includes(word)));
  const isSticker = type === 'stickers';
  const data = found.slice(offset, offset + limit).map(({ id, title }): OutsideGif => ({
    id,
    title,
    type: isSticker ? 'sticker' : 'gif',
    embed_url: addressOf(id, isSticker, 400),
    images: {
      downsized: { url: addressOf(id, isSticker, 400) },
      fixed_width_small: { url: addressOf(id, isSticker, 100) },
    },
  }));
  // The total counts what was found before the page was cut out, so it stays the same beyond the
  // last page.
  return { data, pagination: { total_count: found.length, count: data.length, offset } };
}

/**
 * Only names of known pictures get in, so it holds at most 160 entries: 40 pictures, two kinds,
 * two widths.
 */
const drawn = new Map<string, () => Promise<Buffer>>();

/** Draws the picture of that name; nothing when there is none. */
export function drawGif(name: string): Promise<Buffer> | undefined {
  // A name that does not fit leaves the id undefined, which no picture has, so the search below
  // gives -1.
  const [, id, kind, width] = /^([a-z]+-[a-z]+)-(gif|sticker)-(100|400)\.gif$/.exec(name) ?? [];
  const at = GIFS.findIndex((gif) => gif.id === id);
  if (at < 0) return undefined;
  // The function is kept before it is called, so requests at the same time share it.
  const picture = drawn.get(name) ?? once(() => draw(at, kind === 'sticker', Number(width)));
  drawn.set(name, picture);
  return picture();
}

async function draw(at: number, isSticker: boolean, width: number): Promise<Buffer> {
  const [move, shape] = GIFS[at]!.title.split(' ') as [string, string];
  const colour = COLOURS[at % COLOURS.length]!;
  const ground = isSticker ? '' : `<rect width="600" height="600" fill="${tint(colour, 0.8)}"/>`;
  const frames = Array.from({ length: FRAMES }, (_, frame) => {
    const place = MOVES[move]!.at(frame / FRAMES);
    const svg = drawing(600, 600, `${ground}<g transform="${place}">${thing(shape, colour)}</g>`);
    return sharp(Buffer.from(svg)).resize(width).png().toBuffer();
  });
  const delay = Array.from({ length: FRAMES }, () => 80);
  // Promise.all keeps the frames in their order, whichever is done first. A loop of 0 repeats for
  // ever.
  return sharp(await Promise.all(frames), { join: { animated: true } })
    .gif({ delay, loop: 0 })
    .toBuffer();
}
