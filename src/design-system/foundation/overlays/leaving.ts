/**
 * Overlays that are closing. The caller gets an overlay's answer only after it has gone, which takes a while on a slow
 * device.
 */
const leaving = new Set<Promise<unknown>>();

export function keepLeaving<Result>(going: Promise<Result>): Promise<Result> {
  const gone = going.finally(() => leaving.delete(gone));
  leaving.add(gone);
  return gone;
}

/** Resolves when all closing overlays have gone, and those who opened them have got the answers. */
export async function untilAnswered(): Promise<void> {
  if (!leaving.size) return;
  await Promise.allSettled(leaving);
  await new Promise((resolve) => setTimeout(resolve));
}
