/** Mails that people send from the client. */
import { Injectable, inject } from '@angular/core';
import { type MailContent, serviceRoutes } from '@contract/routes';
import { RequestService } from '@core/data/request.service';
import type { Observable } from 'rxjs';
import { ConfigService } from './config.service';

/** The answers of the form for a mail. */
export interface MailForm extends Omit<MailContent, 'action'> {
  to: string[];
}

@Injectable({ providedIn: 'root' })
export class MessagesService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  /** With `asDocument` the mail has no content but a link to it, as some tenants want it. */
  sendMail(message: MailForm, sendingId: string, asDocument = false): Observable<{ results: string[] }> {
    const route = asDocument ? serviceRoutes.sendDocumentMail : serviceRoutes.sendMail;
    return this.rq.post({ url: this.config.serverUrl + route.path, body: { ...this.getJsonMessage(message), sendingId } });
  }

  /** Sends mails again to addresses that were blocked because they had refused some. */
  unblockEmails(emails: string[]): Observable<{ data: boolean }> {
    return this.rq.post({ url: this.config.serverUrl + serviceRoutes.unblockEmails.path, body: { emails } });
  }

  getJsonMessage({ to, title, body, actionURL, actionText, thankyou }: MailForm): { to: string[]; content: MailContent } {
    return { to, content: { title, body, actionURL, actionText, action: Boolean(actionURL), thankyou } };
  }
}
