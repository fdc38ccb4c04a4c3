/**
 * Makes markup safe, makes it from plain text, and cuts it. Texts of users and companies must pass `sanitizeMarkup` before
 * they are shown as markup.
 */
import DOMPurify, { type Config } from 'dompurify';
import { replaceAddresses } from './links';
import { wholeAddress } from './whole-address';
import { keepWords } from './words';

export { escapeMarkup } from './escape-markup';

const CONFIG: Config = {
  USE_PROFILES: { html: true },
  ADD_TAGS: ['zux-mention-tag', 'iframe'],
  ADD_ATTR: ['target', 'allowfullscreen'],
  // Forbidden are styles for the whole page, forms that could ask for passwords, and names that would hide the page's own.
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['id', 'name'],
};
/** Styles that affect only the text itself: nothing that moves it over the page or loads something. */
const HARMLESS_STYLE =
  /^((background-)?color|(font|text)-.+|line-height|letter-spacing|white-space|vertical-align|direction|float|clear|(max-)?(width|height)|(margin|padding)-.+|border-(?!image).+|list-style-type)$/;
/**
 * Classes for colours, and those with which editors place pictures and videos. With other classes, a text could look like
 * a part of the page.
 */
const TEXT_CLASS =
  /^(fr-[a-z-]+|(bg-)?(app-color|text-color|success|danger|warning|energized|info|royal|accent|light|dark|stable|anthracite)(-(light|ultralight|alt|orange|\d\d))*)$/;

const OWN_SERVER = `https://${location.host}`;

const purifier = DOMPurify(window);
purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
  if (attribute.attrName === 'style') attribute.attrValue = harmlessStyle((element as HTMLElement).style);
  if (attribute.attrName === 'class') {
    attribute.attrValue = attribute.attrValue
      .split(/\s+/)
      .filter((name) => TEXT_CLASS.test(name))
      .join(' ');
    attribute.keepAttr = attribute.attrValue !== '';
  }
  // A mention tag opens this address when it is tapped.
  if (attribute.attrName === 'data-url') attribute.keepAttr = /^https?:/i.test(attribute.attrValue);
});
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName === 'IFRAME') confineFrame(element as HTMLIFrameElement);
  if (element.tagName !== 'A') return;
  const href = wholeAddress(element.getAttribute('href'));
  if (href) element.setAttribute('href', href);
  // Other pages open beside the client, also by a press on a picture or on bold words within the link.
  if (leadsAway(href ?? '')) element.setAttribute('target', '_blank');
  if (element.hasAttribute('target')) element.setAttribute('rel', 'noopener noreferrer');
});

/** Browsers also read "//host" and "\\host" as addresses of other websites. */
const leadsAway = (href: string): boolean =>
  /^https?:/i.test(href) || (URL.canParse(href, OWN_SERVER) && !['', location.host].includes(new URL(href, OWN_SERVER).host));

function harmlessStyle(style: CSSStyleDeclaration): string {
  const kept = Array.from(style).filter(
    (name) => HARMLESS_STYLE.test(name) && !/url\(|calc\(|(^|\s)-/.test(style.getPropertyValue(name)),
  );
  return kept.map((name) => `${name}:${style.getPropertyValue(name)}`).join(';');
}

/**
 * Embedded videos can play, but can't lead the page away. Frames from the page's own server are removed, as they could
 * reach into the page.
 */
function confineFrame(frame: HTMLIFrameElement): void {
  const source = frame.getAttribute('src') ?? '';
  const address = URL.canParse(source, OWN_SERVER) ? new URL(source, OWN_SERVER) : null;
  if (address?.protocol !== 'https:' || address.host === location.host) return frame.remove();
  frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-presentation allow-popups');
}

/** Removes everything from markup that could run, load styles or leave its place; mention tags stay. */
export function sanitizeMarkup(markup: string | null | undefined): string {
  if (!markup || !/[<&]/.test(markup)) return markup ?? '';
  return purifier.sanitize(keepWords(markup), CONFIG);
}

/**
 * Turns web addresses into links and, unless `raw` is set, line breaks into "<br>". The text must be markup: what users
 * typed goes through `escapeMarkup` first. Addresses within tags and existing links stay.
 */
export function linkifyUrls(text: string, raw?: boolean, cssClass?: string): string;
export function linkifyUrls(text: string | null | undefined, raw?: boolean, cssClass?: string): string | undefined;
export function linkifyUrls(text: string | null | undefined, raw = false, cssClass = 'app-color'): string | undefined {
  if (!text) return text ?? undefined;
  const toTag = (address: string, whole: string): string => {
    const quoted = whole.replace(/'/g, '&#39;');
    return `<zux-mention-tag data-type='url' data-url='${quoted}' class='${cssClass}'>${address}</zux-mention-tag>`;
  };
  return outsideTags(text, (piece, isLink) => {
    const lines = raw ? piece : piece.replace(/\r\n|\r|\n/g, '<br>');
    return isLink ? lines : replaceAddresses(lines, toTag);
  });
}

/** A telephone number with its country code: "+33 4 65 71 10 00". */
const PHONE = /\+\d[\d ().\u00a0-]{6,}\d/g;

/** Turns telephone numbers within markup into links that call them. */
export const linkifyPhones = (markup: string): string =>
  outsideTags(markup, (piece, isLink) =>
    isLink ? piece : piece.replace(PHONE, (number) => `<a href="tel:${number.replace(/[^\d+]/g, '')}" dir="ltr">${number}</a>`),
  );

/** Changes only the text between the tags of markup. */
function outsideTags(markup: string, change: (piece: string, isLink: boolean) => string): string {
  let openLinks = 0;
  // Every second piece is a tag.
  const pieces = markup.split(/(<\/?[a-z][\w-]*(?=[\s/>])[^<>]*>)/i).map((piece, index) => {
    if (index % 2 === 0) return change(piece, openLinks > 0);
    if (/^<(a|zux-mention-tag)\b/i.test(piece)) openLinks++;
    else if (/^<\/(a|zux-mention-tag)\b/i.test(piece)) openLinks--;
    return piece;
  });
  return pieces.join('');
}

/** Finds markup that makes lines. A text without it was typed into a plain box and has line breaks instead. */
export const HAS_LINES = /<(p|div|br|ul|ol|li|h\d|table|blockquote|pre)\b/i;

/** Markup with `<br>` for the line breaks that somebody has typed. */
export const withLines = (markup: string): string => (HAS_LINES.test(markup) ? markup : markup.replace(/\r\n|\r|\n/g, '<br>'));

/** Whether a text contains tags, and not just the signs "<" and ">": a tag without an end tag, or with its end on the same line. */
export function looksLikeHtml(text: string): boolean {
  return text.split('\n').some((line) => {
    const opened = new Set<string>();
    for (const [tag, slash, name] of line.matchAll(/<(\/?)([a-z][\w-]*)[^<>]*>/gi)) {
      const key = name.toLowerCase();
      if (slash ? opened.has(key) : /^(br|hr|input|wbr)/.test(key) || / .*\/\s?>$/.test(tag)) return true;
      if (!slash) opened.add(key);
    }
    return false;
  });
}

/**
 * Rich text holds embedded videos in wrappers with the class "fr-video": editors need them as `span`, pages as `div`. This
 * turns the outermost ones into `div`, or back into `span` when `div` is false.
 */
export function fixRichTextVideos(markup: string, div = true): string {
  if (!markup?.includes('fr-video')) return markup;
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  const [from, to] = div ? ['span', 'div'] : ['div', 'span'];
  for (const wrapper of body.querySelectorAll(`:scope > ${from}.fr-video`)) {
    const renamed = document.createElement(to);
    for (const { name, value } of wrapper.attributes) renamed.setAttribute(name, value);
    renamed.append(...wrapper.childNodes);
    wrapper.replaceWith(renamed);
  }
  return body.innerHTML;
}
