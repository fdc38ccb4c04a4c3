/** The editable paragraph in which people are named: its text, and the tags that stand for them. */
import type { Mention } from '@models/mention';
import { splitByMentions } from '@design-system/cards/entries/mentions';
import { type CaretPoint, getCaretInsertPoint, setCaret } from '@design-system/foundation/helpers/caret';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/overlays/zux-mention-tag';

export interface NamedUser {
  _id: string;
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
}

/** As it is stored: plain blanks and line ends, without the empty line that browsers add at the end. */
const normaliseTypedText = (text: string): string => text.replaceAll('\u00a0', ' ').replace(/\r\n?/g, '\n').replace(/\n$/, '');

export class MentionEditor {
  constructor(private readonly paragraph: HTMLElement) {}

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

  /** Where the "@" was typed that begins a word; one within a word belongs to an address. */
  mentionStart(): CaretPoint | undefined {
    const { caret } = this;
    if (!(caret?.insertElement instanceof Text)) return undefined;
    const before = caret.insertElement.data.slice(0, caret.offset);
    return /(^|\s)@$/.test(before) ? caret : undefined;
  }

  /** The caret stands right behind somebody's name. */
  get isBehindMention(): boolean {
    const { caret } = this;
    if (!caret) return false;
    const { insertElement, offset } = caret;
    const isText = insertElement instanceof Text;
    if (isText && insertElement.data.slice(0, offset).trim()) return false;
    const before = isText ? insertElement.previousSibling : insertElement.childNodes[offset - 1];
    return before instanceof Element && before.localName === 'zux-mention-tag';
  }

  /** Names the people in the place of the "@" that asked for them. */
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

  /** Plain text at the caret, else at the end. */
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
  // It is deleted as a whole, and nothing is typed into it.
  tag.contentEditable = 'false';
  return Object.assign(tag, { preventUserView: true });
}
