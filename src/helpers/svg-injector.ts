/** Puts an SVG picture into the page itself, so that its colours can follow the theme. Scripts in it are removed. */
import DOMPurify from 'dompurify';
import { themeColorValue } from './colors';

export interface SvgOptions {
  /** Can return another text or element, for example in other colours. */
  afterLoad?: (svg: SVGElement, text: string) => string | SVGElement | undefined | void;
  /** An older name for `afterLoad`. */
  beforeInject?: SvgOptions['afterLoad'];
}

const purifier = DOMPurify(window);
purifier.addHook('uponSanitizeElement', (node, { tagName }) => {
  // A style sheet may colour the picture, but not load anything.
  if (tagName === 'style' && /@import|url\(\s*['"]?(?!#|data:image)/i.test(node.textContent ?? '')) node.textContent = '';
});
purifier.addHook('uponSanitizeAttribute', (_, attribute) => {
  const { attrName, attrValue } = attribute;
  if (attrName === 'style' && /url\(\s*['"]?(?!#)|position/i.test(attrValue)) attribute.keepAttr = false;
  if (/^(xlink:)?href$/.test(attrName) && !/^(#|data:image\/(png|jpe?g|webp|gif))/i.test(attrValue)) attribute.keepAttr = false;
});

/** Reads an SVG from a text, without scripts, links, foreign content and outside files; null when the text has none. */
export function safeSvg(text: string): SVGElement | null {
  const fragment = purifier.sanitize(text, {
    USE_PROFILES: { svg: true, svgFilters: true },
    ADD_TAGS: ['use'],
    FORBID_TAGS: ['a', 'foreignObject'],
    RETURN_DOM_FRAGMENT: true,
  });
  return fragment?.querySelector<SVGElement>('svg') ?? null;
}

/** An SVG without a view box cannot be scaled: it gets one from its size in pixels. */
export function ensureSvgViewBox(svg: SVGElement): SVGElement {
  const sizes = ['width', 'height'].map((side) => svg.getAttribute(side)?.replace(/px$/, '') ?? '');
  if (!svg.hasAttribute('viewBox') && sizes.every((size) => /^\d+$/.test(size))) {
    svg.setAttribute('viewBox', `0 0 ${sizes.join(' ')}`);
  }
  return svg;
}

/** From the colours in which the client's illustrations are drawn to the theme colours that replace them. */
const THEMED: Record<string, string> = {
  '#04cc99': 'app-color',
  '#7577ff': 'app-color',
  '#f46885': 'danger-light',
  '#ffaabc': 'danger-light-20',
  '#ffd2dc': 'danger-light-40',
};

export function themeSvgColors<T>(svg: T): T {
  if (typeof svg !== 'string') return svg;
  return svg.replace(/#(04cc99|7577ff|f46885|ffaabc|ffd2dc)/gi, (color) =>
    themeColorValue(THEMED[color.toLowerCase()] as string, color),
  ) as T & string;
}

export type SvgInjector = (image: HTMLImageElement, options?: SvgOptions) => Promise<SVGElement | undefined>;

/**
 * Makes a function that replaces an image element by the SVG that it shows. What `afterLoad` returns is made safe as well.
 * When the picture can't be read, the image stays.
 */
export function createSvgInjector(defaults: SvgOptions = {}): SvgInjector {
  return async (image, options) => {
    const { afterLoad, beforeInject } = { ...defaults, ...options };
    const source = image.currentSrc || image.src;
    const text = await fetch(source).then(
      (answer) => (answer.ok ? answer.text() : ''),
      () => '',
    );
    const svg = text && safeSvg(text);
    if (!svg || !image.parentNode || source !== (image.currentSrc || image.src)) return undefined;
    ensureSvgViewBox(svg);
    const changed = (afterLoad ?? beforeInject)?.(svg, new XMLSerializer().serializeToString(svg)) || svg;
    const shown = safeSvg(typeof changed === 'string' ? changed : new XMLSerializer().serializeToString(changed));
    if (!shown) return undefined;
    for (const name of ['class', 'part']) if (image.hasAttribute(name)) shown.setAttribute(name, image.getAttribute(name) ?? '');
    if (image.alt) {
      shown.setAttribute('role', 'img');
      shown.setAttribute('aria-label', image.alt);
    } else shown.setAttribute('aria-hidden', 'true');
    image.replaceWith(shown);
    return shown;
  };
}
