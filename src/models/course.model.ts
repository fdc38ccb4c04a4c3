import type { ScormRegistration } from '@contract/learning.procedures';
import { FormFieldType } from '@helpers/field-types';
import { PERSON_NAMES } from '@helpers/text';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import type { Plan } from './plan.model';
import { Entity } from './shared/entity';
import { timestamp, userPicker } from './shared/pickers';
import { part, person, query } from './shared/relations';
import type { User } from './user.model';

// prettier-ignore
const planFields = [
  '_id', 'title', 'description', 'background', 'color', 'type', 'archived', 'isActive', 'timeConstraintMode', 'availableAfter',
  'availableFor', 'availableFrom', 'availableTo', 'missiondescriptionsRef', 'battlePoints', 'isRatingEnabled', 'isDiscoverable',
  'enableJourney', 'enableQuestions', 'coursecategoryRef', 'competency', 'sections', 'group', '_acl', '_tenantRef',
];

/** One learner's place in a course, or one player's side of a battle. */
@Model({
  className: 'Course',
  collectionName: 'courses',
  icon: 'courses',
  ...query(part('plan', planFields), part('plan.coursecategory', ['_id', 'title', 'icon']), person('owner'), person('opponent')),
})
export class Course extends Entity {
  @Searchable('title')
  @Field({
    type: FormFieldType.autocomplete,
    collectionName: 'plans',
    readonly: true,
    filterable: true,
    icon: 'plan',
    columnDefinition: { name: 'title' },
  })
  plan?: Plan;
  planRef?: string;

  @Searchable(...PERSON_NAMES)
  @Field({
    ...userPicker,
    title: 'LEARNER',
    readonly: true,
    filterable: true,
    columnDefinition: { cellRenderer: 'userRenderer' },
  })
  owner?: User;
  ownerRef?: string;
  /** The person who assigned the course; the learner himself, if he chose it. */
  creatorRef?: string;

  @Field({ ...timestamp, filterable: true, columnDefinition: { width: 180 } })
  assignmentDate?: string | Date;

  /** Until when this learner can take the course; calculated by the backend. */
  dueDate?: string | Date;

  @Field({
    type: FormFieldType.number,
    readonly: true,
    filterable: true,
    sortable: true,
    icon: 'points',
    columnDefinition: { type: 'rightAligned' },
  })
  earnedPoints?: number;

  @Field({ type: FormFieldType.starrating, readonly: true, filterable: true, sortable: true, icon: 'star' })
  rating?: number;
  ratingComment?: string;

  /** The registrations for course packages, one for each lesson. */
  scormRegistrations?: ScormRegistration[];
  group?: string[];
  missiondescriptionsRef?: { ongoing?: string[]; finished?: string[] };

  // For a battle, from the point of view of the course's owner
  type?: string;
  opponent?: User;
  opponentRef?: string;
  /** "accepted", "pending", "toplay", "declined", "waiting", "won", "lost" or "deleted". */
  battleStatus?: string;
  battleScore?: number;
  battleQuestions?: number;
  battleDuration?: number;
  battleResults?: { ownerRef: string; score: number; duration: number }[];

  @CalculatedField()
  finishedLessonsCount?: number;
  @CalculatedField()
  isSelfAssigned?: boolean;
  @CalculatedField()
  isSavedOffline?: boolean;
}
