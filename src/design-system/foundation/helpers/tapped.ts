/** The touch feedback of cards. Cards that are answers of a form show a choice instead. */

type MaybeElement = Element | null | undefined;

/** With `isTapped` the card looks touched, or no longer, whatever it looked like. */
export function toggleTappedClass(card: MaybeElement, component: MaybeElement, isTapped?: boolean): void {
  if (card && component && !component.classList.contains('form-choice')) card.classList.toggle('tapped', isTapped);
}

export const removeTappedClass = (card: MaybeElement, component: MaybeElement): void => toggleTappedClass(card, component, false);
