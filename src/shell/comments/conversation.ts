/**
 * Comments on a record: a list in which replies follow their comment, and the composer below it. The page that uses this
 * says how comments are saved.
 */
import { Injector, afterNextRender, inject, signal } from '@angular/core';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { Said } from '@core/services/comments/replies';
import type { MediaInputDetail, MediaPayload } from '@design-system/chat/composer/composer-settings';
import type { ChatMessageType } from '@helpers/chat-media';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import { newObjectId } from '@helpers/ids';
import { words } from '@helpers/words';
import { failureText } from '../account/failure-text';
import type { AppGridComponent } from '../lists/app-grid.component';
import { UtilsService } from '../utils/utils.service';
import type { AppInputBarComponent } from './input-bar.component';
import { KeptText } from './kept-text';
import type { Purpose, ThreadComment, Writing } from './thread';

type Comment = Said & Omit<ThreadComment, keyof Said> & { comments?: unknown[] };
/** A new comment with its id, before it is saved. */
export type Written<Row> = Partial<Row> & { _id: string };

interface Unsent<Row> {
  text: string;
  purpose: Purpose<Row>;
}

interface Place<Row> {
  list(): AppGridComponent;
  composer(): AppInputBarComponent;
  /** Saves a comment and answers it as it is stored. `parent` is the comment to which it replies, `edited` the one that it changes. */
  save(written: Written<Row>, parent?: Row, edited?: Row): Promise<Row>;
  remove(comment: Row): Promise<unknown>;
  /** Whether comments can be written without a network: they are then kept with their files and sent later. */
  waits?: boolean;
  /** Makes the members of a comment that hold a picture or a film. */
  mediaFields(address: string, type: ChatMessageType): Partial<Row>;
  toRow?(comment: Row): Row;
  /** Called with the difference when comments were added or removed; replies don't count. */
  onCount(more: -1 | 0 | 1, comment: Row): void;
}

export class Conversation<Row extends Comment> {
  /** The number of comments and replies that the page has loaded. */
  readonly count = signal(0);
  readonly isSending = signal(false);
  private readonly injector = inject(Injector);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  /** The comment that may have been saved although its answer got lost. The next try uses its id, so that it is not saved twice. */
  private unsure?: { _id: string; parentRef?: string };
  /** What was being written when the user began to change an earlier comment. */
  private interrupted?: Unsent<Row>;
  /** The text that is being sent and is no longer in the composer. */
  private sending?: Unsent<Row>;
  private readonly kept = new KeptText<Unsent<Row>>(
    () => this.sending ?? { text: this.on.composer().text, purpose: this.writing.purpose },
    (unsent) => this.writeAgain(unsent),
  );

  constructor(
    private readonly writing: Writing<Row>,
    private readonly on: Place<Row>,
  ) {}

  /** To be called with the name of the record, such as "feeds/ID", once the page knows it. Shows the text that was kept for it. */
  start(about: string): void {
    void this.kept.startAt(about);
  }

  async onSendText(text: string): Promise<void> {
    if (!text) return;
    const purpose = this.writing.take();
    const unsent = { text: words(text), purpose };
    this.sending = unsent;
    try {
      await this.send({ text, mentions: purpose.mentions } as Partial<Row>, purpose);
    } catch (error) {
      await this.utils.showGenericError(error);
      return this.writeAgain(unsent);
    } finally {
      this.sending = undefined;
    }
    if (purpose.edited) this.resume();
    // The page may have closed meanwhile, and kept the text.
    await this.kept.keep();
  }

  async onMedia({ payload, options, type }: MediaInputDetail): Promise<void> {
    const [medium] = [payload].flat();
    if (!medium) return;
    // A picture replies to the same comment as the text in the composer, which stays there.
    const replyTo = this.writing.replyToComment();
    let uploaded: string | undefined;
    for (;;) {
      this.isSending.set(true);
      try {
        const isStored = !options.requireUpload || (this.on.waits === true && this.network.isOffline());
        const address = isStored ? addressOf(medium) : (uploaded ??= (await this.utils.onProcessMediaData(medium)).url);
        if (!address) return;
        await this.send(this.on.mediaFields(address as string, type), { replyTo, mentions: [] });
        if (this.writing.replyToComment() === replyTo) this.writing.replyToComment.set(undefined);
        return;
      } catch (error) {
        this.log.error('A picture for a comment is not stored.', error);
        // What was filmed for the comment may exist nowhere else.
        const message = failureText(error, this.translate, 'ATTACHMENTFAILED');
        const question = { header: 'NOTSAVED', message, acceptText: 'TRYAGAIN', cancelText: 'CANCEL' };
        if (!(await this.dialog.confirm(question))) return;
      } finally {
        this.isSending.set(false);
      }
    }
  }

  onReply(comment: Row): void {
    this.writing.reply(comment);
    void this.on.composer().focusInputField(false, true);
  }

  onEdit(comment: Row): void {
    if (!this.writing.editComment()) this.interrupted = { text: this.on.composer().text, purpose: this.writing.take() };
    const text = this.writing.edit(comment);
    this.on.list().closeItemsSliding();
    this.afterRendering(() => this.on.composer().updateValueAndFocus(text));
  }

  onCancelled(): void {
    const wasEdited = Boolean(this.writing.editComment());
    this.writing.reset();
    if (!wasEdited) return;
    void this.on.composer().updateValueAndFocus('');
    this.resume();
  }

  private resume(): void {
    const { interrupted } = this;
    this.interrupted = undefined;
    if (interrupted?.text) this.writeAgain(interrupted);
  }

  async remove(comment: Row): Promise<void> {
    try {
      await this.on.remove(comment);
    } catch (error) {
      return this.utils.showGenericError(error);
    }
    const replies = comment.isChild ? 0 : (comment.comments?.length ?? 0);
    this.on.list().remove(comment, true);
    this.count.update((count) => Math.max(0, count - 1 - replies));
    if (!comment.isChild) this.on.onCount(-1, comment);
    // Nobody can answer or change it any more, nor the replies to it.
    const about = this.writing.editComment() ?? this.writing.replyToComment();
    if (about && [about._id, about.parentRef].includes(comment._id)) this.onCancelled();
  }

  /** Scrolls the page to its end, where a new comment stands. */
  async showEnd(page?: ZuxIonContent): Promise<void> {
    await this.on.list().untilDrawn();
    const scroll = await page?.getScrollElement();
    await scroll?.scrollToBottom?.();
  }

  /** Puts a text back into the composer, before what the user has written there meanwhile. */
  private writeAgain({ text, purpose }: Unsent<Row>): void {
    const { mentions } = this.writing;
    this.writing.putBack(purpose);
    // Waits until the composer has got the people who are mentioned in the text.
    this.afterRendering(async () => {
      const composer = this.on.composer();
      const since = composer.text;
      await composer.updateValueAndFocus(composer.withSince(text));
      this.writing.mentions = since ? [...purpose.mentions, ...mentions] : purpose.mentions;
    });
  }

  private async send(written: Partial<Row>, { edited, replyTo }: Purpose<Row>): Promise<void> {
    const parentRef = edited ? edited.parentRef : replyTo?._id;
    const known = parentRef && (this.on.list().getById(parentRef) as Row | null | undefined);
    const parent = parentRef ? known || (replyTo ?? ({ _id: parentRef } as Row)) : undefined;
    const unsure = this.unsure?.parentRef === parentRef ? this.unsure?._id : undefined;
    const _id = edited?._id ?? unsure ?? newObjectId();
    if (!edited) this.unsure = undefined;
    this.isSending.set(true);
    try {
      const saved = await this.on.save({ ...edited, ...written, _id } as Written<Row>, parent, edited);
      this.show({ ...edited, ...written, ...saved, user: this.session.user as Row['user'] }, parent);
    } catch (error) {
      if (!edited) this.unsure = { _id, parentRef };
      throw error;
    } finally {
      this.isSending.set(false);
    }
  }

  private show(comment: Row, parent?: Row): void {
    const { toRow = (row: Row) => row } = this.on;
    const row = toRow({ ...comment, ...(parent && { isChild: true, parentRef: parent._id }) });
    const isNew = this.place(row);
    if (!parent) this.on.onCount(isNew ? 1 : 0, row);
  }

  /**
   * Puts a comment into the list: in its place when it is there already, a reply after the last one to its comment, others
   * at the end. Answers true for a new one.
   */
  place(row: Row): boolean {
    const list = this.on.list();
    const parent = row.parentRef && (list.getById(row.parentRef) as Row | null | undefined);
    const isNew = !(list.getById(row._id) as unknown);
    if (!isNew) list.update(row);
    else if (parent) list.insertAfter(row, parent, true);
    else list.insert(row, undefined, true);
    if (isNew) this.count.update((count) => count + 1);
    return isNew;
  }

  private afterRendering(act: () => unknown): void {
    afterNextRender(() => void act(), { injector: this.injector });
  }
}

/** The address of a stored file; other media stay as they are. */
const addressOf = (medium: MediaPayload): MediaPayload =>
  typeof medium === 'object' && '_downloadURL' in medium ? (medium['_downloadURL'] as string) : medium;
