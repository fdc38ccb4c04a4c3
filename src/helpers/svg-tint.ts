/**
 * Draws an SVG picture in one colour: that of the text around it, unless another is named. Parts without a fill or line stay
 * empty, and those in a colour of the theme, such as the card behind an icon, keep it.
 */
export function tintSvgElement(svg: SVGElement, color = 'currentColor'): void {
  for (const shape of [svg, ...svg.querySelectorAll<SVGElement>('*')]) {
    for (const name of ['fill', 'stroke'] as const) {
      const value = shape.style[name] || shape.getAttribute(name);
      if (value && value !== 'none' && !value.startsWith('var(')) shape.style[name] = color;
    }
  }
  if (!svg.style.fill && !svg.hasAttribute('fill')) svg.style.fill = color;
}
