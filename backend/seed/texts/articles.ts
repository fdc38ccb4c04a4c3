/** Articles that head office has written for everybody. */
import type { DrawingKind } from '../drawings/drawing-names';

export interface Article {
  title: string;
  /**
   * This is HTML, not plain text, so a literal "<" or "&" has to be written as an entity.
   */
  text: string;
  tags: string[];
  /**
   * The kind is checked by the compiler against the known drawings, while the second part may be
   * any string. Articles may go without a picture, as the one about sold-out goods does, so
   * readers of this field must expect undefined.
   */
  picture?: [DrawingKind, string];
}

/**
 * Quotation marks inside the texts are typographic, which keeps them apart from the quotes of the
 * code.
 */
export const ARTICLES: Article[] = [
  {
    title: 'How to fold a paper bag that stands',
    text: '<p>Press the bottom flat, fold each side twice, and turn the bag over before you open it. It takes four seconds.</p>',
    tags: ['packing'],
    picture: ['spotlight', 'bag'],
  },
  {
    title: 'What to say when something is sold out',
    text: '<p>Say when it comes back, offer to call, and show what is close to it. Never say only “no”.</p>',
    tags: ['customers'],
  },
  {
    title: 'The window, step by step',
    text: '<ol><li>Clean the glass.</li><li>Put the tall things at the back.</li><li>Look at it from across the street.</li></ol>',
    tags: ['window'],
    picture: ['display', 'steps'],
  },
  {
    title: 'Goods that arrive broken',
    text: '<p>Take a photo before you unpack the rest. The carrier accepts what was reported on the same day.</p>',
    tags: ['delivery'],
    picture: ['delivery', 'broken'],
  },
  {
    title: 'Closing the till in ten minutes',
    text: '<p>Count the notes first, then the coins, then the vouchers. Write the sum down before you look at the screen.</p>',
    tags: ['till'],
  },
];
