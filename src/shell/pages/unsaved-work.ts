/** What somebody has changed in an editor and not saved: he is asked about it before it is gone, whichever way he leaves. */
import { DestroyRef, computed, inject, signal } from '@angular/core';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';

interface Editor {
  /** False when it is not saved. */
  save(): Promise<boolean>;
  leave(): Promise<unknown>;
  /** Takes in the last words. */
  finishTyping?(): Promise<unknown>;
  /** The key of a text: why it cannot be saved as it is. */
  obstacle?(): string | undefined;
  /** The session has ended, so that nothing can be saved. Without this the browser asks whether to leave. */
  keep?(): Promise<unknown>;
}

/** The browser asks before a reload or a closed tab throws something away. Called as a page is made; it ends with the page. */
export function askBeforeUnload(isDirty: () => boolean): void {
  const onUnload = (event: BeforeUnloadEvent): void => {
    if (isDirty()) event.preventDefault();
  };
  addEventListener('beforeunload', onUnload);
  inject(DestroyRef).onDestroy(() => removeEventListener('beforeunload', onUnload));
}

/** Made in the field of a page; it ends with the page. */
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
      await editor.keep?.();
      this.isDirty.set(false);
    };
    if (editor.keep) beforeReload.add(keep);
    inject(DestroyRef).onDestroy(() => beforeReload.delete(keep));
  }

  /** False when it is not saved; a second click waits for the first. */
  save(): Promise<boolean> {
    const running = this.saving();
    if (running) return running;
    const saving = this.editor.save().finally(() => this.saving.set(undefined));
    this.saving.set(saving);
    return saving;
  }

  /** However often it is asked for, there is one question. */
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
      // Who closes the question itself has not decided yet.
      if (isWanted === null || (isWanted && !(await this.save()))) return;
    }
    await editor.leave();
  }
}
