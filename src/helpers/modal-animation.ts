/** The name of the animation with which a modal appears ("Enter") or disappears ("Leave"), sideways or vertically. */
export function modalAnimationName(phase: 'Enter' | 'Leave', axis: 'X' | 'Y', reverse = false, quickview = false): string {
  // A quick view stands at the far edge of the page, so it slides in from there.
  const isReversed = reverse || (quickview && axis === 'X');
  return `slide${axis}${phase}${isReversed ? 'Reverse' : ''}Animation`;
}

/** The options of a modal that disappears in the same way as it appears. */
export const modalAnimations = (...way: [axis: 'X' | 'Y', reverse?: boolean, quickview?: boolean]) => ({
  enterAnimation: modalAnimationName('Enter', ...way),
  leaveAnimation: modalAnimationName('Leave', ...way),
});
