/** For what could not be loaded in a moment without a network: says when to try again. */
import { followUi } from './ui-state';

const PAUSE = 5000;

/** Resolves when the network has come or gone, at the latest after `pause` milliseconds: nobody notices some dead spots. */
export const nextTry = (pause = PAUSE): Promise<void> =>
  new Promise((resolve) => {
    const end = (): void => {
      clearTimeout(timer);
      unfollow();
      resolve();
    };
    const timer = setTimeout(end, pause);
    const unfollow = followUi(['offline'], end);
  });

/** Loads what a place on the screen waits for, and tries again after ever longer pauses until it is there. */
export async function untilLoaded<T>(load: () => Promise<T>): Promise<T> {
  for (let pause = PAUSE; ; pause *= 2) {
    try {
      return await load();
    } catch {
      await nextTry(pause);
    }
  }
}
