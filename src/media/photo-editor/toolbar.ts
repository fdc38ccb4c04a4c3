/** The buttons in the bar above a photo, for each mode of the editor. */
import type { PhotoAnnotation } from '@helpers/annotations';

export type EditorMode = 'extras' | 'tools' | 'draw' | 'text' | 'overlay' | 'annotate';

export interface ExtraAction {
  icon: string;
  text?: string;
  isVisible?(): boolean;
  handler(event: Event): unknown;
}

export interface ToolbarEntry {
  /** The name of the button, and of its icon. */
  name: string;
  /** The text key of its label. "done", "save" and "cancel" show the label instead of the icon. */
  label: string;
  disabled?: boolean;
}

export interface EditorState {
  mode: EditorMode;
  isReadonly: boolean;
  hasBackButton: boolean;
  extraActions: readonly ExtraAction[];
  canErase: boolean;
  /** The earlier drawing has loaded, so the user can go on drawing on it. */
  canDraw: boolean;
  canUndo: boolean;
  canRedo: boolean;
  /** The text box in which the user is writing. */
  text?: PhotoAnnotation;
}

const DONE: ToolbarEntry = { name: 'done', label: 'ZUVEXADONE' };
const CANCEL: ToolbarEntry = { name: 'cancel', label: 'CANCEL' };
const READY_TEXTS: ToolbarEntry = { name: 'text-predefined', label: 'READYTEXTS' };

export function toolbarOf(state: EditorState): { start: ToolbarEntry[]; end: ToolbarEntry[] } {
  const { mode, extraActions, canDraw, text } = state;
  const close = { name: state.hasBackButton || extraActions.length ? 'left' : 'close', label: 'CLOSE' };
  switch (mode) {
    case 'extras': {
      const shown = extraActions.filter(({ isVisible }) => isVisible?.() ?? true);
      return {
        start: [close],
        end: shown.map((action) => ({ name: action.icon, label: action.text ?? action.icon.toUpperCase() })),
      };
    }
    case 'tools':
      return {
        start: [close],
        end: state.isReadonly
          ? []
          : [
              { name: 'rubber', label: 'CLEARPHOTO', disabled: !state.canErase || !canDraw },
              { name: 'text', label: 'WRITEONPHOTO' },
              { name: 'brush', label: 'DRAWONPHOTO', disabled: !canDraw },
              { name: 'dot', label: 'COMMENTONPHOTO' },
            ],
      };
    case 'draw':
      return {
        start: [
          { name: 'undo', label: 'UNDO', disabled: !state.canUndo },
          { name: 'redo', label: 'REDO', disabled: !state.canRedo },
        ],
        end: [DONE],
      };
    case 'text': {
      const { textAlignment = 'center', backgroundColor } = text?.styles ?? {};
      return {
        start: [
          { name: `align-${textAlignment}`, label: 'ALIGNMENT' },
          { name: `background-${backgroundColor === 'transparent' ? 'off' : 'on'}`, label: 'TEXTBACKGROUND' },
          READY_TEXTS,
          { name: 'delete', label: 'DELETE' },
        ],
        end: [DONE],
      };
    }
    case 'overlay':
      return { start: [CANCEL], end: [DONE] };
    case 'annotate':
      return { start: [CANCEL, READY_TEXTS], end: [DONE] };
  }
}
