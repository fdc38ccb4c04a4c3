/** People named within a text: "@Ann" becomes a tag that leads to her. */
import { themeColorValue } from '../../foundation/helpers/colors';
import { isWebHost } from '../../foundation/helpers/device';
import { escapeMarkup } from '../../foundation/helpers/escape-markup';
import { escapeRegExp } from '../../foundation/helpers/text';
import type { Mention } from '../card-entry';

const TAG = /<zux-mention-tag\b[^>]*>([\s\S]*?)<\/zux-mention-tag>/gi;

export const hasMentionTags = (text: string): boolean => text.search(TAG) >= 0;
export const stripMentionTags = (text: string): string => text.replace(TAG, '$1');

/** `inlineColor` also reaches places without the client's styles, such as editors. */
export function mentionTag(mention: Mention, inlineColor = isWebHost()): string | undefined {
  const id = mention.id || mention.user?._id;
  const { content } = mention;
  if (!content || !id) return undefined;
  const name = escapeMarkup(content.startsWith('@') ? content : `@${content}`);
  const style = inlineColor ? ` style="color:${themeColorValue('app-color')};"` : '';
  return `<zux-mention-tag class="app-color"${style} data-description="${name}" data-id="${escapeMarkup(id)}">${name}</zux-mention-tag>`;
}

/** Puts the tags in place of the names; a text that holds tags already stays. */
export function replaceMentions<Text>(
  text: Text,
  mentions: readonly (Mention | null)[] | null | undefined,
  inlineColor?: boolean,
): Text | string {
  if (typeof text !== 'string' || text.includes('<zux-mention-tag') || !Array.isArray(mentions)) return text;
  const byContent = new Map<string, Mention>();
  for (const mention of mentions as (Mention | null)[]) {
    const content = mention?.content?.trim().toLowerCase();
    if (mention && content && !byContent.has(content)) byContent.set(content, mention);
  }
  if (!byContent.size) return text;
  // "@Anna" is looked for before "@Ann".
  const contents = [...byContent.keys()].sort((a, b) => b.length - a.length).map(escapeRegExp);
  return text.replace(new RegExp(`(?:${contents.join('|')})(?!")`, 'gi'), (found) => {
    const mention = byContent.get(found.toLowerCase());
    return mention ? (mentionTag(mention, inlineColor) ?? mention.content ?? found) : found;
  });
}
