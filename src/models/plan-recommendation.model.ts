import { Model } from './decorators';
import type { Plan } from './plan.model';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A course or lesson that the backend recommends to a learner. */
@Model({ className: 'PlanRecommendation', collectionName: 'plans_recommendations', icon: 'courses', ...query() })
export class PlanRecommendation extends Entity {
  /** "lesson" for a lesson; its course is in `plan`. */
  type?: string;
  planRef?: string;
  plan?: Plan;
  lessonRef?: string;
  title?: string;
  lessonType?: string;
  points?: number;
}
