/** Opens questions and articles, and the forms to write them. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { QuestionNotices } from '@core/services/question-notices';
import { QuestionsService } from '@core/services/questions.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { newObjectId } from '@helpers/ids';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { FormPage } from '@forms/engine/form-options';
import type { Question } from '@models/question.model';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { QuestionUtilsService, isTranslatable } from './question-utils.service';

/**
 * Both editors prepare their data and titles and then hand over to write, which opens the form,
 * stores the answers and tells the rest of the app. A lookup by id ends in showQuestionDetail, so
 * modal settings for the detail page are kept in one method of this class.
 */
@Injectable({ providedIn: 'root' })
export class QuestionFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly questions = inject(QuestionsService);
  private readonly questionUtils = inject(QuestionUtilsService);
  private readonly notices = inject(QuestionNotices);
  private readonly formThenSave = inject(FormThenSave);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  async showQuestionDetail(
    question: Question,
    hasBookmarkIcon = true,
    focusInputOnOpen = false,
    scrollToAnswerOnOpen = false,
    host?: Element | null,
  ): Promise<DismissDetail | null> {
    // Imported on demand, so the code of the detail page is loaded when a question is opened and
    // not together with this service.
    const { QuestionDetailPageComponent: component } = await import('./question-detail.page');
    // A host counts on the web alone. On a phone it is ignored, and the modal gets neither a host
    // nor a css class.
    const isHosted = this.isWeb && host;
    return this.dialog.modal({
      component,
      data: {
        question,
        hasBookmarkIcon,
        focusInputOnOpen,
        scrollToAnswerOnOpen,
        closeIcon: this.isWeb ? 'close' : 'left',
      },
      ...(isHosted ? { cssClass: 'layout-01', host } : { cssClass: this.isWeb ? 'preview large' : undefined }),
      ...modalAnimations('X', true),
    });
  }

  async showQuestionDetailById(id: string, host?: Element | null): Promise<unknown> {
    return this.utils.attempt(async () => {
      const question = await firstValueFrom(this.broker.getById<Question>('questions', id));
      if (!question) return await this.dialog.alert('ERROR', 'QUESTIONISGONE', 'rejected', 'danger');
      // The lists pass their rows through the same transform, so the page gets a question in the
      // form that a list would give it. If the transform returns no entry, the question is shown
      // as it was loaded.
      const { data } = await this.questions.getQuestionTransformAsync()({ data: [question] });
      return await this.showQuestionDetail(data[0] ?? question, true, false, false, host);
    });
  }

  /** Notifies the given users of a new question, or its groups if none are given. */
  async showQuestionUpsert(
    question: Partial<Question> = {},
    notifyUserIds?: string[] | null,
    hideGroup = false,
  ): Promise<Question | null> {
    // The given question is spread last and wins over the defaults: an edited question that
    // carries its date and author keeps them, while a call without arguments starts with the
    // values of usual.
    const data = { ...this.usual, ...question };
    const title = question._id ? 'EDITQUESTION' : 'NEWQUESTION';
    // The group field is hidden if the caller asks for it or the question has a planRef. The
    // constant withoutGroups stands below the class, which works because it is read when the
    // method runs, after the module has been evaluated.
    const slidesTransform = hideGroup || question.planRef ? withoutGroups : undefined;
    return this.write(data, question, (saved) => this.notices.notify(saved, notifyUserIds), {
      title,
      slidesTransform,
    });
  }

  /** Returns the saved article, or nothing if the user cancels. */
  /** `alsoSave` stores further parts of the article. The form stays open until these are saved, too. */
  async showWikiUpsert(
    wiki?: Partial<Question> | null,
    alsoSave?: (saved: Question) => Promise<unknown>,
  ): Promise<Question | null> {
    // A correction by somebody else does not change the language of the text.
    const userLanguage = wiki?.userLanguage || this.translate.getCurrentLanguage();
    const translated = { userLanguage, enableTranslation: true };
    // The defaults stand in for a missing wiki; a given one is used as it is. The language part is
    // spread last, so translation is switched on again even for an article that had it off.
    const data = { ...(wiki ?? { ...this.usual, isWiki: true }), ...translated };
    return this.write(data, wiki, (saved) => this.notices.notify(saved), { title: wiki?._id ? 'EDITWIKI' : 'NEWWIKI' }, alsoSave);
  }

  /** The text is too long to be translated. The form stays open. */
  onShowTranslateDescriptionError(): Promise<unknown> {
    return this.dialog.alert('TOOLONGTOTRANSLATE', 'TOOLONGTOTRANSLATETEXT', 'rejected', 'danger');
  }

  /**
   * A getter and not a field, so that date, groups and language are those of the moment when a
   * form is opened.
   */
  private get usual(): Partial<Question> {
    const group = this.session.getCreationGroups();
    const { userId } = this.session;
    const userLanguage = this.translate.getCurrentLanguage();
    return { date: new Date(), userRef: userId ?? undefined, group, language: 'all', userLanguage, enableTranslation: true };
  }

  private async write(
    data: Partial<Question>,
    before: Partial<Question> | null | undefined,
    notify: (saved: Question) => void,
    options: FormDynamicDialogOptions['options'],
    alsoSave?: (saved: Question) => Promise<unknown>,
  ): Promise<Question | null> {
    const isNew = !data._id;
    // The id is fixed before the form opens. If saving fails halfway and the user saves again in
    // the same form, the second attempt uses the same id and does not create a duplicate.
    const _id = data._id ?? newObjectId();
    const form: FormDynamicDialogOptions = {
      data,
      options: {
        collectionName: 'Question',
        saveText: isNew ? 'ZUVEXASAVE' : 'UPDATE',
        height: this.isWeb ? 'medium' : 'large',
        ...options,
      },
      formExtraOptions: {
        // Title and description count together, and just when translation is on. A title of 100
        // and a description of 4900 characters make 5000, one more than allowed, so save is not
        // called; with 4899 characters it is.
        saveValidateFn: (save, answers: Partial<Question>) =>
          answers.enableTranslation && !isTranslatable(answers) ? this.onShowTranslateDescriptionError() : save(),
      },
    };
    const saved = await this.formThenSave.open(form, async (answers: Partial<Question>) => {
      // The form holds the document as an object, while the entry refers to it by id. Without a
      // document the reference is an explicit null, so the field is present in the entry.
      const entry = { ...answers, _id, documentRef: (answers.document as { _id?: string } | null | undefined)?._id ?? null };
      // Stores only the changes, because colleagues may have voted or marked right answers meanwhile.
      const saved = await firstValueFrom(
        isNew ? this.questions.upsert(entry, isNew) : this.broker.change<Question>('questions', entry, { ...before, _id }),
      );
      // Awaited inside the callback, so a failure here rejects the save as a whole. The question
      // itself has been stored by then, and its id is known to alsoSave.
      await alsoSave?.(saved);
      return saved;
    });
    if (!saved) return null;
    // Later spreads win: stored values replace those the form started with, and the current user
    // is a fallback for data without a user. Lists need isNew to tell an insertion from an update.
    const shown = { user: this.session.user, ...data, ...saved, isNew };
    this.utils.questionUpsert$.emit(shown);
    if (saved.isWiki) this.questionUtils.wikiUpserted$.emit(saved);
    // Runs after the save has succeeded, and for new entries alone: an edit does not notify
    // anybody again.
    if (isNew) notify(saved);
    const published = saved.isWiki ? 'WIKIPUBLISHED' : 'QUESTIONPUBLISHED';
    const message = this.translate.get(this.network.isOffline() ? 'PUBLISHEDLATER' : published);
    void this.dialog.toast({
      message,
      icon: 'check',
      iconColor: 'app-color',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
    return saved;
  }
}

/** Hides the groups: a question about a course is for the groups of the course. */
const withoutGroups = (pages: FormPage[]): FormPage[] =>
  pages.map((page) => ({
    ...page,
    items: page.items?.map((field) => (field.name === 'group' ? { ...field, visible: false, deleteOnHidden: false } : field)),
  }));
