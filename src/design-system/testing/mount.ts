/** For specs and the workshop: draws a template into the page and waits until its elements are drawn. */
import { LitElement, TemplateResult, render } from 'lit';

const mounted: HTMLElement[] = [];

/** Draws `template` inside a host of the given layout and resolves with its first element. */
export async function mount<T extends HTMLElement = HTMLElement>(
  template: TemplateResult,
  layout: 'web' | 'mobile' = 'web',
): Promise<T> {
  const frame = document.createElement('zux-device');
  frame.className = layout;
  // Elements are hidden until their code has loaded, and hidden elements can't take the focus.
  frame.style.visibility = 'visible';
  document.body.append(frame);
  mounted.push(frame);
  render(template, frame);
  const element = frame.firstElementChild as T;
  await settled(element);
  return element;
}

/** Waits until the element has been updated, and all elements within it, too. */
export async function settled(element: Element): Promise<void> {
  if (element instanceof LitElement) await element.updateComplete;
  for (const child of [...(element.shadowRoot?.querySelectorAll('*') ?? []), ...element.querySelectorAll('*')]) {
    if (child instanceof LitElement) await settled(child);
  }
}

/** Removes everything that was mounted; specs call it after each test. */
export function unmountAll(): void {
  for (const frame of mounted.splice(0)) frame.remove();
}
