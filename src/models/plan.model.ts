import { FormFieldType } from '@design-system/foundation/helpers/field-types';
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

/** A course as it is offered: its lessons, its learners and when it can be taken. Battles are plans too. */
@Model({ className: 'Plan', collectionName: 'plans', icon: 'plan', ...query(part('coursecategory', ['_id', 'title', 'icon'])) })
export class Plan extends Entity {
  @Searchable('Plan')
  @Field('Plan', { type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Searchable('Plan')
  @Field('Plan', { type: textarea, filterable: false, sortable: false })
  description?: string;

  @Field('Plan', {
    type: autocomplete,
    collectionName: 'files',
    filters: imageFilters,
    hiddenFields: ['mimeType'],
    accept: imageMimeTypes.join(', '),
    forceModal: true,
    mode: 'tile',
    pageSize: 20,
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL', width: 80 },
  })
  background?: StoredFile | string;

  @Field('Plan', { type: FormFieldType.color, filterable: false, columnDefinition: { hide: true } })
  color?: string;

  @Searchable('Plan')
  @Field('Plan', { ...tagPicker('plans'), clearable: true, filterable: true })
  tags?: string[];

  // Settings
  /** False hides its courses from the learners. */
  @Field('Plan', { ...settings, filterable: true })
  isActive?: boolean;

  /** Learners enrol themselves. */
  @Field('Plan', { ...settings, filterable: true, onChange: clearCourseCategory })
  isDiscoverable?: boolean;

  @Field('Plan', {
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

  /** People type a new one, or take one that another course teaches. */
  @Field('Plan', {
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

  @Field('Plan', { ...settings, condition: isDiscoverableConstraint })
  isFeatured?: boolean;

  /** A lesson opens when the one before is passed. */
  @Field('Plan', { ...settings, help: 'ENABLEJOURNEYHELP' })
  enableJourney?: boolean;

  @Field('Plan', settings)
  enableQuestions?: boolean;

  @Field('Plan', settings)
  isRatingEnabled?: boolean;

  // Availability
  @Field('Plan', { ...choice('timeperiod', 'calendar'), ...availability, clearable: true, icon: 'calendar' })
  timeConstraintMode?: 'timeperiod' | 'calendar' | null;

  /** Days after the assignment. */
  @Field('Plan', { type: number, min: 0, ...availability, required: true, condition: isTimePeriodConstraint })
  availableAfter?: number;

  @Field('Plan', { type: number, min: 1, ...availability, required: true, condition: isTimePeriodConstraint })
  availableFor?: number;

  @Field('Plan', { type: date, ...availability, condition: isCalendarConstraint })
  availableFrom?: string;

  @Field('Plan', { type: date, ...availability, condition: isCalendarConstraint })
  availableTo?: string;

  // Access
  @Field('Plan', {
    ...recordGroups,
    title: 'GROUPS',
    ...access,
    required: true,
    onChange: restrictAutoAssignmentGroups,
  })
  group?: string[];

  /** Their members get the course by themselves. */
  @Field('Plan', {
    ...groupPicker,
    ...access,
    clearable: true,
    condition: hasAclGroups,
    help: 'AUTOASSIGNMENTGROUPSHELP',
    filterable: false,
    columnDefinition: { hide: true, cellRenderer: 'groupRenderer' },
  })
  autoAssignmentGroups?: string[];

  @Field('Plan', { ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field('Plan', { ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  archived?: boolean;
  languages?: string[];
  baseLanguage?: string;

  sections?: { uid: string; title: string; order: number }[];
  missiondescriptionsRef?: string[];
  /** The learners. */
  users?: { list: string[]; groups: string[] };

  // Who edits it
  ownerRef?: string;
  editorsRef?: string[];
  viewersRef?: string[];
  publishersRef?: string[];

  /** "battle" for a duel, with the points at stake. */
  type?: string;
  battlePoints?: number;
  /** Of a duel: the course and the lessons that its questions, and so their texts, come from. */
  textsRef?: string[];

  // Computed for lists
  @CalculatedField('Plan')
  duration?: number;
  @CalculatedField('Plan')
  availablePoints?: number;
  @CalculatedField('Plan')
  usersCount?: number;
  @CalculatedField('Plan')
  finishedCount?: number;
  @CalculatedField('Plan')
  averageCompletedLesson?: number;
  @CalculatedField('Plan')
  assignmentDate?: string | Date;
  @CalculatedField('Plan')
  isSelfAssigned?: boolean;
}
