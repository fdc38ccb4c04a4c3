/**
 * Importing this file registers every model. A model that nothing else imports by value would otherwise be missing, so
 * each has its line here.
 */
export { ModelRegistry } from './model-registry';
export type { FieldOperator, FilterField, FilterOperator, Filters } from './filters';
export type { ColumnDefinition, FormCondition, FormField } from './form-field';
export type { DetailComponent, ModelMetadata } from './model-metadata';

import './activity.model';
import './algorithm-result.model';
import './ar-experience.model';
import './battle.model';
import './calendar-event.model';
import './catalog.model';
import './chat-channel.model';
import './comment.model';
import './course.model';
import './custom-app.model';
import './custom-model-instance.model';
import './custom-model.model';
import './deep-learning-file.model';
import './feed-comment.model';
import './feed.model';
import './group.model';
import './incentive-kpi.model';
import './incentive.model';
import './lesson-data.model';
import './lesson.model';
import './location.model';
import './mirror-data.model';
import './mission-data.model';
import './mission-description-template.model';
import './mission-description.model';
import './mission.model';
import './photo.model';
import './plan-recommendation.model';
import './plan.model';
import './point-transaction.model';
import './product-batch-daily-data.model';
import './product.model';
import './question.model';
import './team-channel.model';
import './tenant.model';
import './tile-entity-action.model';
import './tile.model';
import './timesheet.model';
import './translation.model';
import './user.model';
import './waitlist-visit-create.model';
import './waitlist-visit.model';
