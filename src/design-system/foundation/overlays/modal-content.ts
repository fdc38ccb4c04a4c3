/**
 * Creates the content of a modal: an element, given itself or by its tag, or a component of the application's framework,
 * through a delegate.
 */
import { loadElement } from '../../element-registry';
import { setMembers } from './overlay';
import type { FrameworkDelegate } from './overlay-options';

const LONGEST_LOADING = 1000;
/** Milliseconds after which content is shown, even if it has not said that it is ready. */
const LONGEST_WAIT = 3000;
const wait = (milliseconds: number): Promise<unknown> => new Promise((resolve) => setTimeout(resolve, milliseconds));

export async function attachContent(
  container: Element,
  component: unknown,
  props: object,
  classes: string[],
  delegate?: FrameworkDelegate,
): Promise<HTMLElement> {
  if (delegate && typeof component === 'function') return delegate.attach(container, component, props, classes);
  if (typeof component !== 'string' && !(component instanceof HTMLElement)) throw new Error('framework delegate is missing');

  const tag = typeof component === 'string' ? component : component.localName;
  if (tag.includes('-') && !(await loadElement(tag))) throw new Error(`${tag} could not be loaded`);
  const element = typeof component === 'string' ? document.createElement(component) : component;
  element.classList.add(...classes);
  setMembers(element, props);
  container.append(element);
  // Content that loads for longer appears when it can.
  await Promise.race([(element as { updateComplete?: Promise<unknown> }).updateComplete, wait(LONGEST_LOADING)]);
  return element;
}

/** Removes the class "hide" from the content, at once or after its event "contentLoaded". */
export function showContent(content: HTMLElement, waits: boolean): void {
  const show = (): void => content.classList.remove('hide');
  if (!waits) return show();
  content.addEventListener('contentLoaded', show, { once: true });
  setTimeout(show, LONGEST_WAIT);
}
