import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { choice, groupPicker, recordGroups, tagPicker, timestamp } from './shared/pickers';
import {
  clearCourseCategory,
  planConstraintConditions,
  restrictAutoAssignmentGroups,
  setCourseCategory,
} from './shared/plan-form';
import { part, query } from './shared/relations';

const { text, textarea, toggle, number, date, autocomplete } = FormFieldType;
const { isTimePeriodConstraint, isCalendarConstraint, isDiscoverableConstraint, hasAclGroups } = planConstraintConditions;

const settings = { type: toggle, tab: 'SETTINGS', columnDefinition: { hide: true } } as const;
const availability = { tab: 'AVAILABILITY', deleteOnHidden: false, columnDefinition: { hide: true } } as const;
const access = { tab: 'ACCESS', tabValue: 'ZUVEXAACL' } as const;

/** A course: its lessons, its learners, and when it can be taken. Battles are plans, too. */
@Model({ className: 'Plan', collectionName: 'plans', icon: 'plan', ...query(part('coursecategory', ['_id', 'title', 'icon'])) })
export class Plan extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Searchable()
  @Field({ type: textarea, filterable: false, sortable: false })
  description?: string;

  @Field({
    type: autocomplete,
    collectionName: 'files',
    filters: imageFilters,
    hiddenFields: ['mimeType'],
    accept: imageMimeTypes.join(', '),
    pageSize: 20,
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL', width: 80 },
  })
  background?: StoredFile | string;

  @Field({ type: FormFieldType.color, filterable: false, columnDefinition: { hide: true } })
  color?: string;

  @Searchable()
  @Field({ ...tagPicker('plans'), clearable: true, filterable: true })
  tags?: string[];

  // Settings
  /** With `false`, learners don't see the course. */
  @Field({ ...settings, filterable: true })
  isActive?: boolean;

  /** Learners can choose the course themselves. */
  @Field({ ...settings, filterable: true, onChange: clearCourseCategory })
  isDiscoverable?: boolean;

  @Field({
    type: autocomplete,
    title: 'COURSECATEGORY',
    tab: 'SETTINGS',
    collectionName: 'coursecategories',
    idOnly: true,
    clearable: true,
    condition: isDiscoverableConstraint,
    filterable: true,
    icon: 'courses',
    columnDefinition: { hide: true },
    onChange: setCourseCategory,
  })
  coursecategoryRef?: string | null;
  coursecategory?: { _id?: string; title?: string; icon?: string };

  /** A new competency, or one that another course teaches already. */
  @Field({
    type: autocomplete,
    name: 'competency.title',
    title: 'COMPETENCY',
    help: 'COMPETENCYHELP',
    tab: 'SETTINGS',
    values: [],
    idOnly: true,
    allowCustomTag: true,
    clearable: true,
    filterable: false,
    icon: 'medal',
    columnDefinition: { hide: true },
  })
  competencyTitle?: never;
  competency?: { title?: string | null; icon?: string };

  @Field({ ...settings, condition: isDiscoverableConstraint })
  isFeatured?: boolean;

  /** Each lesson opens only when the one before has been passed. */
  @Field({ ...settings, help: 'ENABLEJOURNEYHELP' })
  enableJourney?: boolean;

  @Field(settings)
  enableQuestions?: boolean;

  @Field(settings)
  isRatingEnabled?: boolean;

  // When the course can be taken
  @Field({ ...choice('timeperiod', 'calendar'), ...availability, clearable: true, icon: 'calendar' })
  timeConstraintMode?: 'timeperiod' | 'calendar' | null;

  /** The number of days after the assignment. */
  @Field({ type: number, min: 0, ...availability, required: true, condition: isTimePeriodConstraint })
  availableAfter?: number;

  @Field({ type: number, min: 1, ...availability, required: true, condition: isTimePeriodConstraint })
  availableFor?: number;

  @Field({ type: date, ...availability, condition: isCalendarConstraint })
  availableFrom?: string;

  @Field({ type: date, ...availability, condition: isCalendarConstraint })
  availableTo?: string;

  // Who can see the course
  @Field({
    ...recordGroups,
    title: 'GROUPS',
    ...access,
    required: true,
    onChange: restrictAutoAssignmentGroups,
  })
  group?: string[];

  /** Members of these groups get the course automatically. */
  @Field({
    ...groupPicker,
    ...access,
    clearable: true,
    condition: hasAclGroups,
    help: 'AUTOASSIGNMENTGROUPSHELP',
    filterable: false,
    columnDefinition: { hide: true, cellRenderer: 'groupRenderer' },
  })
  autoAssignmentGroups?: string[];

  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  archived?: boolean;
  languages?: string[];
  baseLanguage?: string;

  sections?: { uid: string; title: string; order: number }[];
  missiondescriptionsRef?: string[];
  /** The learners, as the ids of users and groups. */
  users?: { list: string[]; groups: string[] };

  // Who can edit the course
  ownerRef?: string;
  editorsRef?: string[];
  viewersRef?: string[];
  publishersRef?: string[];

  /** "battle" for a battle, with the points at stake. */
  type?: string;
  battlePoints?: number;
  /** For a battle: the course and the lessons from which its questions come, and so the translations of their texts. */
  textsRef?: string[];

  // Calculated for lists
  @CalculatedField()
  duration?: number;
  @CalculatedField()
  availablePoints?: number;
  @CalculatedField()
  usersCount?: number;
  @CalculatedField()
  finishedCount?: number;
  @CalculatedField()
  averageCompletedLesson?: number;
  @CalculatedField()
  assignmentDate?: string | Date;
  @CalculatedField()
  isSelfAssigned?: boolean;
}
