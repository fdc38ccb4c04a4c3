/** Adds the style sheet of a library to a shadow root, before the element's own styles, so that these can override it. */
const sheets = new Map<string, CSSStyleSheet>();

export function adoptLibrarySheet(root: ShadowRoot | DocumentFragment | HTMLElement, text: string): void {
  if (!(root instanceof ShadowRoot)) return;
  let sheet = sheets.get(text);
  if (!sheet) {
    sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    sheets.set(text, sheet);
  }
  if (!root.adoptedStyleSheets.includes(sheet)) root.adoptedStyleSheets = [sheet, ...root.adoptedStyleSheets];
}
