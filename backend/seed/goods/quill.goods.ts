/** What Quill sells: by catalogue and kind the title, drawing, colour, price and a line about it. */
import type { GoodsTable } from './goods-table';

// prettier-ignore
export const quillGoods: GoodsTable = {
  'Books': {
    'Fiction': [
      ['The Lighthouse Keeper’s Almanac', 'book', '276ef1', 9.99, 'A winter on a rock, and the letters that never left it.'],
      ['Salt and Small Hours', 'book', '2f8f9d', 10.99, 'Three sisters, one café, no secrets left.'],
      ['A Field Guide to Leaving', 'book', '3aa76d', 9.99, 'Short stories about trains and what they miss.'],
      ['The Orchard Tax', 'book', 'd9574a', 12.99, 'A village sues the weather.'],
      ['Paper Moons over Leith', 'book', '7577ff', 9.99, 'A printer, a forger and a very long night.'],
      ['The Quiet Machine', 'book', '2f3a56', 11.99, 'Somebody in the archive is answering back.'],
    ],
    'Children': [
      ['Otto and the Borrowed Hat', 'book', 'fcae49', 7.99, 'For listeners from three.'],
      ['Where Puddles Go', 'book', '276ef1', 7.99, 'For listeners from three.'],
      ['The Snail Who Won', 'book', '8fbf5a', 6.99, 'For first readers.'],
      ['Midnight at the Toy Hospital', 'book', 'fc459e', 8.99, 'For readers from eight.'],
      ['My First Atlas', 'book', '3aa76d', 14.99, 'With flaps that hold.'],
    ],
    'Facts and craft': [
      ['Bread for Impatient People', 'book', 'b07a45', 16.99, 'Forty loaves, most of them today.'],
      ['Bridges, Explained', 'book', '2f3a56', 18.99, 'Why they stand, and when they did not.'],
      ['A Year in One Garden', 'book', '3aa76d', 15.99, 'What to do, week by week.'],
      ['Knots and Their Stories', 'book', '276ef1', 12.99, 'With a piece of cord.'],
    ],
  },
  'Stationery': {
    'Notebooks': [
      ['Pocket notebook, plain', 'notebook', 'd9574a', 6.5, '96 pages, lies flat.'],
      ['Pocket notebook, dotted', 'notebook', '0b7a75', 6.5, '96 pages, lies flat.'],
      ['Notebook A5, ruled', 'notebook', '276ef1', 11, '192 pages, two ribbons.'],
      ['Notebook A5, plain', 'notebook', '2f3a56', 11, '192 pages, two ribbons.'],
      ['Notebook A4, squared', 'notebook', '7577ff', 14, 'For sums and floor plans.'],
      ['Week planner', 'notebook', 'fc459e', 13, 'Starts on any Monday.'],
    ],
    'Pens and pencils': [
      ['Fountain pen, fine', 'pen', '0b7a75', 28, 'Steel nib, takes any cartridge.'],
      ['Fountain pen, medium', 'pen', '276ef1', 28, 'Steel nib, takes any cartridge.'],
      ['Gel pen, black', 'pen', '2f3a56', 2.4, 'Dries before you smudge it.'],
      ['Gel pen, coral', 'pen', 'd9574a', 2.4, 'Dries before you smudge it.'],
      ['Pencil HB', 'pen', 'fcae49', 1.2, 'Cedar, with a rubber.'],
      ['Colouring pencils, pot of 12', 'pencils', '7577ff', 9.5, 'Soft leads that do not snap.'],
      ['Desk set, four pencils', 'pencils', '0b7a75', 7.5, 'With a felt pot.'],
      ['Ink, blue black 50 ml', 'jar', '2f3a56', 8.5, 'Permanent once dry.'],
      ['Ink, sea green 50 ml', 'jar', '2f8f9d', 8.5, 'Shades beautifully.'],
    ],
    'Post': [
      ['Cards, plain, box of 10', 'cards', '0b7a75', 8, 'With lined envelopes.'],
      ['Cards, thank you, box of 10', 'cards', 'fc459e', 9, 'With lined envelopes.'],
      ['Letter set', 'cards', '276ef1', 12, '24 sheets, 12 envelopes.'],
      ['Parcel box, small', 'box', 'b07a45', 1.8, 'Folds without tape.'],
    ],
  },
  'Gifts': {
    'At the desk': [
      ['Desk globe', 'globe', '276ef1', 34, 'Borders as of this spring.'],
      ['Reading lamp, clip', 'lamp', 'fcae49', 19, 'Holds on to any book.'],
      ['Mug “One more page”', 'mug', '0b7a75', 11, 'Large enough for a chapter.'],
      ['Mug “Quiet please”', 'mug', '2f3a56', 11, 'Large enough for a chapter.'],
      ['Book candle, old library', 'candle', 'b07a45', 17, 'Leather, dust and a little vanilla.'],
      ['Desk plant', 'plant', 'd9574a', 9.5, 'Asks for little.'],
    ],
    'To carry': [
      ['Canvas backpack', 'backpack', '0b7a75', 46, 'Fits A4 and a laptop.'],
      ['School backpack', 'backpack', 'd9574a', 39, 'With reflecting straps.'],
      ['Book bag', 'backpack', 'fcae49', 14, 'Carries eight paperbacks.'],
      ['Reading cushion', 'cushion', '7577ff', 21, 'Holds the book at an angle.'],
    ],
  },
};
