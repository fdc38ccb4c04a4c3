/**
 * Notices newer builds of the web client. Each build has another service worker, which is there once it has all that this
 * device needs of the build.
 */
import { startWorker } from '@core/platform/client-worker';
import { isCodeMissing } from '@core/platform/missing-code';

const HOUR = 60 * 60 * 1000;

/** Starts the service worker and checks it every hour, for people who never reload the page. */
export async function watchBuilds(): Promise<void> {
  addEventListener('unhandledrejection', tellOfMissingCode);
  const look = async (): Promise<unknown> => (await startWorker())?.update();
  setInterval(() => void look().catch(() => undefined), HOUR);
  await startWorker();
}

/** The server no longer has the code of an older build, so what somebody has pressed would do nothing, without a word. */
function tellOfMissingCode({ reason }: PromiseRejectionEvent): void {
  if (isCodeMissing(reason) && navigator.userActivation?.isActive) document.dispatchEvent(new Event('codeMissing'));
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
