/**
 * The service worker of the client, which answers from the device when the server can't be reached.
 * `tools/service-worker.mjs` writes it, another one with each build.
 */
import { once } from './once';
import { runtime } from './runtime';

/**
 * Resolves when the worker answers this page's requests, or when there will be no worker. Fails when it does not start, such as
 * on a weak network: the client can't start offline then, and the next call tries again.
 */
export const startWorker = once(async (): Promise<ServiceWorkerRegistration | undefined> => {
  // The native shell has all files with it. A phone that the browser plays needs the service worker, like a web page.
  if (runtime.native && !('playedPhone' in window)) return undefined;
  const isFirst = !navigator.serviceWorker?.controller;
  // Some browsers have no service workers.
  const registration = await navigator.serviceWorker?.register('update-worker.js');
  if (!registration || !isFirst) return registration;
  if (registration.installing) await untilTakenOver(registration.installing);
  if (!registration.active) throw new Error('The service worker could not be installed.');
  const urls = new Set(performance.getEntriesByType('resource').map(({ name }) => name));
  registration.active.postMessage({ type: 'KEEP', urls: [...urls] });
  return registration;
});

const untilTakenOver = (worker: ServiceWorker): Promise<void> =>
  new Promise((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', () => resolve(), { once: true });
    worker.addEventListener('statechange', () => worker.state === 'redundant' && resolve());
  });
