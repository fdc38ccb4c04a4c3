/** Newer builds of the client, on the web. A service worker that differs with each build tells of them, and keeps the start page. */
import { isNativeShell } from '@design-system/foundation/helpers/device';

const HOUR = 60 * 60 * 1000;

/** Who never leaves the page hears of them, too. */
export async function watchBuilds(): Promise<void> {
  // The native shell has all files with it. Where the browser plays one it keeps the start page, too.
  if (isNativeShell() && !('playedPhone' in window)) return;
  const isFirst = !navigator.serviceWorker?.controller;
  // Browsers without it, and clients that are served while they are written, know of no builds.
  const registration = await navigator.serviceWorker?.register('update-worker.js').catch(() => undefined);
  if (!registration) return;
  setInterval(() => void registration.update().catch(() => undefined), HOUR);
  if (!isFirst) return;
  const urls = new Set(performance.getEntriesByType('resource').map(({ name }) => name));
  (await navigator.serviceWorker.ready).active?.postMessage({ type: 'KEEP', urls: [...urls] });
}

/** Calls the listener when there is a newer build, which waits for a reload. */
export function followNewBuild(listener: () => void): () => void {
  let isFollowed = true;
  const tell = (): void => {
    if (isFollowed) listener();
  };
  const follow = (registration: ServiceWorkerRegistration): void => {
    if (registration.waiting) tell();
    registration.addEventListener('updatefound', () => {
      const next = registration.installing;
      next?.addEventListener('statechange', () => next.state === 'installed' && tell());
    });
  };
  // The first one is the build that runs.
  void navigator.serviceWorker?.ready.then(follow);
  return () => (isFollowed = false);
}
