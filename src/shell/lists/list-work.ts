/** Runs work on the records of a list: the list is busy meanwhile, and the user is told of failures. */
import type { LogService } from '@core/services/log.service';
import type { TranslateService } from '@core/services/translate.service';
import type { DialogService } from '@core/ui/dialog.service';
import { formatNumber } from '@helpers/format';
import type { UtilsService } from '../utils/utils.service';

export interface WorkServices {
  log: Pick<LogService, 'error'>;
  translate: Pick<TranslateService, 'get'>;
  dialog: Pick<DialogService, 'confirm'>;
  utils: UtilsService;
}

export class ListWork {
  constructor(
    private readonly services: WorkServices,
    private readonly setBusy: (isBusy: boolean) => void,
  ) {}

  async attempt<Answer>(act: () => Promise<Answer>): Promise<Answer | undefined> {
    this.setBusy(true);
    try {
      return await act();
    } catch (error) {
      this.services.log.error('A record of a list could not be changed.', error);
      await this.services.utils.showGenericError(error);
      return undefined;
    } finally {
      this.setBusy(false);
    }
  }

  /** Asks before deleting. `question` is the key of a text, or makes one that says what else will be deleted. */
  async confirmDelete(
    question: string | ((ids: string[]) => Promise<string>) = 'DELETEALLCONFIRM',
    count: number,
    idsOf: () => Promise<string[]>,
  ): Promise<boolean> {
    const message = typeof question === 'string' ? question : await this.attempt(async () => question(await idsOf()));
    return message !== undefined && this.confirmCount('DELETE', message, count);
  }

  /** Asks a question that names the number of records. */
  async confirmCount(header: string, message: string, count: number): Promise<boolean> {
    const { dialog, translate } = this.services;
    const total = formatNumber(count);
    const text = translate.get(message, { total, smart_count: count });
    return (await dialog.confirm({ header, message: text, cssClass: header === 'DELETE' ? 'danger' : '' })) === true;
  }
}
