/** The question of the played phone's store: how do you like this app? */
import type { RatingOptions } from './native-plugins';
import { runtime } from './runtime';

const STYLE = 'max-width:18rem;border:0;border-radius:1rem;padding:1.25rem;text-align:center;font:1rem/1.4 system-ui';

export function askForRating({ customLocale: texts, storeAppURL }: RatingOptions): Promise<void> {
  const dialog = document.createElement('dialog');
  dialog.style.cssText = STYLE;
  const line = (tag: string, text = ''): HTMLElement => Object.assign(document.createElement(tag), { textContent: text });
  // A label that is missing or empty leaves its button out.
  const button = (text: string | undefined, action?: () => unknown): void => {
    if (!text) return;
    const element = line('button', text);
    element.style.cssText = 'display:block;width:100%;margin-top:.5rem;padding:.625rem;font:inherit';
    // However the dialog closes, by a button or by Escape, `onclose` takes it out of the page.
    element.onclick = () => {
      dialog.close();
      action?.();
    };
    dialog.append(element);
  };
  dialog.append(line('strong', texts['title']), line('p', texts['message']));
  button(texts['rateButtonLabel'], () => window.open(runtime.os === 'ios' ? storeAppURL.ios : storeAppURL.android, '_blank'));
  button(texts['laterButtonLabel']);
  button(texts['cancelButtonLabel']);
  // `showModal` throws for an element outside the document, so the dialog is added first.
  document.body.append(dialog);
  dialog.onclose = () => dialog.remove();
  dialog.showModal();
  // Resolves as soon as the question is shown: callers do not learn the answer or when it was
  // given.
  return Promise.resolve();
}
