/** The live updates of the played phone. Its test panel says what there is to install. */
import type { LiveUpdates } from './native-plugins';
import type { PlayedPhone } from './played-phone';

/**
 * A download takes at least 20 × 60 ms = 1.2 s and reports 5, 10 and so on up to 100 percent.
 */
const STEPS = 20;
const STEP_TIME = 60;
const CHANNEL = 'played-channel';

const pause = () => new Promise((resolve) => setTimeout(resolve, STEP_TIME));

export const playedUpdates = (phone: PlayedPhone): LiveUpdates => ({
  getConfiguration: () => Promise.resolve({ channel: localStorage.getItem(CHANNEL) ?? 'Production' }),
  configure({ channel }) {
    localStorage.setItem(CHANNEL, channel);
    return Promise.resolve();
  },
  checkForUpdate: () => Promise.resolve({ available: phone.state.update !== 'none', build: '2.0.0' }),
  async downloadUpdate(progress) {
    for (let step = 1; step <= STEPS; step++) {
      await pause();
      // Looked up anew after each wait, so switching the network off in the panel breaks a running
      // download between two reports.
      if (phone.state.network === 'none') throw new Error('The network is gone.');
      progress((100 * step) / STEPS);
    }
  },
  async extractUpdate() {
    await pause();
    if (phone.state.update === 'broken') throw new Error('The signature of the update is wrong.');
  },
  reloadApp() {
    // `set` writes to the session storage, which outlasts the reload. Without this the new page
    // would be offered the same update again.
    phone.set({ update: 'none' });
    location.reload();
    return Promise.resolve();
  },
});
