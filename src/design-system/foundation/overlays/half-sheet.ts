/** A sheet from below that the user can drag: up to the full height, back to half of it, or down to close it. */
import { html } from 'lit';
import { translateKey } from '@helpers/texts';
import { play } from './modal-animations';
import type { Pan } from './pan';

export interface Sheet {
  dialogElement?: HTMLElement;
  customHeight: number;
  modalYPosition: number;
  fullscreen: boolean;
  setFullscreen(fullscreen?: boolean): void;
  closeModal(role?: string, overlayDismiss?: boolean): Promise<void>;
}

export async function panSheet(sheet: Sheet, { y, isFinal }: Pick<Pan, 'y' | 'isFinal'>): Promise<void> {
  const box = sheet.dialogElement;
  const height = sheet.customHeight;
  const top = sheet.modalYPosition + y;
  if (!box) return;
  if (top >= 0 && top < height) placeSheet(box, top, height - top);
  if (!isFinal) return;
  if (top < 0.25 * height) return snapSheet(sheet, box, 0);
  if (top < 0.75 * height) return snapSheet(sheet, box, 0.5 * height);
  await sheet.closeModal(undefined, true);
  // The content may have refused to close: the sheet goes back to half height.
  if (box.isConnected && !box.getAnimations().length) await snapSheet(sheet, box, 0.5 * height);
}

export function placeSheet(box: HTMLElement, top: number, height: number): void {
  box.style.top = `${top}px`;
  box.style.height = `${height}px`;
}

/** When the height of the window changes, the sheet keeps its share of it. While somebody types, it takes all that the keyboard leaves. */
export function fitSheet(sheet: Sheet, height: number, isTyping: boolean): void {
  const box = sheet.dialogElement;
  if (!box || height === sheet.customHeight) return;
  const isSqueezed = isTyping && height < sheet.customHeight * 0.8;
  sheet.modalYPosition *= height / sheet.customHeight;
  sheet.customHeight = height;
  if (isSqueezed || sheet.fullscreen) sheet.setFullscreen(true);
  else placeSheet(box, sheet.modalYPosition, height - sheet.modalYPosition);
}

/** A sheet that grew for the keyboard goes back to half height when the keyboard closes. */
export function shrinkAfterKeyboard(sheet: Sheet): void {
  const height = sheet.customHeight - sheet.modalYPosition;
  const box = sheet.dialogElement;
  if (!box || !sheet.fullscreen || box.style.height === `${height}px`) return;
  placeSheet(box, sheet.modalYPosition, height);
  sheet.setFullscreen(false);
}

/** Moves the upper edge of the sheet to `top` and leaves it there. */
async function snapSheet(sheet: Sheet, box: HTMLElement, top: number): Promise<void> {
  const from = { top: box.style.top, height: box.style.height };
  placeSheet(box, top, sheet.customHeight - top);
  sheet.modalYPosition = top;
  sheet.setFullscreen(top === 0);
  await play(box, [from, {}], 0.25);
}

/** The handle by which the sheet is dragged. A tap switches between half and full height, unless that is not allowed. */
export function renderSheetHandle(sheet: Sheet, halfTop: () => number, canSwitch: boolean) {
  const toggle = (): void => {
    if (sheet.dialogElement) void snapSheet(sheet, sheet.dialogElement, sheet.fullscreen ? halfTop() : 0);
  };
  return html`
    <div class="sheet-handle">
      <button
        aria-label=${translateKey(sheet.fullscreen ? 'REDUCE' : 'EXPAND')}
        ?disabled=${!canSwitch}
        @click=${toggle}
      ></button>
    </div>
  `;
}
