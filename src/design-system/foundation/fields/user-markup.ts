/**
 * Shows texts that users and companies wrote within a template. The code that makes them safe loads with the first such
 * text.
 */
import { words } from '@helpers/words';
import { untilLoaded } from '@helpers/next-try';
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';

type Drawing = (text: string) => unknown;

/** Texts without any of the `signs` are shown as they are. With `readable`, the others are too, until the code has loaded. */
function writtenText(signs: RegExp, load: () => Promise<Drawing>, readable = false) {
  let draw: Drawing | undefined;
  return directive(
    class extends AsyncDirective {
      private text?: string;

      override render(text: string): unknown {
        this.text = text;
        if (!signs.test(text)) return text;
        if (draw) return draw(text);
        void untilLoaded(load).then((loaded) => {
          draw = loaded;
          if (this.text === text) this.setValue(loaded(text));
        });
        return readable ? text : noChange;
      }
    },
  );
}

const loadMarkup = () => import('@helpers/markup');

/** Shows markup as markup, with the line breaks that somebody has typed. */
export const userMarkup = writtenText(/[<&\n]/, async () => {
  const { sanitizeMarkup, withLines } = await loadMarkup();
  return (text) => unsafeHTML(sanitizeMarkup(withLines(text)));
});

/** The same for longer texts: web addresses in them are links. */
export const linkedMarkup = writtenText(/[<&\n]|https?:|www\./i, async () => {
  const [{ linkifyUrls, sanitizeMarkup, withLines }] = await Promise.all([
    loadMarkup(),
    import('../../widgets/overlays/zux-mention-tag'),
  ]);
  return (text) => unsafeHTML(sanitizeMarkup(linkifyUrls(withLines(text), true)));
});

/** Shows only the words of markup. A text that has no words then was no markup, and is shown as it is. */
export const wordsOfMarkup = (text: string): string => words(text).trim() || text;

const MARKDOWN = /[<&*_~`#[>|\n-]|\d[.)] |https?:|www\./i;
/** Web addresses become mention tags, which open them. */
const loadMarkdown = () =>
  Promise.all([loadMarkup(), import('@helpers/markdown'), import('../../widgets/overlays/zux-mention-tag')]);

/** Markdown, which may also hold markup; web addresses become links. */
export const userMarkdown = writtenText(MARKDOWN, async () => {
  const [{ linkifyUrls, sanitizeMarkup }, { markdownToMarkup }] = await loadMarkdown();
  return (text) => unsafeHTML(sanitizeMarkup(linkifyUrls(markdownToMarkup(text), true)));
});

/** Markdown that was typed into a plain field: tags in it are shown as text. */
export const typedMarkdown = writtenText(
  MARKDOWN,
  async () => {
    const [{ linkifyUrls, sanitizeMarkup }, { typedMarkdownToMarkup }] = await loadMarkdown();
    return (text) => unsafeHTML(sanitizeMarkup(linkifyUrls(typedMarkdownToMarkup(text), true)));
  },
  true,
);
