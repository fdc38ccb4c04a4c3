/** For what was opened in a dead spot and failed: starts it again with the network. */
import { isAppOffline } from './host-bridge';
import { followUi } from './ui-state';

/** Calls `start` once, when the network is back. */
export function whenOnline(start: () => unknown): void {
  const unfollow = followUi(['offline'], () => {
    if (isAppOffline()) return;
    unfollow();
    start();
  });
}
