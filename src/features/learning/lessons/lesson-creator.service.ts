/** Sends the learner's answers to a lesson. Offline they wait on the device, and are later sent as the same attempt. */
import { Injectable, inject } from '@angular/core';
import type { AttemptOutcome } from '@contract/learning.procedures';
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { CacheService } from '@core/data/offline/cache.service';
import { concernsAll, isRefused, waitsHere } from '@core/data/failures';
import { unsentWorkChanged$, writtenLate$ } from '@core/data/offline/unsent-changes';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { ProceduresService } from '@core/data/procedures.service';
import { NetworkService } from '@core/services/network.service';
import type { LessonDescription } from '@core/services/learning/lesson-descriptions.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { SessionService } from '@core/session/session.service';
import { finishLesson } from '@forms/rules/lesson-outcome';
import type { Course } from '@models/course.model';
import type { Lesson } from '@models/lesson.model';
import { type Observable, defer, firstValueFrom } from 'rxjs';
import { WaitingLessons } from './waiting-lessons';

export interface PlayedLesson {
  /** The id of the attempt. It stays the same if the attempt is sent again. */
  _id: string;
  lessonDescription: LessonDescription;
  /** The learner's answers. Whether they are right is added before they are sent. */
  lessonData: Record<string, unknown>;
  /** In seconds. */
  actualDuration: number;
  course: Partial<Course>;
}

/**
 * Exactly what the backend is sent. It is stored whole, so a later sending needs no recalculation.
 */
type Attempt = ParamsOf<'lessonFinish'>;

/**
 * A row in the list of attempts. Its `_id` is the local one, under which it is removed after
 * sending, while `attempt._id` is the one the backend gets.
 */
export interface WaitingAttempt extends EntityBase {
  ownerRef: string;
  planRef?: string;
  courseRef: string;
  lessonTitle?: string;
  attempt: Attempt;
}

export interface SentAttempts {
  /**
   * The courses of all attempts that were settled, whether sent or refused, each listed once.
   */
  courseIds: string[];
  refused: WaitingAttempt[];
  /** Why some attempts still wait. */
  failure?: unknown;
}

const { lessondatas, lessons, courses } = LocalDatabaseKeys;

@Injectable({ providedIn: 'root' })
export class LessonCreatorService {
  private readonly procedures = inject(ProceduresService);
  private readonly network = inject(NetworkService);
  private readonly cache = inject(CacheService);
  private readonly session = inject(SessionService);
  private readonly waitingLessons = inject(WaitingLessons);
  /**
   * Set only while a sending runs.
   */
  private sending?: Promise<SentAttempts>;

  /**
   * Nothing happens before someone subscribes, and each subscription finishes the lesson anew.
   * With a network the backend's outcome is returned, otherwise the one worked out on the device.
   */
  finish(played: PlayedLesson): Observable<AttemptOutcome> {
    return defer(async () => {
      const { _id, lessonDescription, lessonData, actualDuration, course } = played;
      const outcome = finishLesson(lessonDescription, lessonData);
      // The id is derived from the local one, so the attempt has the same id whether it goes out
      // now or later. The date is also fixed here and tells when the lesson was finished, not when
      // it was sent.
      const attempt: Attempt = {
        ...outcome,
        _id: finalIdOf(_id),
        descriptionRef: lessonDescription._id,
        courseRef: course._id ?? '',
        lessonData,
        actualDuration,
        finishedDate: new Date().toISOString(),
      };
      if (!this.network.isOffline()) {
        try {
          return await firstValueFrom(this.procedures.call('lessonFinish', attempt));
        } catch (error) {
          // Refusals such as 403 go to the caller. Failures such as a lost answer (status 0) or
          // 507 fall through to the offline path.
          if (!waitsHere(error)) throw error;
        }
      }
      await this.finishOffline(played, attempt);
      return outcome;
    });
  }

  /** Keeps the attempt on the device. Until it is sent, the course here counts it already. */
  private async finishOffline({ _id, lessonDescription, course }: PlayedLesson, attempt: Attempt): Promise<void> {
    const { lessonData, points, validated, score, courseRef, descriptionRef } = attempt;
    const ownerRef = this.session.userId ?? '';
    const shared = { ownerRef, planRef: course.planRef, courseRef };
    // The answers are spread first, so an answer that happens to be called `points` or `_id`
    // cannot replace the fields of the row.
    const waiting = { ...lessonData, ...shared, _id, userRef: ownerRef, missiondescriptionRef: descriptionRef, points, attempt };
    await this.cache.upsertInDatabaseCollection(lessondatas, { ...waiting, lessonTitle: lessonDescription.title });
    const results = await this.cache.getDatabaseCollection<Lesson>(lessons);
    const former = results.find((result) => result.courseRef === courseRef && result.descriptionRef === descriptionRef);
    // After a former result of 10 points, an attempt with 6 leaves points and score alone, and one
    // with 15 replaces both. The former id is kept either way, so no second result arises, and a
    // lesson once passed stays passed.
    const isBest = !former || points > (former.points ?? 0);
    await this.cache.upsertInDatabaseCollection(lessons, {
      ...former,
      ...shared,
      _id: former?._id ?? _id,
      type: 'lesson',
      status: 'finished',
      descriptionRef,
      ...(isBest && { points, score }),
      validated: validated || former?.validated === true,
    });
    // Must follow the write above, since it adds up the stored results.
    await this.updateCachedCourseStats(courseRef);
    unsentWorkChanged$.next();
    if (!this.network.isOffline()) writtenLate$.next();
  }

  /** Updates the progress of the course on this device in the same way as the backend does. */
  private async updateCachedCourseStats(courseId: string): Promise<void> {
    // A course that is not kept on the device has no progress to update.
    const course = await this.cache.getByIdFromDatabaseCollection<Course>(courses, courseId);
    if (!course) return;
    const results = (await this.cache.getDatabaseCollection<Lesson>(lessons)).filter(({ courseRef }) => courseRef === courseId);
    const passed = new Set(results.filter(({ validated }) => validated).map(({ descriptionRef }) => descriptionRef));
    const { ongoing = [], finished = [] } = course.missiondescriptionsRef ?? {};
    const all = [...finished, ...ongoing];
    // Points count only for lessons that the course still lists. With ongoing ['lesson', 'other']
    // and 'lesson' passed, finished becomes ['lesson'] and ongoing ['other'].
    await this.cache.upsertInDatabaseCollection(courses, {
      ...course,
      earnedPoints: results.reduce(
        (sum, { descriptionRef = '', points = 0 }) => sum + (all.includes(descriptionRef) ? points : 0),
        0,
      ),
      missiondescriptionsRef: { ongoing: all.filter((id) => !passed.has(id)), finished: all.filter((id) => passed.has(id)) },
    });
  }

  waiting(): Promise<WaitingAttempt[]> {
    return this.waitingLessons.find();
  }

  /** Sends the waiting attempts. If one is refused, the others are sent all the same. */
  syncPending(progress?: ProgressEmitter): Promise<SentAttempts> {
    // Callers during a running sending share its promise, so no attempt goes out twice in
    // parallel. Only the first caller's `progress` is used. Clearing the field at the end lets the
    // next call start afresh.
    this.sending ??= this.sendWaiting(progress).finally(() => (this.sending = undefined));
    return this.sending;
  }

  private async sendWaiting(progress?: ProgressEmitter): Promise<SentAttempts> {
    const waiting = await this.waiting();
    const [courseIds, refused] = [new Set<string>(), [] as WaitingAttempt[]];
    let failure: unknown;
    for (const [at, each] of waiting.entries()) {
      try {
        await firstValueFrom(this.procedures.call('lessonFinish', each.attempt));
      } catch (error) {
        // Any error but a refusal leaves the attempt on the device. If it would hit the others
        // too, the loop ends; otherwise the next attempt is tried.
        if (!isRefused(error)) {
          failure = error;
          if (concernsAll(error)) break;
          continue;
        }
        refused.push(each);
      }
      // Reached by sent and refused attempts alike. A refused one was already counted in the local
      // copy, so its course needs renewing too.
      courseIds.add(each.courseRef);
      await this.cache.removeFromDatabaseCollection(lessondatas, each._id);
      // With 4 attempts waiting, the second gives 50. Attempts that stay emit nothing, so the
      // progress may end below 100.
      progress?.emit((100 * (at + 1)) / waiting.length);
    }
    return { courseIds: [...courseIds], refused, failure };
  }
}
