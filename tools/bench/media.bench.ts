/** Maps with many markers, compared with the bare map library, and players, compared with the browser's own element. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('media');
  const asked: string[] = [];
  // Listens before the first map or film is opened. Addresses such as `data:` and `blob:` are left
  // out, as they don't go to a server.
  tab.on('request', (request) => request.url().startsWith('http') && asked.push(new URL(request.url()).origin));
  // The files of the map come straight from the source folder.
  await tab.route('**/assets/map/*', (route) => route.fulfill({ path: `src${new URL(route.request().url()).pathname}` }));
  await tab.route('**/film.webm', (route) =>
    route.fulfill({ path: 'backend/seed/files/demo-full-shelf.webm', contentType: 'video/webm' }),
  );
  await compare('The first picture of a video, against the plain element', timed('film'), timed('plainFilm'), { atMost: 1.2 });
  await compare('5,000 markers, against the map library alone', timed('map'), timed('bareMap'), { atMost: 1.3, rounds: 5 });
  const own = new URL(tab.url()).origin;
  // Equal numbers mean that no other origin was asked. With 12 requests to the own origin, one
  // foreign request makes 13 against 12, which is above 1.
  await compare(
    'Requests of maps and films, against those to the own origin',
    () => asked.length,
    () => asked.filter((origin) => origin === own).length,
    { atMost: 1, rounds: 1 },
  );
  await close();
}
