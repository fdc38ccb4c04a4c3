/**
 * Plays a keyboard that composes words: Android's do until a space follows, and those for Japanese or Chinese until Enter.
 * The keys of `page.keyboard` compose nothing.
 */
import type { Page } from 'playwright/test';

const KEYS = { Enter: 13, Escape: 27 };

export async function composingKeyboardOf(page: Page) {
  const session = await page.context().newCDPSession(page);
  const send = (type: 'rawKeyDown' | 'keyUp', key: keyof typeof KEYS, windowsVirtualKeyCode = KEYS[key]) =>
    session.send('Input.dispatchKeyEvent', { type, key, code: key, windowsVirtualKeyCode });
  /** Types the word that is being composed, in place of what it was before. */
  const compose = (text: string) =>
    session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  const finish = (text: string) => session.send('Input.insertText', { text });
  const during = async (key: keyof typeof KEYS, end: () => Promise<unknown>): Promise<void> => {
    await send('rawKeyDown', key, 229);
    await end();
    await send('keyUp', key);
  };
  return {
    compose,
    finish,
    /** Ends the word with Enter. */
    confirm: (text: string) => during('Enter', () => finish(text)),
    /** Drops the word with Escape. */
    drop: () => during('Escape', () => compose('')),
    /** Presses "Go", "Search" or "Done" on Android, where the word may still be composed. */
    async go(): Promise<void> {
      await send('rawKeyDown', 'Enter');
      await send('keyUp', 'Enter');
    },
  };
}
