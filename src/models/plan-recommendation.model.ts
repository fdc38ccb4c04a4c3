import { Model } from './decorators';
import type { Plan } from './plan.model';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A course or a lesson that a learner should take next; the backend chooses them. */
@Model({ className: 'PlanRecommendation', collectionName: 'plans_recommendations', icon: 'courses', ...query() })
export class PlanRecommendation extends Entity {
  /** "lesson" for a lesson, whose course stands in `plan`. */
  type?: string;
  planRef?: string;
  plan?: Plan;
  lessonRef?: string;
  title?: string;
  lessonType?: string;
  points?: number;
}
