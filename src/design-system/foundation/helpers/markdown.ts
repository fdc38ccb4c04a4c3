/** Markdown, as people write it in posts, comments and answers. The result still has to be made safe. */
import { Marked, Tokenizer } from 'marked';

/** Bare addresses are made to links with those of all other texts. */
const url = () => undefined;

const markdown = new Marked({ breaks: true, tokenizer: { url } });

/** What people type in a plain field holds no markup but the mentions that were put in. */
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

/** Mentions are markup already. */
const MENTION_OR_ENTITY = /<zux-mention-tag\b[^>]*>[^<]*<\/zux-mention-tag>|&(?=#?\w+;)/g;

/** The same for a text in which "<b>" and "&lt;" mean just that. */
export const typedMarkdownToMarkup = (text: string): string =>
  plain
    .parse(
      text.replace(MENTION_OR_ENTITY, (found) => (found === '&' ? '&amp;' : found)),
      { async: false },
    )
    .trim();
