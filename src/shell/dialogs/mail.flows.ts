/*
 * Lets the user mail a stored file and reports how many results the mail service returned. The
 * form, the sending and the report run in a loop: a failure is shown, then the form opens again
 * with what was entered, until a sending succeeds or the user closes the form.
 */
import { Injectable, inject } from '@angular/core';
import { type MailForm, MessagesService } from '@core/services/messages.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { newObjectId } from '@helpers/ids';
import { firstValueFrom } from 'rxjs';
import { serverErrorOf } from '../utils/outcome.flows';
import { UtilsService } from '../utils/utils.service';

@Injectable({ providedIn: 'root' })
export class MailFlows {
  private readonly utils = inject(UtilsService);
  private readonly messages = inject(MessagesService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /** Sends a stored file by mail. Answers the number of recipients; undefined when the user gave up. */
  async sendFileByEmail(file: { _downloadURL?: string; _filename?: string }): Promise<number | undefined> {
    // Only a literal true restricts the mail; a missing tenant or setting counts as false.
    const restricted = (this.session.tenant?.['secops'] as { mail?: boolean } | undefined)?.mail === true;
    let data: object = { actionURL: file._downloadURL, actionText: file._filename, restricted };
    let isUnsaved = false;
    // Created once before the loop, so that every attempt at this mail carries the same id.
    const sendingId = newObjectId();
    for (;;) {
      const options = { collectionName: 'Message', title: 'EMAIL', saveText: 'ZUVEXASEND', isUnsaved };
      const answer = await this.utils.showFormDynamic({ data, options });
      if (!answer?.data) return undefined;
      // Compared with undefined because 0 is a valid result: it ends the loop, whereas a plain
      // truth test would open the form again.
      const count = await this.send(answer.data as unknown as MailForm, sendingId, restricted);
      if (count !== undefined) return count;
      // After a failure the form opens again with the same mail.
      data = answer.data;
      isUnsaved = true;
    }
  }

  /**
   * Answers undefined only after an error was shown to the user, which is the sign for the loop to
   * ask again. Unconfirmed addresses count as a finished sending with 0 recipients.
   */
  private async send(mail: MailForm, sendingId: string, restricted: boolean): Promise<number | undefined> {
    try {
      const { results } = await this.utils.whileLoading(() =>
        firstValueFrom(this.messages.sendMail(mail, sendingId, restricted)),
      );
      return await this.tellCount(results?.length ?? 0);
    } catch (error) {
      // The mail service sends nothing to addresses that are not confirmed.
      if (serverErrorOf(error).name === 'COMMON_NON_VERIFIED_MAILS') return this.tellCount(0);
      // Awaited, so that the form does not open again before this call has finished.
      await this.utils.showGenericError(error);
      return undefined;
    }
  }

  private async tellCount(count: number): Promise<number> {
    await this.utils.showResultDialog('EMAIL', this.translate.get('EMAILREPORTSEND', { count }), true);
    return count;
  }
}
