import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { GetAllOptions, PagedResult } from '@core/data/broker-options';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { MissionDescription } from '@models/mission-description.model';
import type { Observable } from 'rxjs';

/** A lesson as its authors made it: a form with a `lessonType`. */
export interface LessonDescription extends MissionDescription {
  lessonType?: string;
  points?: number;
  pointsPerQuestion?: number;
  /** So many right answers are needed. */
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
  }: Pick<GetAllOptions, 'search' | 'filters' | 'sorts' | 'limit'>): Observable<PagedResult<LessonDescription>> {
    const [first = [], ...others] = (filters ?? []) as Filters;
    return this.broker.getAll<LessonDescription>({
      ...{ collectionName: 'missiondescriptions', include: ['badge'], skip: 0, limit: -1, ...options },
      filters: [[...first, is('lessonType', 'exists', true)], ...others],
    });
  }

  /** In the order in which they are taken. */
  getOfPlan(planId: string): Observable<PagedResult<LessonDescription>> {
    return this.getAll({ filters: [[is('plansRef', 'inq', [planId])]], sorts: [{ colId: 'order', sort: 'asc' }] });
  }
}
