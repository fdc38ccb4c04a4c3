/** What a modal shows: an element by itself or by its tag, or a component of the framework through a delegate. */
import { loadElement } from '../../element-registry';
import { setMembers } from './overlay';
import type { FrameworkDelegate } from './overlay-options';

const LONGEST_LOADING = 1000;
/** Content that has not said that it is ready is shown all the same after this time. */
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
  // What loads for long shows itself when it can.
  await Promise.race([(element as { updateComplete?: Promise<unknown> }).updateComplete, wait(LONGEST_LOADING)]);
  return element;
}

/** Shows what was attached with the class "hide", at once or when it has raised "contentLoaded". */
export function showContent(content: HTMLElement, waits: boolean): void {
  const show = (): void => content.classList.remove('hide');
  if (!waits) return show();
  content.addEventListener('contentLoaded', show, { once: true });
  setTimeout(show, LONGEST_WAIT);
}
