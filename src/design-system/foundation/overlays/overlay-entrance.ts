/**
 * Opens all overlays, for elements by `presenters.ts` and for pages by the dialog service. One opens at a time: questions and
 * messages wait meanwhile, and whoever asks for a modal or a sheet gets null.
 */
import { translateKey } from '@helpers/texts';
import { askedTwice } from './asked-twice';
import { type OverlayController, actionSheets, alerts, modals, toasts } from './controllers';
import type { DismissDetail, Overlay } from './overlay';
import type { ActionSheetOptions, AlertButton, AlertOptions, OverlayModalOptions, ToastOptions } from './overlay-options';
import type { ZuxIonModal } from './zux-ion-modal';

interface ModalToOpen extends OverlayModalOptions {
  /** Opens even while another overlay opens. */
  isUrgent?: boolean;
  /** Called before the content of the modal is made. */
  onCreated?: (modal: ZuxIonModal) => void;
}

interface OpenedModal<Data> {
  /** Missing when an earlier tap has opened the same. */
  modal?: ZuxIonModal;
  answer: Promise<DismissDetail<Data>>;
}

class OverlayEntrance {
  /** The overlays that open just now, and the options of those that are being created. */
  private readonly opening = new Set<object>();
  /** Alerts that wait until they can be shown. */
  private readonly coming = new Set<string>();

  get isBusy(): boolean {
    return this.opening.size > 0;
  }

  async whenFree(): Promise<void> {
    while (this.isBusy) await new Promise((resolve) => setTimeout(resolve, 100));
  }

  /** Resolves once the modal begins to open, and with null while another overlay does. */
  async openModal<Data>({ isUrgent, onCreated, ...options }: ModalToOpen): Promise<OpenedModal<Data> | null> {
    const asked = { component: options.component, data: options.componentProps, host: options.host };
    const isAnswered = askedTwice.isAnswered(asked);
    if (!isAnswered && this.isBusy && !isUrgent) return null;
    const modal = isAnswered ? null : await askedTwice.keep(asked, () => this.create(modals, options));
    if (!modal) return { answer: Promise.resolve({ overlayDismiss: true }) };
    onCreated?.(modal);
    return { modal, answer: this.present<Data>(modal) };
  }

  async openActionSheet(options: ActionSheetOptions): Promise<DismissDetail | null> {
    if (this.isBusy) return null;
    return this.present(await this.create(actionSheets, { cssClass: 'danger', ...options }));
  }

  /** Toasts keep nothing waiting, and wait for nothing. */
  async openToast(options: ToastOptions): Promise<{ toast: Overlay; outcome: Promise<DismissDetail> }> {
    const toast = await toasts.create(options);
    return { toast, outcome: this.present(toast) };
  }

  /** True for the second button, false for the first, null when the alert was closed without either. */
  confirm(options: AlertOptions, refuse: string, accept?: string, isUrgent?: boolean): Promise<boolean | null> {
    const buttonsFor = (answer: (isAccepted: boolean) => void): AlertButton[] => [
      { text: refuse, cancel: true, cssClass: 'danger', handler: () => answer(false) },
      ...(accept ? [{ text: accept, handler: () => answer(true) }] : []),
    ];
    return this.ask(options, buttonsFor, isUrgent);
  }

  /** Asks for a new name; null when the user cancels. */
  rename(options: AlertOptions): Promise<string | null> {
    return this.ask<string>({ ...options, rename: true }, (answer) => [
      { text: translateKey('CANCEL'), cancel: true, cssClass: 'danger', handler: () => answer(null) },
      { text: translateKey('ZUVEXAOK'), handler: ({ newName }) => answer(newName?.trim() ?? null) },
    ]);
  }

  /**
   * Shows an alert, after an overlay that is just opening. Resolves with the answer of the pressed button, or with null when it
   * was closed otherwise, and when a second tap asks the same before the first alert is shown.
   */
  async ask<Answer>(
    options: AlertOptions,
    buttonsFor: (answer: (value: Answer | null) => void) => AlertButton[],
    isUrgent = false,
  ): Promise<Answer | null> {
    const text = `${options.header}|${options.message}`;
    if (this.coming.has(text)) return null;
    this.coming.add(text);
    const isShown = (): void => void this.coming.delete(text);
    let answer!: (value: Answer | null) => void;
    const answered = new Promise<Answer | null>((resolve) => (answer = resolve));
    try {
      if (!isUrgent) await this.whenFree();
      const alert = await this.create(alerts, { ...options, buttons: buttonsFor(answer) });
      void alert.onDidPresent(isShown);
      const closed = this.present(alert).then(() => null);
      const takeBack = (): void => void alert.dismiss();
      if (options.signal?.aborted) takeBack();
      else options.signal?.addEventListener('abort', takeBack);
      return await Promise.race([answered, closed]);
    } finally {
      isShown();
    }
  }

  private async create<T extends Overlay>(controller: OverlayController<T>, options: object): Promise<T> {
    this.opening.add(options);
    try {
      const overlay = await controller.create(options);
      const settle = (): void => void this.opening.delete(overlay);
      this.opening.add(overlay);
      void overlay.onDidPresent(settle);
      // People may answer or use an overlay while it still opens: from then on, the next one can be opened.
      void overlay.onWillDismiss(settle);
      for (const use of ['click', 'keydown']) overlay.addEventListener(use, settle, { capture: true, once: true });
      return overlay;
    } finally {
      this.opening.delete(options);
    }
  }

  /** Resolves with the answer of the overlay when it has closed, and rejects when it could not be shown. */
  private present<Data>(overlay: Overlay): Promise<DismissDetail<Data>> {
    return new Promise<DismissDetail<Data>>((resolve, reject) => {
      void overlay.onDidDismiss<Data>(resolve);
      overlay.present().catch(reject);
    }).finally(() => this.opening.delete(overlay));
  }
}

export const entrance = new OverlayEntrance();
