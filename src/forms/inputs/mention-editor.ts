/**
 * The editable paragraph of a text area in which people can be mentioned. Reads and changes its text and the tags that stand
 * for people.
 */
import type { Mention } from '@models/mention';
import { splitByMentions } from '@design-system/cards/entries/mentions';
import { type CaretPoint, getCaretInsertPoint, setCaret } from '@helpers/caret';
import { userDisplayName } from '@helpers/text';
import '@design-system/widgets/overlays/zux-mention-tag';

export interface NamedUser {
  _id: string;
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
}

/** The text as it is stored: with ordinary spaces and line ends, without the empty line that browsers add at the end. */
const normaliseTypedText = (text: string): string => text.replaceAll('\u00a0', ' ').replace(/\r\n?/g, '\n').replace(/\n$/, '');

export class MentionEditor {
  constructor(readonly paragraph: HTMLElement) {}

  get text(): string {
    return normaliseTypedText(visibleText(this.paragraph));
  }

  get mentions(): Mention[] {
    return Array.from(this.paragraph.querySelectorAll<HTMLElement>('zux-mention-tag'), ({ dataset, textContent }) => ({
      id: dataset['id'],
      content: textContent ?? '',
    }));
  }

  fill(text: string, mentions: readonly Mention[] | null | undefined): void {
    const pieces = splitByMentions(text, mentions);
    this.paragraph.replaceChildren(...pieces.map((piece) => (typeof piece === 'string' ? piece : tagOf(piece))));
  }

  get caret(): CaretPoint | undefined {
    return getCaretInsertPoint(this.paragraph);
  }

  /** The caret, if an "@" was just typed at the beginning of a word. An "@" within a word belongs to an e-mail address. */
  mentionStart(): CaretPoint | undefined {
    const { caret } = this;
    if (!(caret?.insertElement instanceof Text)) return undefined;
    const before = caret.insertElement.data.slice(0, caret.offset);
    return /(^|\s)@$/.test(before) ? caret : undefined;
  }

  /** Whether the caret stands right behind the tag of a person. */
  get isBehindMention(): boolean {
    const { caret } = this;
    if (!caret) return false;
    const { insertElement, offset } = caret;
    const isText = insertElement instanceof Text;
    if (isText && insertElement.data.slice(0, offset).trim()) return false;
    const before = isText ? insertElement.previousSibling : insertElement.childNodes[offset - 1];
    return before instanceof Element && before.localName === 'zux-mention-tag';
  }

  /** Replaces the typed "@" by tags for these people. */
  name(users: readonly NamedUser[], { insertElement, offset }: CaretPoint): void {
    if (!(insertElement instanceof Text) || !this.paragraph.contains(insertElement)) return;
    const rest = insertElement.splitText(offset);
    insertElement.deleteData(offset - 1, 1);
    const tags = users.map((user) => tagOf({ id: user._id, content: `@${userDisplayName(user)}` }));
    rest.before(...tags.flatMap((tag) => [tag, ' ']));
    if (/^\s/.test(rest.data)) rest.deleteData(0, 1);
    const end = rest.previousSibling ?? rest;
    setCaret({ insertElement: end, offset: (end as Text).length });
  }

  /** Inserts plain text at the caret, or at the end when there is no caret. */
  insert(text: string): void {
    const point = this.caret ?? { insertElement: this.paragraph, offset: this.paragraph.childNodes.length };
    const range = document.createRange();
    range.setStart(point.insertElement, point.offset);
    const node = document.createTextNode(text);
    range.insertNode(node);
    setCaret({ insertElement: node, offset: text.length });
  }
}

function visibleText(node: Node): string {
  if (node instanceof Text) return node.data;
  if (node instanceof HTMLBRElement) return '\n';
  return Array.from(node.childNodes, visibleText).join('');
}

function tagOf({ id, content = '' }: Mention): HTMLElement {
  const tag = document.createElement('zux-mention-tag');
  tag.textContent = content.startsWith('@') ? content : `@${content}`;
  tag.className = 'app-color';
  if (id) tag.dataset['id'] = id;
  // The tag can only be deleted as a whole, and nobody can type into it.
  tag.contentEditable = 'false';
  return Object.assign(tag, { preventUserView: true });
}
