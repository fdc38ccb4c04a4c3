/**
 * Refuses a second overlay while one opens. The functions in `presenters.ts` share one entrance, and the application's
 * dialog service has another.
 */
import type { DismissDetail, Overlay } from './overlay';
import type { AlertButton, AlertOptions } from './overlay-options';

interface Creator<T extends Overlay> {
  create(options: object): Promise<T>;
}

export class OverlayEntrance {
  /** An overlay is being opened, so others are refused. */
  isBusy = false;
  /** Alerts that wait until they can be shown. */
  private readonly coming = new Set<string>();

  async whenFree(): Promise<void> {
    while (this.isBusy) await new Promise((resolve) => setTimeout(resolve, 100));
  }

  /** Creates an overlay. The entrance is busy until the overlay is on the screen, or has failed. */
  async create<T extends Overlay>(controller: Creator<T> | Promise<Creator<T>>, options: object): Promise<T> {
    this.isBusy = true;
    try {
      return await (await controller).create(options);
    } catch (error) {
      this.isBusy = false;
      throw error;
    }
  }

  /** Presents an overlay. Resolves with its answer when it has closed, and rejects when it could not be shown. */
  present<Data>(overlay: Overlay, isShown?: () => unknown): Promise<DismissDetail<Data>> {
    let isOpening = true;
    const settle = (): void => {
      if (!isOpening) return;
      isOpening = this.isBusy = false;
      isShown?.();
    };
    void overlay.onDidPresent(settle);
    // People may answer or use an overlay while it still opens: from then on, the next one can be opened.
    void overlay.onWillDismiss(settle);
    for (const use of ['click', 'keydown']) overlay.addEventListener(use, settle, { capture: true, once: true });
    return new Promise<DismissDetail<Data>>((resolve, reject) => {
      void overlay.onDidDismiss<Data>(resolve);
      overlay.present().catch(reject);
    }).finally(settle);
  }

  /**
   * Shows an alert, after an overlay that is just opening. Resolves with the answer of the pressed button, or with null when it
   * was closed otherwise, and when a second tap asks the same before the first alert is shown.
   */
  async ask<Answer>(
    controller: Creator<Overlay> | Promise<Creator<Overlay>>,
    options: AlertOptions,
    buttonsFor: (answer: (value: Answer | null) => void) => AlertButton[],
  ): Promise<Answer | null> {
    const text = `${options.header}|${options.message}`;
    if (this.coming.has(text)) return null;
    this.coming.add(text);
    const isShown = (): unknown => this.coming.delete(text);
    let answer!: (value: Answer | null) => void;
    const answered = new Promise<Answer | null>((resolve) => (answer = resolve));
    try {
      if (this.isBusy) await this.whenFree();
      const alert = await this.create(controller, { ...options, buttons: buttonsFor(answer) });
      return await Promise.race([answered, this.present(alert, isShown).then(() => null)]);
    } finally {
      isShown();
    }
  }
}
