/** Looks after unsaved changes in an editor: the user is asked about them in whatever way he leaves. */
import { DestroyRef, computed, inject, signal } from '@angular/core';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';

interface Editor {
  /** Answers false when it could not be saved. */
  save(): Promise<boolean>;
  leave(): Promise<unknown>;
  /** Takes in text that was just typed. */
  finishTyping?(): Promise<unknown>;
  /** The key of the text that says why the work can't be saved at the moment. */
  obstacle?(): string | undefined;
  /** Keeps the work when the session has ended and it can't be saved. */
  keep(): Promise<unknown>;
}

/**
 * Makes the browser ask before a reload, or closing the tab, loses something. Call it while the page is created; it ends
 * with the page.
 */
export function askBeforeUnload(isDirty: () => boolean): void {
  const session = inject(SessionService);
  const { token } = session;
  const onUnload = (event: BeforeUnloadEvent): void => {
    // When the session has ended, nothing can be saved any more, and whoever stayed would wait for ever. The same holds when it
    // goes on as somebody else.
    if (isDirty() && session.isTokenOfSession(token)) event.preventDefault();
  };
  addEventListener('beforeunload', onUnload);
  inject(DestroyRef).onDestroy(() => removeEventListener('beforeunload', onUnload));
}

/** Whether the browser would ask now before it loads the page anew. */
export const hasUnsavedWork = (): boolean => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** To be created in a field of the page; it ends with the page. */
export class UnsavedWork {
  readonly isDirty = signal(false);
  readonly canSave = computed(() => this.isDirty() && !this.saving());
  private readonly saving = signal<Promise<boolean> | undefined>(undefined);
  private readonly dialog = inject(DialogService);
  private leaving?: Promise<void>;

  constructor(private readonly editor: Editor) {
    const { beforeReload } = inject(AuthenticationService);
    askBeforeUnload(this.isDirty);
    const keep = async (): Promise<void> => {
      await editor.keep();
      this.isDirty.set(false);
    };
    beforeReload.add(keep);
    inject(DestroyRef).onDestroy(() => beforeReload.delete(keep));
  }

  /** Saves the work; false when that fails. A second click waits for the first one. */
  save(): Promise<boolean> {
    const running = this.saving();
    if (running) return running;
    const saving = this.editor.save().finally(() => this.saving.set(undefined));
    this.saving.set(saving);
    return saving;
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
