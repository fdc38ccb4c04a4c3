import { FormFieldType } from '@helpers/field-types';
import { PERSON_NAMES } from '@helpers/text';
import { Field, Model, Searchable } from './decorators';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { timestamp, userPicker } from './shared/pickers';
import { part, person, query } from './shared/relations';
import type { User } from './user.model';

const { number, toggle, autocomplete } = FormFieldType;

/** A learner's result in a lesson. The lesson itself is a `MissionDescription` with a `lessonType`. */
@Model({
  className: 'Lesson',
  collectionName: 'lessons',
  icon: 'lesson',
  ...query(part('description', ['_id', 'title', 'lessonType', 'points', 'order']), person('owner')),
})
export class Lesson extends Entity {
  @Searchable('title')
  @Field({
    type: autocomplete,
    title: 'LESSON',
    collectionName: 'missiondescriptions',
    readonly: true,
    filterable: true,
    icon: 'lesson',
    columnDefinition: { name: 'title' },
  })
  description?: MissionDescription;
  descriptionRef?: string;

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

  @Field({ type: toggle, readonly: true, filterable: true, icon: 'validated' })
  validated?: boolean;

  @Field({
    type: number,
    readonly: true,
    filterable: true,
    sortable: true,
    icon: 'points',
    columnDefinition: { type: 'rightAligned' },
  })
  points?: number;

  /** When the learner has reached this result: a lesson that is only read again keeps the day. */
  @Field({ ...timestamp, columnDefinition: { width: 180 } })
  finishedDate?: string | Date;

  type?: 'lesson';
  planRef?: string;
  courseRef?: string;
  status?: 'finished';
  score?: { value?: number; isPercentage?: boolean; completed?: number };
  /** The time that the learner needed, in seconds. */
  actualDuration?: number;
  /** The ids of badges that the learner has won with the lesson. */
  badges?: string[];
  group?: string[];
}
