/** Tells people how something has ended. Texts of the backend are shown as plain text, never as markup. */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import type { TextParams } from '@design-system/foundation/helpers/texts';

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
  /** The reasons why records can't be archived. */
  errors?: Reason[];
  details?: Reason;
}

interface Failure {
  /** 0 when the request did not reach the backend. */
  status?: number;
  error?: { error?: ServerError };
}

export const serverErrorOf = (failure: unknown): ServerError => (failure as Failure | null)?.error?.error ?? {};

@Injectable({ providedIn: 'root' })
export class OutcomeFlows {
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);

  /** `message` is the key of a text, or markup. */
  async showResultDialog(title: string, message: string, isSuccess: boolean): Promise<void> {
    await this.dialog.alert(title, message, isSuccess ? 'check' : 'rejected', isSuccess ? 'app-color' : 'danger');
  }

  async showGenericError(failure: unknown): Promise<void> {
    const { name, message, parent = '', child = '' } = serverErrorOf(failure);
    const explained = name && this.translate.hasKey(name) && this.translate.get(name, { parent, child });
    const isCutOff = (failure as Failure | null)?.status === 0;
    await this.tellFailure(explained || message || name || (isCutOff ? 'NOTSENTOFFLINE' : undefined));
  }

  async showGenericArchivingError(failure: unknown): Promise<void> {
    const { errors, details } = serverErrorOf(failure);
    const reasons = errors?.length ? errors : details?.key ? [details] : [];
    if (!reasons.length) return this.showGenericError(failure);
    await this.tellFailure(...reasons.map(({ key = '', params }) => this.translate.get(key, params)));
  }

  private async tellFailure(...texts: (string | undefined)[]): Promise<void> {
    const lines = texts.map((text) => escapeMarkup(this.translate.polyglot(text || 'UNKNOWN_ERROR')));
    await this.dialog.alert('ERROR', lines.join('<br/>'), 'rejected', 'danger');
  }
}
