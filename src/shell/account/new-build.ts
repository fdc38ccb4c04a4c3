/** Calls the listener when the service worker has fetched a newer build of the client, which waits for a reload. */
export function followNewBuild(listener: () => void): () => void {
  let isFollowed = true;
  const tell = (): void => {
    if (isFollowed) listener();
  };
  const follow = (registration?: ServiceWorkerRegistration): void => {
    if (registration?.waiting) tell();
    registration?.addEventListener('updatefound', () => {
      const next = registration.installing;
      next?.addEventListener('statechange', () => next.state === 'installed' && registration.active && tell());
    });
  };
  navigator.serviceWorker?.getRegistration().then(follow, () => undefined);
  return () => (isFollowed = false);
}
