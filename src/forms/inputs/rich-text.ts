/**
 * The editor of formatted text. It edits a document of its own (an iframe) in which no scripts run, and cleans all markup
 * that is loaded or pasted. Its code is only loaded when a text can be edited.
 */
import { mentionTag } from '@design-system/cards/entries/mentions';
import { keepComposingKeys } from '@helpers/composing';
import { userDisplayName } from '@helpers/text';
import { HAS_LINES, escapeMarkup, looksLikeHtml, sanitizeMarkup, withLines } from '@helpers/markup';
import type { Mention } from '@models/mention';
import { Jodit } from 'jodit/esm/jodit.js';
// The plugins are imported one by one, because the complete package contains a toolbar, which is not shown, with its words
// in thirty languages.
import 'jodit/esm/plugins/backspace/backspace.js';
import 'jodit/esm/plugins/bold/bold.js';
import 'jodit/esm/plugins/delete/delete.js';
import 'jodit/esm/plugins/dtd/dtd.js';
import 'jodit/esm/plugins/enter/enter.js';
import 'jodit/esm/plugins/format-block/format-block.js';
import 'jodit/esm/plugins/hotkeys/hotkeys.js';
import 'jodit/esm/plugins/iframe/iframe.js';
import 'jodit/esm/plugins/link/link.js';
import 'jodit/esm/plugins/ordered-list/ordered-list.js';
import 'jodit/esm/plugins/redo-undo/redo-undo.js';
import 'jodit/esm/plugins/size/size.js';
import 'jodit/esm/plugins/wrap-nodes/wrap-nodes.js';
import type { NamedUser } from './mention-editor';

export type TextCommand = 'bold' | 'italic' | 'underline' | 'insertUnorderedList' | 'insertOrderedList' | 'undo' | 'redo';

interface Listener {
  /** Called after each change of the text, whether it was typed, pasted or made by a command. */
  onChange(): void;
  /** Called when something was typed, after it has been added to the text. */
  onInput(event: InputEvent): void;
  onFocus(): void;
  onBlur(): void;
  /** Called when the caret may have moved, so that the toolbar can show whether the text there is bold, and so on. */
  onMove(): void;
}

interface Look {
  label: string;
  placeholder: string;
  zIndex: number;
}

/** Where somebody has typed "@": the text node, and the position behind the sign. */
export interface MentionPlace {
  text: Text;
  offset: number;
}

/** A text that contains one of these is not empty, even without any words. */
const SAYING = 'img, video, audio, iframe, table, hr';

/** Turns a text that was typed into a plain box into markup, with `<br>` for its line breaks. */
export function markupOf(text: string): string {
  if (HAS_LINES.test(text)) return text;
  return withLines(looksLikeHtml(text) || /&(#\d+|[a-z]+\d*);/i.test(text) ? text : escapeMarkup(text));
}

export class RichText {
  private readonly jodit: Jodit;
  private isBeingFilled = false;

  constructor(
    private readonly place: HTMLElement,
    { label, placeholder, zIndex }: Look,
    listener: Listener,
  ) {
    const source = document.createElement('textarea');
    place.append(source);
    this.jodit = Jodit.make(source, {
      iframe: true,
      // Without it the tab key would skip the text.
      tabIndex: 0,
      iframeSandbox: 'allow-same-origin',
      iframeTitle: label,
      iframeStyle: styleOf(place),
      toolbar: false,
      showCharsCounter: false,
      showWordsCounter: false,
      showXPathInStatusbar: false,
      zIndex,
      height: 'auto',
      minHeight: 96,
      popupRoot: place,
      hidePoweredByJodit: true,
      spellcheck: true,
      useNativeTooltip: true,
      defaultTimeout: 300,
      direction: document.dir || 'ltr',
    } as Parameters<typeof Jodit.make>[1]) as Jodit;
    keepComposingKeys(this.document.defaultView as Window);
    const { body } = this;
    for (const [name, value] of Object.entries({ role: 'textbox', 'aria-multiline': 'true', 'aria-label': label })) {
      body.setAttribute(name, value);
    }
    body.dataset['placeholder'] = placeholder;
    // The library handles keys such as Backspace itself, and then the browser sends no "input" event.
    this.jodit.e.on('change', () => {
      if (this.isBeingFilled) return;
      this.markEmpty();
      listener.onChange();
    });
    body.addEventListener('input', (event) => listener.onInput(event as InputEvent));
    body.addEventListener('focus', () => listener.onFocus());
    body.addEventListener('blur', () => listener.onBlur());
    body.addEventListener('keydown', (event) => this.onKeyDown(event));
    body.addEventListener('keyup', (event) => this.passOn(event));
    for (const name of ['paste', 'drop'] as const) body.addEventListener(name, (event) => this.onPaste(event), true);
    this.document.addEventListener('selectionchange', () => listener.onMove());
  }

  get document(): Document {
    return this.jodit.ed;
  }
  get body(): HTMLElement {
    return this.jodit.editor;
  }

  get value(): string {
    const { body } = this;
    if (!body.textContent?.replace(/[\s\u200b\ufeff]/g, '') && !body.querySelector(SAYING)) return '';
    // Browsers add a `<br>` to the end of a line while it is typed.
    return this.jodit.value.replace(/ contenteditable="false"/g, '').replace(/(?<=[^>])<br>(?=<\/)/g, '');
  }
  set value(text: string) {
    const markup = sanitizeMarkup(markupOf(text));
    this.isBeingFilled = true;
    // The tag of a person can only be deleted as a whole, and nobody can type into it.
    this.jodit.value = markup.replace(/<zux-mention-tag\b/g, '<zux-mention-tag contenteditable="false"');
    this.isBeingFilled = false;
    this.markEmpty();
  }

  set isDisabled(isDisabled: boolean) {
    this.jodit.setReadOnly(isDisabled);
    this.body.setAttribute('aria-disabled', String(isDisabled));
  }

  get mentions(): Mention[] {
    return Array.from(this.body.querySelectorAll<HTMLElement>('zux-mention-tag[data-id]'), ({ dataset, textContent }) => ({
      id: dataset['id'],
      content: textContent ?? '',
    }));
  }

  run(command: TextCommand): void {
    this.focus();
    this.jodit.execCommand(command);
    this.markEmpty();
  }

  isOn(command: TextCommand): boolean {
    return this.document.queryCommandState(command);
  }

  focus(): void {
    this.jodit.iframe?.focus();
    this.body.focus();
  }

  blur(): void {
    this.body.blur();
  }

  resize(): void {
    this.jodit.e.fire('resize');
  }

  destroy(): void {
    this.jodit.destruct();
    this.place.replaceChildren();
  }

  /** The place of the "@", if one was just typed at the beginning of a word. An "@" within a word belongs to an e-mail address. */
  mentionStart(): MentionPlace | undefined {
    const range = this.caret();
    const text = range?.startContainer;
    if (!range || text?.nodeType !== Node.TEXT_NODE) return undefined;
    const before = (text as Text).data.slice(0, range.startOffset).replace(/[\u200b\ufeff]/g, '');
    return /(^|\s)@$/.test(before) ? { text: text as Text, offset: range.startOffset } : undefined;
  }

  /** Replaces the typed "@" by the names of these people, and puts the caret behind them. */
  name(users: readonly NamedUser[], { text, offset }: MentionPlace): void {
    if (!text.isConnected) return;
    const rest = text.splitText(offset);
    text.deleteData(offset - 1, 1);
    const holder = this.document.createElement('div');
    const tags = users.map((user) => mentionTag({ id: user._id, content: `@${userDisplayName(user)}` }, true) ?? '');
    holder.innerHTML = tags.map((tag) => `${tag}\u00a0`).join('');
    for (const tag of holder.querySelectorAll<HTMLElement>('zux-mention-tag')) tag.contentEditable = 'false';
    const end = holder.lastChild;
    rest.before(...holder.childNodes);
    if (/^\s/.test(rest.data)) rest.deleteData(0, 1);
    this.focus();
    if (end) this.document.getSelection()?.collapse(end, 1);
    this.jodit.synchronizeValues();
  }

  private caret(): Range | undefined {
    const selection = this.document.getSelection();
    return selection?.isCollapsed && selection.rangeCount ? selection.getRangeAt(0) : undefined;
  }

  private markEmpty(): void {
    this.body.classList.toggle('empty', !this.body.textContent && !this.body.querySelector(`${SAYING}, li`));
  }

  private onKeyDown(event: KeyboardEvent): void {
    this.passOn(event);
    if (event.key === 'Backspace') this.removeName(event);
  }

  /** Key events do not leave the iframe. Escape is sent on to the page, where it closes the dialog around the editor. */
  private passOn({ key, type }: KeyboardEvent): void {
    if (key === 'Escape') this.place.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true, composed: true }));
  }

  private removeName(event: KeyboardEvent): void {
    const range = this.caret();
    if (!range) return;
    const { startContainer: node, startOffset: offset } = range;
    const isText = node.nodeType === Node.TEXT_NODE;
    if (isText && offset > 0) return;
    const before = isText ? node.previousSibling : node.childNodes[offset - 1];
    if (before?.nodeName !== 'ZUX-MENTION-TAG') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    (before as Element).remove();
    this.jodit.synchronizeValues();
  }

  /** Cleans pasted and dropped content before it is inserted. */
  private onPaste(event: ClipboardEvent | DragEvent): void {
    const data = 'clipboardData' in event ? event.clipboardData : (event as DragEvent).dataTransfer;
    event.preventDefault();
    event.stopImmediatePropagation();
    const markup = data?.getData('text/html');
    const text = data?.getData('text/plain') ?? '';
    const safe = markup ? sanitizeMarkup(markup) : escapeMarkup(text).replace(/\r\n|\r|\n/g, '<br>');
    if (!safe) return;
    this.document.execCommand('insertHTML', false, safe);
  }
}

/**
 * The styles of the iframe's document. It has none of the page's styles, so it gets the colours and fonts of the place where
 * the editor stands.
 */
function styleOf(place: HTMLElement): string {
  const look = getComputedStyle(place);
  const faces = [...document.styleSheets].flatMap((sheet) => {
    try {
      return [...sheet.cssRules]
        .filter((rule) => rule instanceof CSSFontFaceRule)
        .map((rule) => absolute(rule.cssText, sheet.href));
    } catch {
      // Browsers do not let the page read a style sheet from another server.
      return [];
    }
  });
  return `${faces.join('\n')}
    html { margin: 0; }
    body {
      box-sizing: border-box; position: relative; margin: 0; padding: 12px 16px; outline: none; overflow-wrap: anywhere;
      font: ${look.font}; line-height: 1.5; color: ${look.color}; caret-color: ${look.getPropertyValue('--app-color')};
      background: transparent;
    }
    body.empty::before { content: attr(data-placeholder); position: absolute; opacity: 0.6; pointer-events: none; }
    p { margin: 0; } ul, ol { margin: 0; padding-inline-start: 1.5em; } img, video { max-width: 100%; }`;
}

const absolute = (rule: string, sheet: string | null): string =>
  rule.replace(/url\("?([^")]+)"?\)/g, (_, address: string) => `url("${new URL(address, sheet ?? document.baseURI).href}")`);
