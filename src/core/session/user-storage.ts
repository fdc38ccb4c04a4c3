/**
 * What the browser's storage holds for whoever is signed in, beside the session itself. It goes with the user, at each logout
 * and when somebody else signs in: a feature that keeps something for its user adds the key here.
 */
const KEYS = [...['sync.dates', 'push.playerId', 'push.registeredId', 'forms.keptValues', 'start.questions']];
/** Each page with tabs keeps the one that was open last. */
const TAB = '.selectedTabIndex';

export function forgetUserStorage(): void {
  const tabs = Object.keys(localStorage).filter((key) => key.endsWith(TAB));
  for (const key of [...KEYS, ...tabs]) localStorage.removeItem(key);
}
