/**
 * Questions and articles of the wiki with their answers: reads them with their likes and counts, and saves them so that
 * nothing is lost.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityStatRow } from '@contract/activity.procedures';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import { compactList } from '@helpers/objects';
import type { Filters, FormField } from '@models';
import { is, oneOf } from '@models/filters';
import type { Question } from '@models/question.model';
import type { QuestionAnswer } from '@models/question-answer.model';
import { type Observable, firstValueFrom } from 'rxjs';
import { ActivityService } from './activity.service';
import { Replies, withReplies } from './comments/replies';
import { statsOf } from './entity-stats';
import { LogService } from './log.service';
import { NetworkService } from './network.service';
import { QuestionNotices } from './question-notices';
import { TranslateService } from './translate.service';

interface Page<Row> {
  data: Row[];
}

/** An answer, or a reply, which is stored inside its answer. */
export type WrittenAnswer = Partial<QuestionAnswer> & { _id: string };

@Injectable({ providedIn: 'root' })
export class QuestionsService {
  private readonly broker = inject(BrokerService);
  private readonly activity = inject(ActivityService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly notices = inject(QuestionNotices);
  private readonly replies = inject(Replies);
  private readonly log = inject(LogService);

  // Questions

  /** Saves a question. A new one may already have its id, so that a second try does not create another one. */
  upsert(question: Partial<Question>, isNew = !question._id): Observable<Question> {
    const { userId } = this.session;
    const language = question.language || this.translate.getCurrentLanguage();
    const entry = isNew ? { ...question, date: new Date(), userRef: userId ?? undefined, language } : question;
    return this.broker.upsert<Question>('questions', entry as Question, undefined, false, isNew);
  }

  removeQuestion(id: string): Observable<unknown> {
    return this.broker.delete('questions', id);
  }

  /** Gives all questions of a plan the groups of the plan. */
  updateAllGroups(planId: string, group: string[]): Promise<unknown> {
    return firstValueFrom(this.broker.updateAll('questions', { where: { planRef: { inq: [planId] } } }, { group }));
  }

  getUserQuestionsFilter = (userId: string): Filters => [[is('userRef', 'inq', [userId])]];

  // Answers

  getQuestionAnswersFilter = (questionId: string): Filters => [[is('questionRef', 'inq', [questionId])]];

  /** Saves an answer, or a reply when `parent` is given, new or changed. Notifies the people whom it concerns. */
  async addAnswer(answer: WrittenAnswer, question: Question, parent?: QuestionAnswer | null): Promise<QuestionAnswer> {
    const saved = parent
      ? await this.replies.save<QuestionAnswer>('questionsAnswers', answer, parent._id)
      : await this.saveAnswer(answer, question);
    if (parent) this.notices.onHandleAnswerNotification(parent, question);
    this.notices.onHandleQuestionNotification(question);
    this.notices.sendAnswerMentionNotification(answer, question);
    return saved;
  }

  updateAnswer(answer: WrittenAnswer): Observable<QuestionAnswer> {
    return this.broker.patch('questionsAnswers', { ...answer, userLanguage: this.translate.getCurrentLanguage() });
  }

  private saveAnswer(answer: WrittenAnswer, { _id: questionRef, group, _tenantRef }: Question): Promise<QuestionAnswer> {
    if (answer.date) {
      const { _id, text, mentions } = answer;
      return firstValueFrom(this.updateAnswer({ _id, text, mentions }));
    }
    const entry = {
      ...answer,
      questionRef,
      group,
      _tenantRef,
      date: new Date(),
      userRef: this.session.userId ?? undefined,
      comments: [],
      userLanguage: this.translate.getCurrentLanguage(),
    };
    return firstValueFrom(this.broker.upsert<QuestionAnswer>('questionsAnswers', entry, undefined, false, true));
  }

  async removeAnswer({ _id, parentRef }: QuestionAnswer): Promise<void> {
    if (parentRef) await this.replies.remove('questionsAnswers', _id, parentRef);
    else await firstValueFrom(this.broker.delete('questionsAnswers', _id));
  }

  /** How many answers are marked as right, or have a reply that is. */
  getQuestionHasVerifiedAnswer(questionId: string): Observable<number> {
    const or = [{ isVerified: true }, { 'comments.isVerified': true }].map((right) => ({ questionRef: questionId, ...right }));
    return this.broker.getCountQuery('questionsAnswers', { where: { or } });
  }

  // For lists

  /** Adds answers and likes to the questions of a page, with one request for each of the two. */
  getQuestionTransformAsync =
    () =>
    async <Whole extends Page<Question>>(page: Whole): Promise<Whole> => {
      const ids = page.data.map(({ _id }) => _id);
      if (!ids.length || this.network.isOffline()) return page;
      const [answers, likes] = await Promise.all([this.orNone(this.getQuestionStat(ids)), this.orNone(this.getStats(ids))]);
      const answersCount = (id: string) => answers.find(({ _id }) => _id === id)?.count ?? 0;
      const data = page.data.map((question) => ({
        ...question,
        ...statsOf(question._id, likes, this.session.userId),
        answersCount: answersCount(question._id),
      }));
      return { ...page, data };
    };

  /** A flat list of the answers, each followed by its replies. */
  getQuestionAnswerTransformAsync =
    () =>
    async <Whole extends Page<QuestionAnswer>>(page: Whole): Promise<Whole> => {
      const rows = withReplies(page.data);
      const isKnown = rows.length > 0 && !this.network.isOffline();
      const stats = isKnown ? await this.orNone(this.getStats(rows.map(({ _id }) => _id))) : [];
      const data = rows.map((row) => withMedia({ ...row, ...statsOf(row._id, stats, this.session.userId) } as QuestionAnswer));
      return { ...page, data };
    };

  private getQuestionStat(ids: string[]): Promise<{ _id: string; count: number }[]> {
    const aggregateOptions = [{ $group: { _id: '$questionRef', count: { $sum: 1 } } }];
    const filters = [[oneOf('questionRef', ids)]];
    const query = { collectionName: 'questionsAnswers', filters, aggregateOptions, includeCount: false } as const;
    return firstValueFrom(this.broker.aggregateQuery<{ _id: string; count: number }>(query));
  }

  private readonly getStats = (ids: string[]): Promise<EntityStatRow[]> => firstValueFrom(this.activity.getEntityStats(ids));

  /** When some figures can't be read, the questions are shown without them. */
  private orNone<Row>(rows: Promise<Row[]>): Promise<Row[]> {
    return rows.catch((error: unknown) => {
      this.log.error('Figures of questions could not be read.', error);
      return [];
    });
  }

  /** Selects the questions with which the user has done this, such as "like" or "bookmark". */
  getDoneSubQuery = (action: string) => ({
    collectionName: 'activity',
    field: '_id',
    values: 'entityRef',
    where: { action, entityName: 'questions', userRef: this.session.userId },
  });

  getQuestionsAdvancedFiltersFields(isWiki: boolean): FormField[] {
    const own = (name: string, title: string, action: string) => ({
      name,
      title,
      icon: action,
      type: FormFieldType.subquery,
      filterable: true,
      subQuery: this.getDoneSubQuery(action),
    });
    const attached = (name: string, title: string, icon?: string) => ({ name, title, icon, type: 'ref', filterable: true });
    return [
      { name: 'version', type: FormFieldType.number, filterable: false, sortable: isWiki },
      attached('documentRef', 'DOCUMENT', 'attachment'),
      attached('imageData', 'IMAGE'),
      attached('videoData', 'VIDEO'),
      own('isBookmarkedByMe', 'BOOKMARKED', 'bookmark'),
      { name: 'isVerified', title: 'VERIFIED', icon: 'verified', type: FormFieldType.toggle, filterable: true },
      own('isLikedByMe', 'VOTED', 'like'),
      { name: 'tags', type: FormFieldType.autocomplete, filters: [[is('isWiki', isWiki ? 'eq' : 'neq', true)]] },
    ] as FormField[];
  }
}

/** Adds the picture or video of an answer as `mediaSrc`, which rows show. */
export const withMedia = (answer: QuestionAnswer): QuestionAnswer =>
  Object.assign(answer, { mediaSrc: compactList([answer.imageData ?? answer.videoData]) });
