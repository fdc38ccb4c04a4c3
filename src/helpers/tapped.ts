/** Marks cards as touched. Cards that are answers of a form show that they are chosen instead. */

type MaybeElement = Element | null | undefined;

/** With `isTapped` the mark is set or removed, otherwise it changes. */
export function toggleTappedClass(card: MaybeElement, component: MaybeElement, isTapped?: boolean): void {
  if (card && component && !component.classList.contains('form-choice')) card.classList.toggle('tapped', isTapped);
}

export const removeTappedClass = (card: MaybeElement, component: MaybeElement): void => toggleTappedClass(card, component, false);
