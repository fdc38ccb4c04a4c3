/** Keeps courses on the device for offline use, and sends the lessons that were done offline. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { isOfflineId } from '@core/data/offline-id';
import { CacheService } from '@core/data/offline/cache.service';
import { articleIdsIn, filesOfForms } from '@core/data/offline/form-files';
import { SyncedFiles } from '@core/data/offline/synced-files';
import { keepCode } from '@core/platform/kept-code';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { LessonDescriptionsService, type LessonDescription } from '@core/services/learning/lesson-descriptions.service';
import { TranslateService } from '@core/services/translate.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { DialogService } from '@core/ui/dialog.service';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import type { Question } from '@models/question.model';
import { type FilterField, is, oneOf } from '@models/filters';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { LearningUtilsService } from '../learning-utils.service';
import { LessonCreatorService, type WaitingAttempt } from './lesson-creator.service';

const { missiondescriptions, lessondatas, lessons, courses, plans, translations } = LocalDatabaseKeys;
/**
 * Serves both as the collection asked of the broker and as the list in the cache.
 */
const ARTICLES = 'questions';
/**
 * Records make up the first half of the progress. The files fill the range from here to
 * FILES_KEPT.
 */
const RECORDS_KEPT = 50;
/** Progress in percent. It reaches 100 only at the very end, because that closes the message, and closing it stops the download. */
const FILES_KEPT = 99;
const DONE = 100;
/**
 * The number of workers in `keepFiles`, and so the most files that one call loads at the same
 * time.
 */
const FILES_AT_ONCE = 6;

/**
 * A course counts as kept when its record is in the cached list of courses. That is why `keep`
 * writes this record last, `renew` looks for it before and after loading, and `drop` clears it
 * first. `keep` and `renew` share the steps for records and files, but only `keep` waits for the
 * files and reports the missing ones.
 */
@Injectable({ providedIn: 'root' })
export class CourseKeeper {
  /** The lessons that are being sent. Further calls get the same promise, so that refused lessons are reported only once. */
  private sending?: Promise<unknown>;
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly files = inject(SyncedFiles);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly courses = inject(CoursesService);
  private readonly descriptions = inject(LessonDescriptionsService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly creator = inject(LessonCreatorService);
  private readonly utils = inject(UtilsService);
  private readonly learning = inject(LearningUtilsService);

  /** Returns the addresses of files that could not be loaded. Fails if a record is missing. */
  async keep(course: Course, progress?: ProgressEmitter, signal?: AbortSignal): Promise<string[]> {
    // Without its plan there is nothing to load. The course is then not stored either, and no
    // progress is emitted.
    const { plan } = course;
    if (!plan) return [];
    try {
      // Both must succeed, or the catch below undoes the download. The signal is not passed to
      // them, so an abort in this phase takes effect on the next line.
      const [forms] = await Promise.all([this.keepRecords(course), keepCode('lessons')]);
      signal?.throwIfAborted();
      progress?.emit(RECORDS_KEPT);
      // The records have to be stored by now, because `filesIn` reads the articles from the
      // device. A file that cannot be loaded does not end the download; it is returned in
      // `missing`.
      const missing = await this.keepFiles(await this.filesIn(plan, forms), progress, signal);
      // The course is stored last: it only counts as kept when everything else is there.
      await this.cache.updateDatabaseCollection(courses, [course]);
      progress?.emit(DONE);
      return missing;
    } catch (error) {
      // After a failure or an abort, what was stored so far is removed, along with any earlier
      // copy of the course. The caller still gets the original error.
      await this.drop(course);
      throw error;
    }
  }

  /**
   * Collects the plan's picture and the files of the lessons and their articles. Each address is
   * listed once, so a file used by two lessons is loaded once and counts once in the progress.
   */
  private async filesIn(plan: Plan | undefined, forms: readonly LessonDescription[]): Promise<string[]> {
    const files = [...compactList([pictureOf(plan?.background)]), ...filesOfForms(forms, await this.articlesIn(forms))];
    return [...new Set(files)];
  }

  /**
   * Several workers take their files from one shared iterator, so no two of them load the same
   * entry. A slow file holds up only its own worker.
   */
  private async keepFiles(files: string[], progress?: ProgressEmitter, signal?: AbortSignal): Promise<string[]> {
    const [missing, left] = [[] as string[], files.values()];
    let done = 0;
    const work = async (): Promise<void> => {
      for (const file of left) {
        if (signal?.aborted) return;
        missing.push(...(await this.cache.cacheFilesForOffline([file], undefined, signal)).keys());
        // Counts finished files, in whatever order they finish. With 10 files the first gives 50 +
        // 49 * 1 / 10 = 54.9 and the last 99. Without files the loop body does not run, so nothing
        // is divided by zero.
        progress?.emit(RECORDS_KEPT + ((FILES_KEPT - RECORDS_KEPT) * ++done) / files.length);
      }
    };
    await Promise.all(Array.from({ length: FILES_AT_ONCE }, work));
    // Aborted workers just return. This turns the abort into an error, so that `keep` does not go
    // on to store the course.
    signal?.throwIfAborted();
    return missing;
  }

  /** The wiki articles that lessons show, as the device has them. */
  private async articlesIn(forms: readonly LessonDescription[]): Promise<Question[]> {
    // Reads only what `keepArticles` has stored before. If the lessons show no articles, the cache
    // is not asked.
    const ids = articleIdsIn(forms);
    const asked = { collectionName: ARTICLES, filters: [[oneOf('_id', ids)]], limit: -1, noCount: true };
    return ids.length ? (firstValueFrom(this.cache.getAllOffline(asked)) as Promise<Question[]>) : [];
  }

  private async keepArticles(ids: readonly string[]): Promise<void> {
    if (!ids.length) return;
    const filters = [[oneOf('_id', ids)]];
    const asked = { collectionName: ARTICLES, filters, limit: -1, noCount: true } as const;
    const articles = await firstValueFrom(this.broker.getAll<Question>(asked));
    await this.cache.updateDatabaseCollection(ARTICLES, articles);
    // The next download brings the articles without their documents.
    await this.cache.updateDatabaseCollection('files', compactList(articles.map(({ document }) => document)));
  }

  /**
   * Reads everything from the backend before the first write, so a failed read leaves the stored
   * records as they were. The course itself is not stored here: `keep` does that after the files,
   * and `renew` after checking that the course is still wanted.
   */
  private async keepRecords({ _id, ownerRef, plan }: Course): Promise<LessonDescription[]> {
    const read = async (collectionName: string, ...conditions: FilterField[]): Promise<EntityBase[]> => {
      const filters = [conditions];
      return (await firstValueFrom(this.broker.getAll({ collectionName, filters, include: [], limit: -1, skip: 0 }))).data;
    };
    // Limits results and attempts to this course and its owner.
    const own = [is('courseRef', 'eq', _id), is('ownerRef', 'eq', ownerRef)];
    // Translations are looked up under the id of the plan as well as under those of its lessons.
    const shown = [plan?._id, ...(plan?.missiondescriptionsRef ?? [])];
    const [forms, results, attempts, texts] = await Promise.all([
      firstValueFrom(this.descriptions.getOfPlan(plan?._id ?? '')),
      read(lessons, ...own),
      read(lessondatas, ...own),
      read(translations, oneOf('missionDescriptionRef', shown)),
    ]);
    await this.keepArticles(articleIdsIn(forms.data));
    await this.cache.updateDatabaseCollection(missiondescriptions, forms.data);
    // A lesson finished offline leaves a result with an offline id. Once its attempt no longer
    // waits, the backend's results take over, and the local one must go or the lesson would be
    // listed and its points summed twice. A result whose own id is still among the waiting
    // attempts stays.
    const waiting = new Set((await this.creator.waiting()).map((attempt) => attempt._id));
    const sent = (await this.cache.getDatabaseCollection(lessons)).filter(
      (result) => result['courseRef'] === _id && isOfflineId(result._id) && !waiting.has(result._id),
    );
    await this.cache.cleanupDeletedDatabaseCollection(lessons, sent.map((result) => result._id)); // prettier-ignore
    await this.cache.updateDatabaseCollection(lessons, results);
    await this.cache.updateDatabaseCollection(lessondatas, attempts);
    await this.cache.updateDatabaseCollection(translations, texts);
    if (plan) await this.cache.updateDatabaseCollection(plans, [plan]);
    return forms.data;
  }

  /** Brings the copy of a course up to date. Where lessons still wait here, sending them does so. */
  async update(id: string): Promise<void> {
    // While attempts of this course wait, the copy here already counts them and the backend does
    // not. Loading it now would take those points away again. `sendWaitingLessons` renews the
    // course after sending.
    const waiting = await this.creator.waiting();
    if (!waiting.some(({ courseRef }) => courseRef === id)) await this.renew(id);
  }

  /** Loads the course again. Removes what is left of it if it is not kept here or was deleted. */
  private async renew(id: string): Promise<void> {
    // If the course is not kept, the backend is not asked. If the request fails, the error goes to
    // the caller and the copy stays; only an answer without an id leads to the removal below.
    const kept = await this.courses.getCourseFromCache(id);
    const course = kept && (await firstValueFrom(this.courses.getById(id)));
    if (!course?._id) return this.drop({ _id: id, planRef: kept?.planRef });
    const forms = await this.keepRecords(course);
    // The user may have removed it meanwhile.
    if (!(await this.courses.getCourseFromCache(id))) return this.drop(course);
    await this.cache.updateDatabaseCollection(courses, [course]);
    // Not awaited: the renewed copy is in use before its files are loaded, and files that cannot
    // be loaded are not reported.
    void this.keepFiles(await this.filesIn(course.plan, forms));
  }

  /** Sends waiting lessons first. Offline they stay on the device until they can be sent. */
  async remove(course: Course): Promise<void> {
    // A failure to send does not prevent the removal. The attempts that still wait have offline
    // ids, which `drop` spares, so they can be sent after the course is gone.
    if (!this.network.isOffline()) {
      await this.sendWaitingLessons().catch((error: unknown) => this.log.error('What was learnt is sent later.', error));
    }
    await this.drop(course);
  }

  /**
   * Needs only the two ids, so that `renew` can also clear up after a course that the backend no
   * longer has.
   */
  private async drop({ _id, planRef = '' }: Pick<Course, '_id' | 'planRef'>): Promise<void> {
    const idsOf = async (list: string, isMeant: (record: EntityBase) => boolean): Promise<string[]> =>
      (await this.cache.getDatabaseCollection(list)).filter(isMeant).map((record) => record._id);
    // Used for the attempts. Those with an offline id may not have been sent yet and must survive
    // the removal of the course.
    const isOfCourse = (record: EntityBase): boolean => record['courseRef'] === _id && !isOfflineId(record._id);
    const forms = await this.cache.getDatabaseCollection<LessonDescription>(missiondescriptions);
    // A lesson goes only if this plan is its sole plan. For planRef 'p1', a lesson with plansRef
    // ['p1'] is removed, while one with ['p1', 'p2'] or without plansRef stays.
    const isOwn = ({ plansRef }: LessonDescription): boolean => plansRef?.length === 1 && plansRef[0] === planRef;
    const [own, left] = [forms.filter(isOwn), forms.filter((form) => !isOwn(form))];
    // A rating that was not yet sent stays.
    await this.cache.updateDatabaseCollection(courses, [{ _id }]);
    await this.cache.dropCopies(courses, [_id]);
    await this.cache.cleanupDeletedDatabaseCollection(lessondatas, await idsOf(lessondatas, isOfCourse));
    // Results go even if they were made offline, unlike attempts: what has to be sent is held in
    // the attempt, not in the result.
    await this.cache.cleanupDeletedDatabaseCollection(lessons, await idsOf(lessons, (record) => record['courseRef'] === _id));
    await this.cache.cleanupDeletedDatabaseCollection(plans, [planRef]);
    await this.cache.cleanupDeletedDatabaseCollection(missiondescriptions, own.map((form) => form._id)); // prettier-ignore
    // Other courses and missions may show the same articles.
    const leftIds = articleIdsIn(left);
    // A rejection is an answer here, not an error: it means that the list as a whole is not known
    // on the device.
    const isWiki = await this.cache.checkKnown(ARTICLES).then(() => true, () => false); // prettier-ignore
    // If the device keeps the whole wiki, the articles stay.
    if (!isWiki) await this.cache.dropCopies(ARTICLES, articleIdsIn(own).filter((id) => !leftIds.includes(id))); // prettier-ignore
    void this.files.keep();
  }

  /**
   * `syncPending` returns the same promise as long as a sending runs. If two calls overlap, the
   * first finds `isShared` false and reports the refused lessons; the second finds it true and
   * stays silent about them. The field must be set before the await, or the second call could not
   * see it.
   */
  async sendWaitingLessons(progress?: ProgressEmitter): Promise<void> {
    const sending = this.creator.syncPending(progress);
    const isShared = sending === this.sending;
    this.sending = sending;
    const { courseIds, refused, failure } = await sending;
    for (const id of courseIds) {
      // A copy that cannot be renewed is only logged, so the other courses are still renewed and
      // the signals below still go out.
      await this.renew(id).catch((error: unknown) => this.log.error('The copy of a course is behind.', error));
    }
    // The courses of refused attempts are in this list too, so pages are also told when a result
    // was taken back.
    if (courseIds.length) {
      this.learning.lessonsSent$.emit(courseIds);
      this.utils.coursesUpdated$.emit(true);
    }
    if (refused.length && !isShared) await this.tellRefused(refused);
    // Thrown last, so that a failure of some attempts does not suppress the renewal and the
    // messages for the others.
    if (failure) throw failure;
  }

  /**
   * Shows one dialog for all refused lessons together, with their titles joined by commas. An
   * attempt stored without a title adds an empty entry.
   */
  private async tellRefused(refused: readonly WaitingAttempt[]): Promise<void> {
    const titles = refused.map(({ lessonTitle = '' }) => translateStoredText(lessonTitle)).join(', ');
    await this.dialog.alert('LESSONREFUSED', [this.translate.get('LESSONREFUSEDTEXT', { titles })], 'rejected', 'danger');
  }
}
