/** What a modal shows: an element by itself or by its tag, or a component of the framework through a delegate. */
import { loadElement } from '../../element-registry';
import { setMembers } from './overlay';
import type { FrameworkDelegate } from './overlay-options';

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
  await (element as { updateComplete?: Promise<unknown> }).updateComplete;
  return element;
}
