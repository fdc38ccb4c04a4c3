/** For actions in the console: asks the user, calls a service, and reports the result. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { ProgressToast } from '@core/ui/progress-toast';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { UtilsService } from '@shell/utils/utils.service';
import { type ObservableInput, firstValueFrom, from } from 'rxjs';

interface Question {
  /** Both are keys of texts. */
  header: string;
  message: string;
  params?: Record<string, string | number | undefined>;
  /** "danger" when something will be lost. */
  cssClass?: string;
}

type Tell = (error: unknown) => unknown;

@Injectable({ providedIn: 'root' })
export class AskCallTell {
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly toast = inject(ProgressToast);

  async ask({ header, message, params = {}, cssClass }: Question): Promise<boolean> {
    return (await this.dialog.confirm({ header, message: [this.translate.get(message, params)], cssClass })) === true;
  }

  /** Calls a service while the page is busy. Answers nothing when it failed, and tells the user why. */
  async call<Answer>(work: () => ObservableInput<Answer>, tell: Tell = this.tellError): Promise<Answer | undefined> {
    try {
      return await this.utils.whileLoading(() => firstValueFrom(from(work())));
    } catch (error) {
      await tell(error);
      return undefined;
    }
  }

  /** Asks, then calls the service. Answers whether that was done. */
  async askAndCall(question: Question, work: () => ObservableInput<unknown>, tell?: Tell): Promise<boolean> {
    if (!(await this.ask(question))) return false;
    let isDone = false;
    await this.call(async () => {
      await firstValueFrom(from(work()), { defaultValue: undefined });
      isDone = true;
    }, tell);
    return isDone;
  }

  /** Does something that takes a while, and shows its progress in a bar. */
  async follow<Answer>(message: string, work: (progress: EventEmitter<number>) => Promise<Answer>): Promise<Answer> {
    return this.toast.during({ message }, work);
  }

  /** The same for all chosen records: "all" means every record of the list, not only the rows that have loaded. */
  async askAndFollow(
    chosen: ChosenRecords,
    { doing, ...question }: Question & { doing: string },
    work: (ids: string[], progress: EventEmitter<number>) => Promise<unknown>,
  ): Promise<boolean> {
    const count = await this.call(() => chosen.count());
    if (!count || !(await this.ask({ ...question, params: { count } }))) return false;
    try {
      await this.follow(doing, async (progress) => work(await chosen.ids(), progress));
      return true;
    } catch (error) {
      await this.tellError(error);
      return false;
    }
  }

  /** `message` is the key of a text. */
  async tellDone(message: string, params?: Record<string, number>): Promise<void> {
    await this.dialog.createToast({
      message: this.translate.get(message, params),
      cssClass: 'app-color',
      icon: 'check',
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
  }

  readonly tellError = (error: unknown): Promise<void> => {
    // The page is not busy while somebody reads the message.
    this.utils.loading$.emit(false);
    return this.utils.showGenericError(error);
  };
}
