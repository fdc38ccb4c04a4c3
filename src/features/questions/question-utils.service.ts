import { EventEmitter, Injectable, inject } from '@angular/core';
import type { Question } from '@models/question.model';
import { UtilsService } from '@shell/utils/utils.service';

/** The translating service takes no longer texts. */
const MOST_TRANSLATED = 4999;
export const isTranslatable = ({ title, description }: Partial<Question>): boolean =>
  (title?.length ?? 0) + (description?.length ?? 0) <= MOST_TRANSLATED;

/** What both pages of questions know of the user, and hear of articles. */
@Injectable({ providedIn: 'root' })
export class QuestionUtilsService {
  private readonly utils = inject(UtilsService);
  /** Somebody here has saved an article. */
  readonly wikiUpserted$ = new EventEmitter<Question>();

  canCreateQuestions = (): boolean => this.utils.getPermissions().canAskQuestion === true;
  canCreateWiki = (): boolean => this.utils.getPermissions().canCreateWiki === true;
}
