/** Maps with many markers against the library alone, and players against the browser's own element. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('media');
  await tab.route('**/assets/map/*', (route) => route.fulfill({ path: `src${new URL(route.request().url()).pathname}` }));
  await tab.route('**/film.webm', (route) =>
    route.fulfill({ path: 'backend/seed/files/demo-full-shelf.webm', contentType: 'video/webm' }),
  );
  await compare('The first picture of a video, against the plain element', timed('film'), timed('plainFilm'), { atMost: 1.2 });
  await compare('5,000 markers, against the map library alone', timed('map'), timed('bareMap'), { atMost: 1.3, rounds: 5 });
  await close();
}
