import { EventEmitter, Injectable, inject } from '@angular/core';
import type { Question } from '@models/question.model';
import { UtilsService } from '@shell/utils/utils.service';

/** The translation service does not accept longer texts. */
const MOST_TRANSLATED = 4999;
export const isTranslatable = ({ title, description }: Partial<Question>): boolean =>
  (title?.length ?? 0) + (description?.length ?? 0) <= MOST_TRANSLATED;

/** What the pages of questions for web and phone need to know about the user, and the event of saved articles. */
@Injectable({ providedIn: 'root' })
export class QuestionUtilsService {
  private readonly utils = inject(UtilsService);
  /** Emits an article that was saved in this client. */
  readonly wikiUpserted$ = new EventEmitter<Question>();

  canCreateQuestions = (): boolean => this.utils.getPermissions().canAskQuestion === true;
  canCreateWiki = (): boolean => this.utils.getPermissions().canCreateWiki === true;
}
