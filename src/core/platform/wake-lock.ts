/** Keeps the screen on while something needs it, such as a recording. */
const wishes = new Set<object>();
let lock: WakeLockSentinel | undefined;

/**
 * Keeps the screen on until the returned function is called. The system releases the lock when the app is hidden, so it is asked
 * for again later.
 */
export function keepAppAwake(): () => void {
  const wish = {};
  wishes.add(wish);
  document.addEventListener('visibilitychange', renew);
  void renew();
  return () => {
    wishes.delete(wish);
    if (wishes.size) return;
    document.removeEventListener('visibilitychange', renew);
    void lock?.release().catch(() => undefined);
    lock = undefined;
  };
}

const isHeld = (): boolean => lock?.released === false;

async function renew(): Promise<void> {
  if (document.visibilityState !== 'visible' || isHeld()) return;
  // Refused, for example, when the battery is low.
  const granted = await navigator.wakeLock?.request('screen').catch(() => undefined);
  // Meanwhile another request may have been granted, or nobody needs it any more.
  if (wishes.size && !isHeld()) lock = granted;
  else await granted?.release();
}
