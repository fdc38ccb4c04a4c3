/** Turns Markdown into markup, as people write it in posts, comments and answers. The result must still be made safe. */
import { Marked, Tokenizer } from 'marked';

/** Addresses become links later, by the same function as in all other texts. */
const url = () => undefined;

const markdown = new Marked({ breaks: true, tokenizer: { url } });

/** For text from a plain field: tags in it are text, except those of mentions, which the client has put in. */
const plain = new Marked({
  breaks: true,
  tokenizer: {
    url,
    html: () => undefined,
    tag(source) {
      return /^<\/?zux-mention-tag\b/.test(source) ? Tokenizer.prototype.tag.call(this, source) : undefined;
    },
  },
});

export const markdownToMarkup = (text: string): string => markdown.parse(text, { async: false }).trim();

/** Mentions are markup already and must stay so; the other match is the "&" of what looks like an escaped character. */
const MENTION_OR_ENTITY = /<zux-mention-tag\b[^>]*>[^<]*<\/zux-mention-tag>|&(?=#?\w+;)/g;

/** The same for text from a plain field, in which "<b>" and "&lt;" are meant literally. */
export const typedMarkdownToMarkup = (text: string): string =>
  plain
    .parse(
      text.replace(MENTION_OR_ENTITY, (found) => (found === '&' ? '&amp;' : found)),
      { async: false },
    )
    .trim();
