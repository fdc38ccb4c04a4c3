/** The games in forms: whether a dragged word follows the finger on a simple phone, and how much code each game adds. */
import { readdirSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

const FOLDER = 'src/forms/games';
/** The code that all games share. The form around them has loaded its buttons and pictures already. */
const SHARED = [
  ...['game-field', 'word-game-field', 'word-game.styles'].map((name) => `${FOLDER}/${name}.ts`),
  ...['foundation/components/zux-button', 'foundation/components/zux-icon', 'foundation/fields/icon-button'].map(
    (name) => `src/design-system/${name}.ts`,
  ),
  ...['widgets/zux-img', 'widgets/zux-banner', 'widgets/zux-tooltip'].map((name) => `src/design-system/${name}.ts`),
  'src/helpers/sortable.ts',
];

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('games', true);
  await compare('A frame while a word is dragged, against a plain element', timed('word'), timed('plain'), {
    atMost: 1.2,
    rounds: 5,
  });
  await close();

  const weigh = async (paths: string[]): Promise<number> => gzipSync(await codeOf(paths)).length;
  const base = await weigh(SHARED);
  const games = readdirSync(FOLDER).filter((name) => /^zux-[a-z-]+\.ts$/.test(name));
  const weights = await Promise.all(games.map(async (name) => (await weigh([...SHARED, `${FOLDER}/${name}`])) - base));
  const heaviest = Math.max(...weights);
  const name = games[weights.indexOf(heaviest)]?.replace('.ts', '');
  await compare(
    `The heaviest game, ${name}, of 12 kB`,
    () => heaviest,
    () => 12_000,
    { atMost: 1, rounds: 1 },
  );
}
