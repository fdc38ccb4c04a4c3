/*
 * Works out somebody's badges by going from his courses to the passed lessons, and from these to
 * the badges they refer to. Each query needs what the one before has found, so they run in turn.
 * When a step finds nothing, the queries after it are left out.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { Badge } from '@models/badge.model';
import type { Course } from '@models/course.model';
import { is, oneOf } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { CourseStatistics } from './course-statistics';
import type { LessonDescription } from './lesson-descriptions.service';

export interface Achievements {
  courses: (Course & { finished: boolean })[];
  badges: (Badge & { earned: true })[];
}

/** What somebody has learnt, as far as colleagues may see it. */
@Injectable({ providedIn: 'root' })
export class AchievementsService {
  private readonly broker = inject(BrokerService);
  private readonly statistics = inject(CourseStatistics);

  /** Reads passed lessons and badges from the courses, as only the learner may read his own results. */
  async getOf(userId: string): Promise<Achievements> {
    const courses = await firstValueFrom(this.statistics.getCoursesWithLessonsFinishedCount([userId]));
    const passed = courses.flatMap(({ missiondescriptionsRef }) => missiondescriptionsRef?.finished ?? []);
    // The courses are returned even when nothing is passed; the badges are then empty without a
    // further query.
    if (!passed.length) return { courses, badges: [] };
    const lessons = await firstValueFrom(
      this.broker.getAll<Pick<LessonDescription, 'badgeRef'>>({
        collectionName: 'missiondescriptions',
        fields: ['_id', 'badgeRef'],
        limit: -1,
        noCount: true,
        filters: [[oneOf('_id', passed), is('badgeRef', 'exists', true)]],
      }),
    );
    // A set, as several lessons can refer to one badge: two passed lessons with badge `b1` yield
    // it once.
    const earned = new Set(lessons.map(({ badgeRef }) => badgeRef));
    // An id in `earned` that matches none of these badges drops out without an error.
    const all = earned.size ? await firstValueFrom(this.statistics.getBadges()) : [];
    return { courses, badges: all.filter(({ _id }) => earned.has(_id)).map((badge) => ({ ...badge, earned: true })) };
  }
}
