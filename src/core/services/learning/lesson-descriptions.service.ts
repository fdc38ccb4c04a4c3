import { Injectable, inject } from '@angular/core';
import type { Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { Change, GetAllOptions, PagedResult } from '@core/data/broker-options';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { LessonType } from '@helpers/lessons';
import type { MissionDescription } from '@models/mission-description.model';
import { type Observable, firstValueFrom } from 'rxjs';

/** A lesson as its authors made it: a form with a `lessonType`. */
export interface LessonDescription extends MissionDescription {
  lessonType?: LessonType;
  points?: number;
  pointsPerQuestion?: number;
  /** The number of right answers that are needed to pass. */
  minValue?: number;
  showAnswers?: boolean;
  preventRetry?: boolean;
  timerEnabled?: boolean;
  /** In minutes. */
  duration?: number;
  badgeRef?: string;
  badge?: { _id: string; title?: string; icon?: string; color?: string };
  plansRef?: string[];
  order?: number;
  orderInSection?: number;
  section?: string;
  sectionUid?: string;
}

@Injectable({ providedIn: 'root' })
export class LessonDescriptionsService {
  private readonly broker = inject(BrokerService);

  getAll({
    filters,
    ...options
  }: Partial<Pick<GetAllOptions, 'search' | 'filters' | 'sorts' | 'limit'>>): Observable<PagedResult<LessonDescription>> {
    const [first = [], ...others] = (filters ?? []) as Filters;
    return this.broker.getAll<LessonDescription>({
      collectionName: 'missiondescriptions',
      include: ['badge'],
      skip: 0,
      limit: -1,
      orNone: true,
      ...options,
      filters: [[...first, is('lessonType', 'exists', true)], ...others],
    });
  }

  /** Changes the given members of a lesson. */
  update(lesson: Partial<LessonDescription> & { _id: string }): Observable<LessonDescription> {
    return this.broker.patch('missiondescriptions', lesson) as Observable<LessonDescription>;
  }

  /** Changes many lessons, each in its own way. */
  updateEach(lessons: readonly (Partial<LessonDescription> & { _id: string })[]): Observable<unknown> {
    return this.broker.patchAll('missiondescriptions', [...lessons]);
  }

  updateAll(where: Where, values: Change): Promise<{ count: number }> {
    return firstValueFrom(this.broker.updateAll('missiondescriptions', { where }, values));
  }

  deleteAll(where: Where): Observable<{ count: number }> {
    return this.broker.deleteAll('missiondescriptions', { where });
  }

  /**
   * Removes lessons from a course. Those that other courses use as well stay there, all others are deleted. Answers how many
   * the course has lost.
   */
  async deleteFromPlan(planId: string, where: Where): Promise<{ count: number }> {
    // Without an id this would concern all forms.
    if (!planId) throw new Error('Lessons are deleted from one course');
    const own = { and: [where, { plansRef: planId }] };
    const gone = await firstValueFrom(this.deleteAll({ and: [...own.and, { plansRef: { size: 1 } }] }));
    const left = await this.updateAll(own, { $pull: { plansRef: planId } });
    return { count: gone.count + left.count };
  }

  /** The lessons of a plan, in their order. */
  getOfPlan(planId: string): Observable<PagedResult<LessonDescription>> {
    return this.getAll({ filters: [[is('plansRef', 'inq', [planId])]], sorts: [{ colId: 'order', sort: 'asc' }] });
  }
}
