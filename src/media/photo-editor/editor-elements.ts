/** The buttons above a photo in the editor, and the notes on the photo. */
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import {
  type PhotoAnnotation,
  DOT_SIZE,
  annotationContrastColor,
  annotationStyle,
  isEmptyAnnotation,
} from '@helpers/annotations';
import { themeColorValue } from '@helpers/colors';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/zux-tooltip';
import type { ToolbarEntry } from './toolbar';

/**
 * Turns the colour that a note stores, such as 'success', into one that can be written into a
 * style.
 */
export const valueOf = (color: string): string => themeColorValue(color, color);

/**
 * The name of the entry decides the form: 'done' becomes a button of the design system, 'cancel' a
 * button with plain text, and any other name an icon button, where the name is also that of the
 * icon. `disabled` takes effect only in the icon form.
 */
export function toolbarButton({ name, label, disabled = false }: ToolbarEntry, run: (event: Event) => unknown) {
  const text = translateKey(label);
  if (name === 'done') {
    return html`
      <zux-button color="app-color" size="medium" @click=${run}>${text}</zux-button>
    `;
  }
  if (name === 'cancel') {
    return html`
      <button class="cancel" @click=${run}>${text}</button>
    `;
  }
  // An icon has no text of its own, so the translated label is given twice: to screen readers, and
  // as a tip under the mouse.
  return html`
    <button class="tool" aria-label=${text} title=${text} ?disabled=${disabled} @click=${run}>
      <zux-icon name=${name}></zux-icon>
    </button>
  `;
}

/** Only for clicks by the keyboard: those of fingers and mice are handled by the drag handle of the note. */
const onKeyboard =
  (choose: () => unknown) =>
  (event: MouseEvent): void => {
    // This comes before the check, so that clicks by fingers and mice don't reach the elements
    // around the note either.
    event.stopPropagation();
    // `detail` counts the presses of a pointer: 1 for a single click, 2 for the second of a double
    // click, and 0 for Enter or Space on a button.
    if (!event.detail) choose();
  };

interface TextOptions {
  isActive: boolean;
  imageSize: { width: number };
  choose(): unknown;
}

/**
 * The text is not part of the template: `PhotoNotes.prepare` writes it into the element, and skips
 * the active note, so that drawing again doesn't disturb the caret. Typing goes the other way,
 * straight into `note.text`, without asking for an update.
 */
export function textNote(note: PhotoAnnotation, { isActive, imageSize, choose }: TextOptions) {
  // While the note is active, its inline position is blanked below, as inline values would win
  // over the `inset` of `.note.writing`.
  const style = annotationStyle(note, { imageSize });
  // A note is written in the middle of the photo, where a phone's keyboard does not cover it.
  if (isActive) Object.assign(style, { left: '', top: '', transform: '' });
  // There must be no space between the tags, as the hint for an empty note depends on `:empty`,
  // which a space would already prevent.
  return html`
    <div
      id=${note._id ?? ''}
      class="note ${isActive ? 'writing' : ''}"
      role="textbox"
      aria-label=${note.text || translateKey('WRITEONPHOTO')}
      data-hint=${translateKey('WRITEHERE')}
      contenteditable=${isActive ? 'plaintext-only' : 'false'}
      style=${styleMap(style)}
      @click=${onKeyboard(choose)}
      @input=${(event: Event) => void (note.text = (event.target as HTMLElement).innerText)}
    ></div>
  `;
}

interface DotOptions {
  number: number;
  isWeb: boolean;
  choose(): unknown;
  save(event: CustomEvent): unknown;
  takeAway(): unknown;
}

/**
 * The dot is a button inside the tooltip that holds its comment. A dot without a text opens its
 * tooltip for writing, through `forceEditable`.
 */
export function dotNote(dot: PhotoAnnotation, { number, isWeb, choose, save, takeAway }: DotOptions) {
  const color = dot.styles?.backgroundColor ?? 'success';
  // The contrast is found from the colour as it is stored, before `valueOf` changes it for the
  // style.
  const contrast = annotationContrastColor(color);
  return html`
    <div id=${dot._id ?? ''} class="dot" style=${styleMap(annotationStyle(dot, { dotSize: DOT_SIZE }))}>
      <zux-tooltip
        editable
        placement="top"
        size=${isWeb ? 'small' : 'large'}
        .hideOnClick=${false}
        .forceEditable=${isEmptyAnnotation(dot)}
        .content=${dot.text}
        @saveTooltip=${save}
        @deleteTooltip=${takeAway}
      >
        <button
          style=${styleMap({ backgroundColor: valueOf(color), borderColor: contrast, color: contrast })}
          aria-label="${number}: ${dot.text ?? ''}"
          @click=${onKeyboard(choose)}
        >
          <span class="dot-number" .textContent=${String(number)}></span>
        </button>
      </zux-tooltip>
    </div>
  `;
}
