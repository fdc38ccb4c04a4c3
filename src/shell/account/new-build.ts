/**
 * Notices newer builds of the web client. Each build has another service worker, which also keeps the start page for use
 * without a network.
 */
import { isNativeShell } from '@design-system/foundation/helpers/device';

const HOUR = 60 * 60 * 1000;

/** Registers the service worker and checks it every hour, for people who never reload the page. */
export async function watchBuilds(): Promise<void> {
  // The native shell has all files with it. A phone that the browser plays needs the service worker, like a web page.
  if (isNativeShell() && !('playedPhone' in window)) return;
  const isFirst = !navigator.serviceWorker?.controller;
  // Some browsers have no service workers, and the development server has no file for one.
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
  // The first service worker belongs to the running build; only later ones are news.
  void navigator.serviceWorker?.ready.then(follow);
  return () => (isFollowed = false);
}
