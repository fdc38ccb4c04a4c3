/**
 * Texts that users and tenants wrote, within a template. What makes them safe loads when the first of them needs it.
 */
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';

type Drawing = (text: string) => unknown;

/** Texts without any of the `signs` are shown as they are, and `readable` ones until the code has loaded. */
function writtenText(signs: RegExp, load: () => Promise<Drawing>, readable = false) {
  let draw: Drawing | undefined;
  return directive(
    class extends AsyncDirective {
      private text?: string;

      override render(text: string): unknown {
        this.text = text;
        if (!signs.test(text)) return text;
        if (draw) return draw(text);
        void load().then((loaded) => {
          draw = loaded;
          if (this.text === text) this.setValue(loaded(text));
        }, reportError);
        return readable ? text : noChange;
      }
    },
  );
}

const loadMarkup = () => import('../helpers/markup');

/** Markup, as such. */
export const userMarkup = writtenText(/[<&]/, async () => {
  const { sanitizeMarkup } = await loadMarkup();
  return (text) => unsafeHTML(sanitizeMarkup(text));
});

/** The words of markup alone; what has none was no markup. */
export const wordsOfMarkup = writtenText(/[<&]/, async () => {
  const { markupToText } = await loadMarkup();
  return (text) => markupToText(text).trim() || text;
});

const MARKDOWN = /[<&*_~`#[>|\n-]|\d[.)] |https?:/;
const loadMarkdown = () => Promise.all([loadMarkup(), import('../helpers/markdown')]);

/** Markdown that may hold markup, too. Web addresses open. */
export const userMarkdown = writtenText(MARKDOWN, async () => {
  const [{ linkifyUrls, sanitizeMarkup }, { markdownToMarkup }] = await loadMarkdown();
  return (text) => unsafeHTML(sanitizeMarkup(linkifyUrls(markdownToMarkup(text), true)));
});

/** Markdown that was typed in a plain field: tags in it are shown. */
export const typedMarkdown = writtenText(
  MARKDOWN,
  async () => {
    const [{ linkifyUrls, sanitizeMarkup }, { typedMarkdownToMarkup }] = await loadMarkdown();
    return (text) => unsafeHTML(sanitizeMarkup(linkifyUrls(typedMarkdownToMarkup(text), true)));
  },
  true,
);
