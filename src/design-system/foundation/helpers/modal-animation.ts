/** The name of the animation with which a modal comes ("Enter") or goes ("Leave"), sideways or upright. */
export function modalAnimationName(phase: 'Enter' | 'Leave', axis: 'X' | 'Y', reverse = false, quickview = false): string {
  // A quick view stands at the end of the page, from where reversed slides come.
  const isReversed = reverse || (quickview && axis === 'X');
  return `slide${axis}${phase}${isReversed ? 'Reverse' : ''}Animation`;
}
