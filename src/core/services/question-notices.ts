/**
 * Notifications about questions, answers, likes, and answers that were marked as right. Callers don't wait for them. The
 * backend translates them for each reader.
 */
import { Injectable, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import type { Question } from '@models/question.model';
import type { QuestionAnswer } from '@models/question-answer.model';
import { Notices } from './notices';
import type { Notice } from './push.service';

/**
 * One limit for two places: `short` cuts the quoted texts to it, and
 * `sendQuestionBaseNotification` hands it on as `maxLength`.
 */
const LONGEST = 100;
const COUNTED = { ios_badgeType: 'Increase', ios_badgeCount: 1 };
/**
 * Both fields must be named. `PushService.notify` starts from "Increase" and 1 and lets the
 * options of the notice replace them, so a notice without these two would still raise the badge.
 */
const NOT_COUNTED = { ios_badgeType: 'None', ios_badgeCount: 0 };

/**
 * What `sendQuestionBaseNotification` needs. `tellAuthor` fills in `userIds`, `entityId` and
 * `_tenantRef` itself, from the author's id and the question.
 */
export interface QuestionNoticeOptions {
  /**
   * Missing ids are dropped. When none is left, nothing is sent.
   */
  userIds: (string | null | undefined)[];
  /** The key of the text, which toasts show as well. */
  body: string;
  /**
   * Brings its own "%" signs, unlike `body`, which gets them later: "%ANSWERS2%" goes beside
   * "REPLIEDTOYOURCOMMENT".
   */
  title?: string;
  /**
   * The id of the question, even when the notice is about an answer, as `entityType` is fixed to
   * "questions".
   */
  entityId: string;
  /** Values for the placeholders of the text. */
  params?: Record<string, string>;
  /** Shown beside the text. */
  rightMediaSrc?: string | null;
  _tenantRef?: string;
  important?: boolean;
  /**
   * With "verified" the photo of the sender is left out.
   */
  iconName?: string;
}

/**
 * Each way through this class ends in `late.send`. `notify` and `sendAnswerMentionNotification`
 * build their own notice, as theirs may lead to a plan; the others share
 * `sendQuestionBaseNotification`, most of them by way of `tellAuthor`.
 */
@Injectable({ providedIn: 'root' })
export class QuestionNotices {
  private readonly late = inject(Notices);
  private readonly session = inject(SessionService);

  /** Notifies people of a new question or article: the given users, or its groups. */
  notify(question: Question, userIds?: string[] | null): void {
    const { _id, _tenantRef, planRef, isWiki, imageData, group } = question;
    // The stem of both keys: an article gets "%NEWWIKI%" and "%NEWWIKIPUBLISHED%".
    const kind = isWiki ? 'NEWWIKI' : 'NEWQUESTION';
    // A question of a plan leads to the plan: `planRef` "p1" and `_id` "q1" give the type "plans"
    // with the id "p1", and no `pendingBadgePath`.
    const notice: Notice = {
      mode: 'notification',
      title: `%${kind}%`,
      body: `%${kind}PUBLISHED%`,
      useServerTranslations: true,
      _tenantRef,
      excludeSenderFromRecipients: true,
      ...this.leadsTo(question),
      data: {
        entityType: planRef ? 'plans' : 'questions',
        entityId: planRef ?? _id,
        rightMediaSrc: imageData ?? null,
        iconName: isWiki ? 'badge-book' : 'questions',
        customIcon: isWiki ? 'badge-book' : 'questions',
      },
      ...(!planRef && { pendingBadgePath: `pendingBadges.questions.${isWiki ? 'wiki' : 'collaboration'}` }),
    };
    this.late.send({ notice, userIds, groups: group });
  }

  /** Notifies the author of an answer that somebody has replied to it, when he has also asked the question. */
  onHandleAnswerNotification(parent: QuestionAnswer, question: Question): void {
    if (parent.userRef !== question.userRef) return;
    this.tellAuthor(question.userRef, question, {
      title: '%ANSWERS2%',
      body: 'REPLIEDTOYOURCOMMENT',
      rightMediaSrc: parent.imageData,
      params: { user_fullname: this.ownName, newsfeed: short(parent.text) },
    });
  }

  /**
   * `QuestionsService.addAnswer` calls this for replies and changed answers, too.
   */
  onHandleQuestionNotification(question: Question): void {
    const params = { user: this.ownName, title: short(question.title) };
    const { imageData: rightMediaSrc } = question;
    this.tellAuthor(question.userRef, question, { body: 'COMMENTEDYOURQUESTION', important: true, rightMediaSrc, params });
  }

  sendAnswerMentionNotification({ _id, mentions }: Partial<QuestionAnswer>, question: Question): void {
    // Somebody mentioned twice is told once, and mentions without an id are skipped: "ann",
    // nothing, "ann" becomes ["ann"].
    const ids = [...new Set((mentions ?? []).flatMap(({ id }) => id ?? []))];
    if (!ids.length) return;
    const { planRef, _tenantRef } = question;
    const notice: Notice = {
      mode: 'notification',
      title: '%ANSWERS%',
      body: '%MENTIONEDYOUINQUESTION%',
      important: true,
      useServerTranslations: true,
      _tenantRef,
      ...this.leadsTo(question),
      data: {
        entityId: planRef ?? question._id,
        entityType: planRef ? 'plans' : 'questions',
        supportId: _id,
        sender_photo: this.ownPhoto,
        customMessage: 'MENTIONEDYOUINQUESTION',
        customParams: { user: this.ownName },
      },
      ...(!planRef && { pendingBadgePath: 'pendingBadges.activity' }),
    };
    this.late.send({ notice, userIds: ids, params: { user: this.ownName } });
  }

  /**
   * With `answer`, its author is told instead of the asker, but the notice still leads to the
   * question and quotes its title.
   */
  sendLikeNotification(question: Question, answer?: QuestionAnswer): void {
    const params = { user: this.ownName, title: short(question.title) };
    const about = { entityId: question._id, _tenantRef: question._tenantRef, params };
    this.sendQuestionBaseNotification(
      answer
        ? { ...about, userIds: [answer.userRef], body: 'ANSWERLIKED', rightMediaSrc: answer.imageData }
        : { ...about, userIds: [question.userRef], body: 'QUESTIONLIKED' },
    );
  }

  /**
   * Each mark is looked at by itself, as it stands at the time of the call, so set both before
   * calling. Two marks can give two notices.
   */
  sendVerifiedNotification(question: Question, answer: QuestionAnswer): void {
    const params = { user: this.ownName, title: short(question.title) };
    const mark = { iconName: 'verified', params };
    const { imageData: rightMediaSrc } = question;
    if (question.isVerified) this.tellAuthor(question.userRef, question, { ...mark, body: 'QUESTIONVERIFIED', rightMediaSrc });
    if (!answer.isVerified) return;
    this.tellAuthor(answer.userRef, question, { ...mark, body: 'ANSWERVERIFIED', rightMediaSrc: answer.imageData });
  }

  sendQuestionBaseNotification(options: QuestionNoticeOptions): void {
    const { title = '%QUESTIONS%', body, entityId, params = {}, _tenantRef, important = false, iconName = 'questions' } = options;
    const userIds = options.userIds.flatMap((id) => id ?? []);
    const rightMediaSrc = options.rightMediaSrc ?? undefined;
    // Also reached with an author whose id is missing, which `tellAuthor` lets through.
    if (!userIds.length) return;
    // The key goes out twice: as `body` between "%" signs for the backend, and bare as
    // `customMessage`, with its values in `customParams`.
    const notice: Notice = {
      mode: 'notification',
      title,
      body: `%${body}%`,
      useServerTranslations: true,
      important,
      _tenantRef,
      data: {
        entityId,
        entityType: 'questions',
        sender_photo: iconName === 'verified' ? null : this.ownPhoto,
        customMessage: body,
        customCssClass: 'media',
        customParams: params,
        maxLength: LONGEST,
        rightMediaSrc,
        replaceContent: true,
        iconName,
        customIcon: iconName,
      },
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: {
        ...COUNTED,
        ...(rightMediaSrc && { ios_attachments: { '0': rightMediaSrc }, big_picture: rightMediaSrc }),
      },
    };
    this.late.send({ notice, userIds, params });
  }

  /**
   * Stays silent when the author is the user of this session, so nobody is told of what he did
   * himself.
   */
  private tellAuthor(
    userId: string | undefined,
    { _id: entityId, _tenantRef }: Question,
    notice: Omit<QuestionNoticeOptions, 'userIds' | 'entityId'>,
  ): void {
    if (userId !== this.session.userId) this.sendQuestionBaseNotification({ ...notice, userIds: [userId], entityId, _tenantRef });
  }

  /** Notifications about questions of a plan don't raise the number on the badge. */
  private leadsTo = ({ planRef }: Question) => ({ notificationOptions: planRef ? NOT_COUNTED : COUNTED });

  /**
   * Read anew for each notice. This service outlives a login, so a stored name could be that of
   * the previous user.
   */
  private get ownName(): string {
    return userDisplayName(this.session.user);
  }

  private get ownPhoto(): string | null {
    return (this.session.user?.['imageData'] as string | undefined) ?? null;
  }
}

/**
 * Cuts after `words` has run, so the limit counts what is left of the text: 130 characters become
 * the first 100.
 */
const short = (text: string | null | undefined): string => words(text).slice(0, LONGEST);
