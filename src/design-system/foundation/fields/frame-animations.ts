/** How the fields of lessons move in, each time that the size of their frame changes. */
import { FormFieldType } from '@helpers/field-types';

export function replayAnimation(frame: HTMLElement, type: FormFieldType | undefined): void {
  const part = (selector: string) => frame.shadowRoot?.querySelector<HTMLElement>(selector);
  const title = part('.description') ?? part('.label');
  const content = part('.content-container');
  if (type === FormFieldType.number) {
    const width = frame.clientWidth;
    if (!width) return;
    frame.style.setProperty('--container-width', `${width}px`);
    frame.style.setProperty('--container-width-reverse', `${-width}px`);
    for (const element of [title, part('.instructions')]) replay(element, 'sliding-from-left');
    replay(content, 'sliding-from-right');
  } else if (type === FormFieldType.selectimage) {
    replay(content, 'popping-in');
  } else if (type === FormFieldType.textsequence) {
    // Leaves the texts the height that the question does not take.
    frame.style.setProperty('--title-height', `${title?.offsetHeight ?? 0}px`);
  }
}

function replay(element: HTMLElement | null | undefined, animation: string): void {
  if (!element) return;
  element.classList.remove(animation);
  // An animation starts again only after the browser has drawn the element without its class: reading a size makes it do so.
  void element.offsetWidth;
  element.classList.add(animation);
}
