/** Tells people whether something has succeeded or failed. Texts of the backend are shown as plain text, never as markup. */
import { Injectable, inject } from '@angular/core';
import { isCutOff, reasonOf } from '@core/data/failures';
import { isCodeMissing } from '@core/platform/missing-code';
import { TranslateService } from '@core/services/translate.service';
import { DialogService, type DialogText } from '@core/ui/dialog.service';
import { formatMoment } from '@helpers/dates';
import type { TextParams } from '@helpers/texts';

interface Reason {
  key?: string;
  params?: TextParams;
}

interface ServerError {
  /** May be the key of a text; `parent` and `child` are its parameters. */
  name?: string;
  message?: string;
  parent?: string;
  child?: string;
  /** How long a user has to wait after too many requests. */
  seconds?: number;
  /** The reasons why records can't be archived. */
  errors?: Reason[];
  details?: Reason;
}

interface Failure {
  error?: { error?: ServerError };
}

export const serverErrorOf = (failure: unknown): ServerError => (reasonOf(failure) as Failure | null)?.error?.error ?? {};

/** The text that people read about a failure, if there is one. */
export function textOf({ name, parent = '', child = '', seconds }: ServerError, translate: TranslateService): string | undefined {
  if (seconds) return translate.get('GOESONAT', { time: formatMoment(new Date(Date.now() + seconds * 1000)) });
  return name && translate.hasKey(name) ? translate.get(name, { parent, child }) : undefined;
}

@Injectable({ providedIn: 'root' })
export class OutcomeFlows {
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private isTelling = false;

  async showResultDialog(title: string, message: DialogText, isSuccess: boolean): Promise<void> {
    await this.dialog.alert(title, message, isSuccess ? 'check' : 'rejected', isSuccess ? 'app-color' : 'danger');
  }

  /** The message of an error that the client itself has noticed may be the key of a text. */
  async showGenericError(failure: unknown): Promise<void> {
    const error = serverErrorOf(failure);
    const { name, message } = error;
    const reason = reasonOf(failure);
    // The shell knows what helps then, and says it once.
    if (isCodeMissing(reason)) return void document.dispatchEvent(new Event('codeMissing'));
    const { name: kind, message: key = '' } = (reason ?? {}) as Partial<Error>;
    const own = kind === 'TimeoutError' ? 'TIMEOUTERROR' : this.translate.hasKey(key) ? key : undefined;
    const text = textOf(error, this.translate) || message || name || (isCutOff(reason) ? 'NOTSENTOFFLINE' : own);
    await this.tellFailure(text);
  }

  /** Tells the user of a failure that no other code has caught. Failures at the same time are told once. */
  async tellUncaught(failure: unknown): Promise<void> {
    const { status } = (reasonOf(failure) ?? {}) as { status?: number };
    // The shell tells when a session has ended, and when a request was too big.
    const isTold = status === 413 || (status === 401 && serverErrorOf(failure).name?.toUpperCase() === 'LOGOUT');
    if (isTold || this.isTelling) return;
    this.isTelling = true;
    await this.showGenericError(failure).finally(() => (this.isTelling = false));
  }

  async showGenericArchivingError(failure: unknown): Promise<void> {
    const { errors, details } = serverErrorOf(failure);
    const reasons = errors?.length ? errors : details?.key ? [details] : [];
    if (!reasons.length) return this.showGenericError(failure);
    await this.tellFailure(...reasons.map(({ key = '', params }) => this.translate.get(key, params)));
  }

  private async tellFailure(...texts: (string | undefined)[]): Promise<void> {
    const lines = texts.map((text) => this.translate.polyglot(text || 'UNKNOWN_ERROR'));
    await this.dialog.alert('ERROR', lines, 'rejected', 'danger');
  }
}
