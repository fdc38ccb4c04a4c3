/** What all pages of the augmented-reality view share: their texts, calls from the client, and messages to it. */
import { type Texts, addTranslations, setCurrentLanguage, setTranslations, translateKey } from '@helpers/texts';
import { guardSecondClicks } from '@helpers/second-click';
import { followUi } from '@helpers/ui-state';
import { type TemplateResult, render } from 'lit';
import type { ArPageMessage } from '../protocol';
import { pageStyles } from './page-styles';
import { CssScene } from './scene/css-scene';
import type { Scene } from './scene/scene';
import english from './texts.en.json';
import french from './texts.fr.json';

/** True when the page was opened in a tab of its own: then there is no client to talk to. */
export const isAlone = window.parent === window;

/** The functions that the client can call, by name, such as "World.loadTargets". */
export type PageCalls = Record<string, (...args: never[]) => unknown>;

export interface ArPage {
  scene: Scene;
  /** Draws the controls again, after a change of what they show. */
  redraw(): void;
}

/** Shows the controls over the camera's picture, and answers calls of the client from now on. */
export function startPage(controls: () => TemplateResult, calls: PageCalls = {}): ArPage {
  setTranslations(english);
  // When the page runs within the client, that tells it the user's language.
  if (isAlone && navigator.language.startsWith('fr')) loadTranslations(french, 'fr');
  const style = document.createElement('style');
  style.textContent = pageStyles.cssText;
  const [view, page] = ['div', 'main'].map((tag) => document.createElement(tag)) as [HTMLElement, HTMLElement];
  document.head.append(style);
  document.body.append(view, page);
  guardSecondClicks();
  const scene = new CssScene(view, showError);
  const redraw = (): void => void render(controls(), page);
  followUi(['texts'], redraw);
  leaveByEscape();
  const changeTrackingHeight = (height: string): void => void (scene.deviceHeight = parseFloat(height));
  answer({
    goBack,
    'translate.loadTranslations': loadTranslations,
    'World.changeTrackingHeight': changeTrackingHeight,
    ...calls,
  });
  // Not at once, since the controls may need something that the page makes after this call.
  queueMicrotask(redraw);
  return { scene, redraw };
}

export function send(message: ArPageMessage): void {
  if (!isAlone) window.parent.postMessage(message, location.origin);
}

export const close = (): void => send({ name: 'button', action: 'closeWikitudePlugin' });

/** Leaves the page with Escape. A dialog takes the key first, and may already be closed when the key is released. */
function leaveByEscape(): void {
  let isFree = false;
  addEventListener('keydown', ({ defaultPrevented }) => {
    isFree = !defaultPrevented && !document.querySelector('dialog[open], zux-ion-modal');
  });
  addEventListener('keyup', ({ key }) => isFree && key === 'Escape' && close());
}

/** The phone's back button does the same as Escape. Simulated keys do not close the browser's own dialogs, so these are closed here. */
function goBack(): void {
  const error = [...document.querySelectorAll<HTMLDialogElement>('dialog.error')].at(-1);
  if (error) return error.close();
  for (const type of ['keydown', 'keyup']) document.body.dispatchEvent(new KeyboardEvent(type, { key: 'Escape', bubbles: true }));
}

/** Shows an error. The page goes on. */
export function showError(error: unknown): void {
  const message = error instanceof Error ? error.message : String(error);
  const dialog = Object.assign(document.createElement('dialog'), { className: 'error', ariaLabel: message });
  const text = Object.assign(document.createElement('p'), { textContent: message });
  const button = Object.assign(document.createElement('button'), { textContent: translateKey('ZUVEXAOK'), autofocus: true });
  button.onclick = () => dialog.close();
  dialog.onclose = () => dialog.remove();
  dialog.append(text, button);
  document.body.append(dialog);
  dialog.showModal();
}

/** Shows the page in the user's language, given by its code. */
function loadTranslations(texts: Texts, language = 'en'): void {
  document.documentElement.lang = language;
  setCurrentLanguage(language);
  addTranslations(texts, language);
}

/** Answers calls. They must come from the client that has opened the page, and name a function in the table. */
function answer(calls: PageCalls): void {
  addEventListener('message', ({ source, origin, data }: MessageEvent<{ call?: unknown; args?: unknown }>) => {
    if (isAlone || source !== window.parent || origin !== location.origin) return;
    const { call, args } = data ?? {};
    if (typeof call !== 'string' || !Object.hasOwn(calls, call) || !Array.isArray(args)) return;
    calls[call]?.(...(args as never[]));
  });
  if (!isAlone) window.parent.postMessage({ isReady: true }, location.origin);
}
