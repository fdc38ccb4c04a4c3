/** The keys by which people confirm, drop or choose a word that is still being composed, as in Japanese. */
const KEYS = /^(Numpad)?(Enter|Escape|Tab|Arrow)/;

/**
 * Keeps such keys of an unfinished word from all handlers of a window, which would send a message or close a dialog. Only the
 * key code 229 tells them: `isComposing` is also true for "Go" and "Done" on Android, and false for Enter in Safari.
 */
export function keepComposingKeys(place: Window): void {
  const held = new Set<string>();
  const keep = (event: KeyboardEvent): void => {
    const { type, keyCode } = event;
    // On Windows only the code tells the key; keyboards on a screen may have none.
    const pressed = event.code || event.key;
    const wasHeld = held.delete(pressed);
    const isOfWord = type === 'keydown' ? keyCode === 229 && KEYS.test(pressed) : wasHeld;
    if (!isOfWord) return;
    if (type === 'keydown') held.add(pressed);
    event.stopImmediatePropagation();
  };
  for (const type of ['keydown', 'keyup'] as const) place.addEventListener(type, keep, true);
}
