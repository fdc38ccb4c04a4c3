/** Overlays on their way out. Whoever opened one has its answer only when it has gone, which takes a slow device a while. */
const leaving = new Set<Promise<unknown>>();

export function keepLeaving<Result>(going: Promise<Result>): Promise<Result> {
  const gone = going.finally(() => leaving.delete(gone));
  leaving.add(gone);
  return gone;
}

/** Resolves when those that leave have gone, and their openers have taken the answers. */
export async function untilAnswered(): Promise<void> {
  if (!leaving.size) return;
  await Promise.allSettled(leaving);
  await new Promise((resolve) => setTimeout(resolve));
}
