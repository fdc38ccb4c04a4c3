/** Keeps the screen on while something needs it, such as a recording. */
let isWanted = false;
let lock: WakeLockSentinel | undefined;

/** May be called repeatedly. The system releases the lock when the app is hidden, so it is asked for again when the app is back. */
export async function keepAppAwake(awake: boolean): Promise<void> {
  if (isWanted !== awake) {
    isWanted = awake;
    if (awake) document.addEventListener('visibilitychange', renew);
    else document.removeEventListener('visibilitychange', renew);
  }
  if (awake) return renew();
  await lock?.release().catch(() => undefined);
  lock = undefined;
}

async function renew(): Promise<void> {
  if (document.visibilityState !== 'visible' || (lock && !lock.released)) return;
  // Refused, for example, when the battery is low.
  const granted = await navigator.wakeLock?.request('screen').catch(() => undefined);
  if (isWanted) lock = granted;
  else await granted?.release();
}
