/** A sheet from below that the user drags: up to the full height, back to half, or down to close it. */
import { play } from './modal-animations';
import type { Pan } from './pan';

export interface Sheet {
  dialogElement?: HTMLElement;
  customHeight: number;
  modalYPosition: number;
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
  if (top < 0.25 * height) return snap(sheet, box, 0);
  if (top < 0.75 * height) return snap(sheet, box, 0.5 * height);
  await sheet.closeModal(undefined, true);
  // Its content may have kept it open.
  if (box.isConnected && !box.getAnimations().length) await snap(sheet, box, 0.5 * height);
}

export function placeSheet(box: HTMLElement, top: number, height: number): void {
  box.style.top = `${top}px`;
  box.style.height = `${height}px`;
}

async function snap(sheet: Sheet, box: HTMLElement, top: number): Promise<void> {
  const from = { top: box.style.top, height: box.style.height };
  placeSheet(box, top, sheet.customHeight - top);
  sheet.modalYPosition = top;
  sheet.setFullscreen(top === 0);
  await play(box, [from, {}], 0.25);
}
