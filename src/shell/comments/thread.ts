/** What lists of comments and of answers share: the text that is being written, the order of the rows, and the actions on them. */
import { type Signal, computed, signal } from '@angular/core';
import type { Mention } from '@models/mention';
import type { Entity } from '@models/shared/entity';
import { formatCount } from '@design-system/cards/entries/count';
import type { EntityAction } from '@helpers/actions';
import { isMediaMessage } from '@helpers/chat-media';
import { words } from '@helpers/words';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { InputBarConfig } from './input-bar.component';

export interface ThreadComment extends Partial<Entity> {
  user?: (AvatarUser & { _id?: string }) | null;
  userRef?: string;
  text?: string | null;
  mediaSrc?: unknown[] | null;
  mentions?: Mention[] | null;
  date?: string | Date | null;
  parentRef?: string;
  likesCount?: number;
  isLikedByMe?: boolean;
}

/** What the text in the composer is for: a reply to `replyTo`, a change of `edited`, or without both a new comment. */
export interface Purpose<Row> {
  replyTo?: Row;
  edited?: Row;
  mentions: Mention[];
}

/** The purpose of the text in the composer. It is either a new comment, a reply or a change of an own comment. */
export class Writing<Row extends ThreadComment> {
  readonly replyToComment = signal<Row | undefined>(undefined);
  readonly editComment = signal<Row | undefined>(undefined);
  /** The people mentioned in the text, as the composer has last reported them. */
  mentions: Mention[] = [];
  /** The people mentioned in a text that is put into the composer. */
  private readonly named = signal<Mention[] | undefined>(undefined);

  readonly inputConfig: Signal<InputBarConfig>;

  constructor(config: InputBarConfig, editIndication = 'EDITINGCOMMENT') {
    this.inputConfig = computed(() => {
      const edited = this.editComment();
      const replyToUser = this.replyToComment()?.user;
      return {
        ...config,
        advancedOptions: {
          ...config.advancedOptions,
          replyToUser: replyToUser ? { ...replyToUser } : undefined,
          topIndication: edited && editIndication,
          mentions: this.named(),
        },
      };
    });
  }

  reply(comment: Row): void {
    this.editComment.set(undefined);
    this.replyToComment.set(comment);
  }

  /** Begins to change a comment and answers its text for the composer. */
  edit(comment: Row): string {
    this.replyToComment.set(undefined);
    this.editComment.set(comment);
    this.mentions = comment.mentions ?? [];
    this.named.set(this.mentions);
    return words(comment.text);
  }

  get purpose(): Purpose<Row> {
    return { replyTo: this.replyToComment(), edited: this.editComment(), mentions: this.mentions };
  }

  /** Answers the purpose of the text that is being sent, and frees the composer for the next one. */
  take(): Purpose<Row> {
    const { purpose } = this;
    this.reset();
    this.mentions = [];
    return purpose;
  }

  /** Sets the purpose again after a text could not be sent. */
  putBack({ replyTo, edited, mentions }: Purpose<Row>): void {
    this.replyToComment.set(replyTo);
    this.editComment.set(edited);
    this.mentions = mentions;
    this.named.set(mentions);
  }

  onMentionsChanged({ detail }: CustomEvent<{ mentions?: Mention[] } | null>): void {
    if (detail?.mentions) this.mentions = detail.mentions;
  }

  reset(): void {
    this.replyToComment.set(undefined);
    this.editComment.set(undefined);
    this.named.set(undefined);
  }
}

const timeOf = ({ date, _ect }: ThreadComment): number => new Date((date ?? _ect ?? 0) as string).getTime();

/**
 * Sorts comments from the oldest to the newest, each followed by its replies. A reply whose comment is missing is sorted by
 * its own time.
 */
export function inThreads<Row extends ThreadComment>(rows: readonly Row[]): Row[] {
  const sorted = [...rows].sort((one, other) => timeOf(one) - timeOf(other));
  const known = new Set(rows.map(({ _id }) => _id));
  const isAnswer = ({ parentRef }: Row): boolean => Boolean(parentRef) && known.has(parentRef);
  const answers = new Map<string | undefined, Row[]>();
  for (const row of sorted.filter(isAnswer)) answers.set(row.parentRef, [...(answers.get(row.parentRef) ?? []), row]);
  return sorted.filter((row) => !isAnswer(row)).flatMap((row) => [row, ...(answers.get(row._id) ?? [])]);
}

interface ThreadHandlers<Row> {
  like(comment: Row): unknown;
  reply(comment: Row): unknown;
  showLikes(comment: Row): unknown;
  edit(comment: Row): unknown;
  remove(comment: Row): unknown;
  isOwn(comment: Row): boolean;
  /** Given where comments can be liked but replies can't. */
  isLikable?(comment: Row): boolean;
  /** Whether the user is a moderator, who may also remove what others have written. */
  isKeeper?(): boolean;
  translate(key: string): string;
}

/** Whether a comment is only a picture or a film. */
const isMedia = ({ mediaSrc, text }: ThreadComment): boolean =>
  Boolean(mediaSrc?.length) || isMediaMessage({ message: text ?? '' });

export function threadActions<Row extends ThreadComment>(does: ThreadHandlers<Row>, isWeb: boolean) {
  const icons: EntityAction<Row>[] = [
    {
      icon: () => 'heart',
      color: ({ isLikedByMe }) => (isLikedByMe ? 'danger' : 'stable-alt'),
      isVisible: (comment) => does.isLikable?.(comment) ?? true,
      handler: (comment) => does.like(comment),
    },
    { icon: () => 'comment', isVisible: ({ parentRef }) => !parentRef, handler: (comment) => does.reply(comment) },
  ];
  const bottomActions: EntityAction<Row>[] = [
    {
      text: ({ likesCount }) => formatCount(likesCount),
      isVisible: ({ likesCount }) => Number(likesCount) > 0,
      handler: (comment) => does.showLikes(comment),
    },
  ];
  const secondaryActions: EntityAction<Row>[] = [
    {
      text: () => does.translate('ZUVEXAEDIT'),
      ...(isWeb ? { cssClass: 'bg-dark-hover' } : { icon: 'pen', iconColor: 'light', cssClass: 'bg-stable' }),
      isVisible: (comment) => does.isOwn(comment) && !isMedia(comment),
      handler: (comment) => does.edit(comment),
    },
    {
      text: () => does.translate('DELETE'),
      ...(isWeb ? { cssClass: 'bg-danger-hover' } : { icon: 'delete', cssClass: 'bg-danger light' }),
      iconColor: 'light',
      isVisible: (comment) => does.isOwn(comment) || (does.isKeeper?.() ?? false),
      handler: (comment) => does.remove(comment),
    },
  ];
  return { icons, bottomActions, secondaryActions };
}
