/** Puts a library's style sheet into a shadow root, before the element's own styles, which may change it. */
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
