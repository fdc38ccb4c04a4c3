/** People named within a text: "@Ann" becomes a tag that leads to her. */
import { themeColorValue } from '@helpers/colors';
import { isWebHost } from '@helpers/device';
import { escapeMarkup } from '@helpers/escape-markup';
import { escapeRegExp } from '@helpers/text';
import type { Mention } from '@models/mention';

const TAG = /<zux-mention-tag\b[^>]*>([\s\S]*?)<\/zux-mention-tag>/gi;

export const hasMentionTags = (text: string): boolean => text.search(TAG) >= 0;
export const stripMentionTags = (text: string): string => text.replace(TAG, '$1');

/** `inlineColor` writes the colour into the tag, for places without the client's styles, such as editors. */
export function mentionTag(mention: Mention, inlineColor = isWebHost()): string | undefined {
  const id = mention.id || mention.user?._id;
  const { content } = mention;
  if (!content || !id) return undefined;
  const name = escapeMarkup(content.startsWith('@') ? content : `@${content}`);
  const style = inlineColor ? ` style="color:${themeColorValue('app-color')};"` : '';
  return `<zux-mention-tag class="app-color"${style} data-description="${name}" data-id="${escapeMarkup(id)}">${name}</zux-mention-tag>`;
}

type Mentions = readonly (Mention | null)[] | null | undefined;

/** A pattern that finds the mentioned people in a text, and the person for each name. */
function searchFor(mentions: Mentions): { names: RegExp; byContent: Map<string, Mention> } | undefined {
  const byContent = new Map<string, Mention>();
  // As they were written: "İ" in lower case is two letters, which no pattern finds in "İpek".
  const written: string[] = [];
  for (const mention of mentions ?? []) {
    // Somebody may send his own requests with any content, which the lists of all others then show.
    const isText = typeof mention?.content === 'string' && typeof (mention.id ?? mention.user?._id ?? '') === 'string';
    const content = isText && mention.content?.trim();
    // In markup, "O'Neil" is written as "O&#39;Neil".
    const names = content ? [content, escapeMarkup(content)] : [];
    for (const name of names) {
      if (!mention || byContent.has(name.toLowerCase())) continue;
      byContent.set(name.toLowerCase(), mention);
      written.push(name);
    }
  }
  if (!byContent.size) return undefined;
  // Longer names come first, or "@Anna" would be found as "@Ann".
  const contents = written.sort((a, b) => b.length - a.length).map(escapeRegExp);
  return { names: new RegExp(`(?:${contents.join('|')})(?!")`, 'gi'), byContent };
}

/** Replaces the names of mentioned people by tags; a text that holds such tags already stays as it is. */
export function replaceMentions<Text>(text: Text, mentions: Mentions, inlineColor?: boolean): Text | string {
  if (typeof text !== 'string' || text.includes('<zux-mention-tag') || !Array.isArray(mentions)) return text;
  const search = searchFor(mentions);
  if (!search) return text;
  return text.replace(search.names, (found) => {
    const mention = search.byContent.get(found.toLowerCase());
    return mention ? (mentionTag(mention, inlineColor) ?? mention.content ?? found) : found;
  });
}

/** Cuts a text into its plain pieces and its mentions. */
export function splitByMentions(text: string, mentions: Mentions): (string | Mention)[] {
  const search = searchFor(mentions);
  if (!search) return [text];
  const pieces: (string | Mention)[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(search.names)) {
    const mention = search.byContent.get(found.toLowerCase());
    if (!mention) continue;
    pieces.push(text.slice(end, index), mention);
    end = index + found.length;
  }
  return [...pieces, text.slice(end)].filter(Boolean);
}
