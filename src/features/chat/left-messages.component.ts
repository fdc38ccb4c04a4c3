/** Messages that were not sent because their author is no longer in the team: he can copy or delete them. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, inject, signal } from '@angular/core';
import { type ChatMessage, wordsOf } from '@core/services/chat/chat-message';
import { TranslatePipe } from '@core/services/translate.pipe';
import { addressOfMedium, downloadMedium } from '@design-system/chat/chat-media';
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import { PagePart } from '@shell/pages/page-part';
import { type LeftMessage, SendQueuesService } from './send-queues.service';

/**
 * A message with words can be copied; one without any is taken for a medium and offers the
 * download instead. Entries are tracked by their queueId, so a list that is read again keeps the
 * elements of messages that are still in it.
 */
@Component({
  selector: 'app-left-messages',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (left of messages(); track left.message.options?.queueId) {
      <article>
        <strong>
          <zux-icon name="warning" color="danger" size="small" />
          {{ left.reason }}
        </strong>
        @if (words(left.message); as text) {
          <p>{{ text }}</p>
          <zux-button fill="transparent" color="app-color" (click)="copy(text)">{{ 'COPY' | translate }}</zux-button>
        } @else {
          <zux-button fill="transparent" color="app-color" (click)="download(left.message)">
            {{ 'DOWNLOAD' | translate }}
          </zux-button>
        }
        <zux-button fill="transparent" color="danger" (click)="giveUp(left)">{{ 'DELETE' | translate }}</zux-button>
      </article>
    }
  `,
  styles: `
    article {
      padding: var(--spacing-08) var(--spacing-16);
      margin-block-end: var(--spacing-08);
      border: 1px solid var(--line);
      border-radius: var(--border-radius-08);
    }
    p {
      margin: var(--spacing-08) 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class LeftMessagesComponent extends PagePart implements OnInit {
  protected readonly messages = signal<readonly LeftMessage[]>([]);
  private readonly queues = inject(SendQueuesService);

  ngOnInit(): void {
    // Subscribed before the first read, so that a change during that read leads to another one.
    this.addSubscription(this.queues.left$, () => this.read());
    void this.read();
  }

  /**
   * An empty string is falsy in the template and so leads to the download button.
   */
  protected readonly words = (message: ChatMessage): string => wordsOf(message);
  protected readonly copy = (text: string): Promise<void> => copyTextToClipboard(text);
  /**
   * The cast converts nothing: addressOfMedium() gets the message as it is and has to find its
   * fields there.
   */
  protected readonly download = (message: ChatMessage): Promise<void> =>
    downloadMedium(addressOfMedium(message as unknown as ChatMessageDisplay));

  /**
   * The giveUp taken from the parameter is the function that comes with this message, not this
   * method. It runs only after the user has confirmed; after a refusal the message stays both in
   * the list and where it was kept.
   */
  protected async giveUp({ message, reason, giveUp }: LeftMessage): Promise<void> {
    const question = { header: 'DELETE_MESSAGE', message: [reason], acceptText: 'DELETE', cancelText: 'CANCEL' };
    if (!(await this.dialog.confirm(question))) return;
    giveUp();
    // Removes the entry at once, without waiting for another read. Messages are compared as
    // objects, so two with the same words are not confused.
    this.messages.update((all) => all.filter((other) => other.message !== message));
  }

  /**
   * Replaces the whole list. After a failure the earlier list stays on screen and the error is
   * only logged, so callers need not wait for this or catch anything.
   */
  private async read(): Promise<void> {
    try {
      this.messages.set(await this.queues.findLeft());
    } catch (error) {
      this.log.error('Which messages were refused is not known.', error);
    }
  }
}
