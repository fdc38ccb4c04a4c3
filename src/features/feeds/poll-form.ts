/** Creates the form of a short poll, and translates its texts into the languages of the readers. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { RequestService } from '@core/data/request.service';
import { LogService } from '@core/services/log.service';
import { MachineTranslation } from '@core/services/machine-translation';
import { NetworkService } from '@core/services/network.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { generateTranslationKey } from '@helpers/conditions/translation-key';
import { FormFieldType } from '@helpers/field-types';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import type { Feed } from '@models/feed.model';
import { normalizeFormDefinition, pageStorageForm } from '@models/form-definition/normal-form';
import { tokenOf, translationKeyOf } from '@models/form-definition/translations';
import { firstValueFrom } from 'rxjs';

/**
 * Names of fields of a post. Their order is the order in which `save` stores the answers.
 */
export const POLL_ANSWERS = ['pollQuestion1', 'pollQuestion2', 'pollQuestion3', 'pollQuestion4', 'pollQuestion5'] as const;
/**
 * The title comes first, so it is also the first text to be translated.
 */
export const POLL_TEXTS = ['pollTitle', ...POLL_ANSWERS] as const;

type Poll = Partial<Feed>;
/**
 * The first two answers must be filled; the other three are optional and are not looked at. A
 * title with `pollQuestion1` and `pollQuestion3` alone gives false.
 */
export const hasShortPoll = ({ pollTitle, pollQuestion1, pollQuestion2, pollIsLong }: Poll): boolean =>
  Boolean(pollTitle && pollQuestion1 && pollQuestion2 && !pollIsLong);

@Injectable({ providedIn: 'root' })
export class PollForm {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly promise = inject(PromiseService);
  private readonly log = inject(LogService);

  /** The backend takes from the post who may read the poll. */
  save(_id: string, post: Poll, isNew: boolean): Promise<unknown> {
    const { pollTitle: title = '', pollHideResults, userLanguage } = post;
    // An empty array adds nothing to the result of `flatMap`, so missing or empty answers leave no
    // gap: if answers 1, 2 and 4 are filled, three values are stored.
    const values = POLL_ANSWERS.flatMap((name) => post[name] || []);
    // The ids of the question and of its page are built from the id of the poll, so saving the
    // same poll again gives the same ids.
    const answer = { _id: `${_id}answer`, name: 'answer', type: FormFieldType.selectbuttons, title, values, required: true };
    const form = normalizeFormDefinition({
      _id,
      title,
      type: 'poll',
      isFeed: true,
      skipValidation: true,
      active: true,
      language: 'all',
      baseLanguage: userLanguage,
      languages: [],
      group: post.group,
      pollHideResults: pollHideResults === true,
      slides: [{ _id: `${_id}page`, title: '', items: [answer] }],
    });
    const record = { ...form, slides: pageStorageForm(form.slides ?? []) };
    // The promise rejects if the request fails, so the caller has to handle that.
    return firstValueFrom(this.broker.upsert('missiondescriptions', record, undefined, false, isNew));
  }

  /** Replaces the texts of a poll by keys of their translations. For texts that have keys already the backend takes care of the readers. */
  async prepareFeedForTranslation<Post extends Poll>(post: Post, groups: string[] = []): Promise<Post> {
    // A post without a short poll is handed back as the same object.
    if (!hasShortPoll(post)) return post;
    // Offline the texts stay as they were written.
    if (!post.enableTranslation || this.network.isOffline()) return post;
    // Empty texts are left out, and so are texts that have a key. With a translated title and two
    // new answers, only the two answers are sent.
    const untranslated = POLL_TEXTS.filter((name) => post[name] && !translationKeyOf(post[name]));
    // These are functions and not running promises, so nothing starts before `sequential` calls
    // them.
    const tasks = untranslated.map((name) => async () => {
      // Each text has its own `try`: if one fails, it stays as it was written and the others are
      // still translated.
      try {
        const key = await this.translateText(post, name, groups);
        // Makes a new object, so the post of the caller is not changed. Spreading the current
        // `post` keeps the tokens set by earlier tasks.
        post = { ...post, [name]: tokenOf(key) };
      } catch (error) {
        this.log.error('The text of a poll is not translated.', error);
      }
    });
    // The tasks reassign `post`, so it may be returned only after they have ended.
    await this.promise.sequential(tasks);
    return post;
  }

  /**
   * Returns the key only after the record has been created. If translating or storing throws, the
   * caller sets no token, and so no post points to a record that was not stored.
   */
  private async translateText(post: Poll, name: (typeof POLL_TEXTS)[number], group: string[]): Promise<string> {
    const value = post[name] as string;
    const language = post.userLanguage ?? this.translate.getCurrentLanguage();
    const key = generateTranslationKey(post.pollTitle, name, { slideIndex: 0, fieldIndex: 0 });
    const chosen = (this.session.tenant?.['languages'] ?? []) as string[];
    // The set removes duplicates: "en, de" and "de, fr" become "en, de, fr".
    const languages = [...new Set([...AVAILABLE_LANGUAGES, ...chosen])];
    const translated = await firstValueFrom(MachineTranslation.getAll(value, language, this.rq, languages));
    // The translations are spread last, so one that comes back for the source language replaces
    // the original under that language. `value` still holds the text as written.
    const record = {
      key,
      group,
      value,
      language,
      missionDescriptionRef: post.pollRef,
      [language]: value,
      _tenantRef: post._tenantRef ?? this.session.tenant?._id,
      ...Object.fromEntries(translated.map((text) => [text.language, text.value])),
    };
    await firstValueFrom(this.broker.create('translations', record));
    // Makes the new record known to this session too, besides storing it.
    this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), [record]);
    return key;
  }
}
