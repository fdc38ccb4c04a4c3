/**
 * What the browser's storage holds for whoever is signed in, beside the session itself. It goes with the user, at each logout
 * and when somebody else signs in: a feature that keeps something for its user adds the key here.
 */
const KEYS = [
  ...['sync.dates', 'push.playerId', 'push.registeredId', 'forms.keptValues', 'start.questions'],
  ...['locations.selectedTabIndex', 'managerinsights.selectedTabIndex'],
];

export function forgetUserStorage(): void {
  for (const key of KEYS) localStorage.removeItem(key);
}
