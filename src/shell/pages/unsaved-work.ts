/** Looks after unsaved changes in an editor: the user is asked about them in whatever way he leaves. */
import { DestroyRef, computed, inject, signal } from '@angular/core';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { modals } from '@design-system/foundation/overlays/controllers';

interface Editor {
  /** Answers false when it could not be saved, and "gone" when somebody has deleted the record meanwhile. */
  save(): Promise<boolean | 'gone'>;
  /** Makes a new record of the work, after "gone". The next `save` saves it. */
  startAnew?(): unknown;
  leave(): Promise<unknown>;
  /** Takes in text that was just typed. */
  finishTyping?(): Promise<unknown>;
  /** The key of the text that says why the work can't be saved at the moment. */
  obstacle?(): string | undefined;
  /** Keeps the work when the session has ended and it can't be saved. */
  keep(): Promise<unknown>;
}

// eslint-disable-next-line no-restricted-syntax -- it runs again each time, only not twice at once
let handingOver: Promise<void> | undefined;

/** Lets open dialogs close with what was entered in them, the latest first, so that the pages below them have it. */
async function takeFromDialogs(): Promise<void> {
  const open = [...(await modals.getOpened()).values()].sort((one, other) => other.overlayId - one.overlayId);
  for (const modal of open) {
    await modal.handOver().catch(reportError);
    // Gives the code that has opened the dialog time to take the answer.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

/**
 * Makes the browser ask before a reload, or closing the tab, loses something. Call it while the page is created; it ends
 * with the page. When the page loads anew by itself, as at the end of a session, nobody can be asked: then `keep` keeps the
 * work on the device, and answers false if there is none that it can keep.
 */
export function askBeforeUnload(isDirty: () => boolean, keep?: () => Promise<unknown>): void {
  const session = inject(SessionService);
  const { token } = session;
  let isKept = false;
  const onUnload = (event: BeforeUnloadEvent): void => {
    const wasKept = isKept;
    // If the user stays on the page, he may change the work again, so it has to be kept again.
    isKept = false;
    // When the session has ended, or goes on as somebody else, nothing can be saved any more. So there is no use in staying.
    if (!wasKept && isDirty() && session.isTokenOfSession(token)) event.preventDefault();
  };
  addEventListener('beforeunload', onUnload);
  const destroyRef = inject(DestroyRef);
  destroyRef.onDestroy(() => removeEventListener('beforeunload', onUnload));
  if (!keep) return;
  const { beforeReload } = inject(AuthenticationService);
  const keepWork = async (): Promise<void> => {
    await (handingOver ??= takeFromDialogs().finally(() => (handingOver = undefined)));
    isKept = (await keep()) !== false;
  };
  beforeReload.add(keepWork);
  destroyRef.onDestroy(() => beforeReload.delete(keepWork));
}

/** Whether the browser would ask now before it loads the page anew. */
export const hasUnsavedWork = (): boolean => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** Asks whether to save work as a new record, since somebody has deleted the one that it changes. */
export const askToStartAnew = async (dialog: DialogService): Promise<boolean> =>
  (await dialog.confirm({ header: 'NOTSAVED', message: 'DELETEDMEANWHILE', cssClass: 'saves' })) === true;

/** To be created in a field of the page; it ends with the page. */
export class UnsavedWork {
  readonly isDirty = signal(false);
  readonly canSave = computed(() => this.isDirty() && !this.saving());
  private readonly saving = signal<Promise<boolean> | undefined>(undefined);
  private readonly dialog = inject(DialogService);
  private leaving?: Promise<void>;

  constructor(private readonly editor: Editor) {
    askBeforeUnload(this.isDirty, () => editor.keep());
  }

  /** Saves the work; false when that fails. A second click waits for the first one. */
  save(): Promise<boolean> {
    const running = this.saving();
    if (running) return running;
    const saving = this.saveOrAsk().finally(() => this.saving.set(undefined));
    this.saving.set(saving);
    return saving;
  }

  private async saveOrAsk(): Promise<boolean> {
    const saved = await this.editor.save();
    if (saved !== 'gone') return saved;
    if (!(await askToStartAnew(this.dialog))) return false;
    this.editor.startAnew?.();
    return (await this.editor.save()) === true;
  }

  /** Asks the user whether to save before leaving. Repeated calls show one question only. */
  askToLeave(): Promise<void> {
    return (this.leaving ??= this.ask().finally(() => (this.leaving = undefined)));
  }

  private async ask(): Promise<void> {
    const { editor, dialog } = this;
    await editor.finishTyping?.();
    await this.saving();
    const message = editor.obstacle?.();
    if (message) {
      const question = { header: 'CAUTION', message, cancelText: 'CANCEL', acceptText: 'DONTSAVE', cssClass: 'danger' };
      if (!(await dialog.confirm(question))) return;
    } else if (this.isDirty()) {
      const isWanted = await dialog.confirm({ header: 'ZUVEXASAVE', message: 'SAVECHANGESCONFIRM', cssClass: 'saves' });
      // When the user closes the question, he stays on the page.
      if (isWanted === null || (isWanted && !(await this.save()))) return;
    }
    await editor.leave();
  }
}
