import type { LessonType } from '@helpers/lessons';
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormDefinition, FormSlide, Scoring, Workflow } from './form-definition/definition';
import { Entity, type StoredFile } from './shared/entity';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { audienceLanguagePicker, choice, iconPicker, recordGroups, tagPicker, timestamp, userPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, toggle, number, color, datetime, autocomplete } = FormFieldType;

/** The types of forms. The first six are campaigns, for which missions are created. */
export const formTypes = ['mission', 'todo', 'service', 'poll', 'visit', 'kanban', 'lesson', 'dataset'];

/** How filters on the campaign of a mission reach the campaign's record. */
const subQuery = { field: 'descriptionRef', values: '_id' };
const statistic = { type: number, readonly: true, filterable: false, isWorkedOut: true } as const;

/** A form definition: that of a campaign, poll, request or lesson, or one that stands by itself. */
@Model({ className: 'MissionDescription', collectionName: 'missiondescriptions', icon: 'campaign', ...query(person('creator')) })
export class MissionDescription extends Entity implements FormDefinition {
  @Searchable()
  @Field({
    type: text,
    required: true,
    filterable: true,
    sortable: true,
    exportOrder: 2,
    icon: 'text-predefined',
    subQuery,
  })
  title?: string;

  @Searchable()
  @Field({ type: textarea, title: 'DESCRIPTION', language: 'html', filterable: false, sortable: false })
  text?: string;

  @Field({ ...choice(...formTypes), readonly: true, filterable: true, icon: 'form' })
  type?: string;

  /** The prefix before the number of each mission. */
  @Searchable()
  @Field({ type: text, title: 'CAMPAIGNUNIQUEKEYPREFIX', help: 'CAMPAIGNUNIQUEKEYPREFIXHELP' })
  uniqueKeyPrefix?: string;

  @Field({ ...audienceLanguagePicker, help: 'LANGUAGETOOLTIP', filterable: true })
  language?: string;

  @Field({
    type: autocomplete,
    title: 'ZUVEXAICON',
    collectionName: 'files',
    filters: imageFilters,
    hiddenFields: ['mimeType'],
    accept: imageMimeTypes.join(', '),
    pageSize: 20,
    crop: 'square',
    maxWidth: 160,
    maxHeight: 160,
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL' },
  })
  icon?: StoredFile;

  @Field({ type: color, filterable: false, columnDefinition: { width: 60 } })
  color?: string;

  /** The name of the icon for a process. */
  @Field({ ...iconPicker, title: 'PROCESSICON', filterable: false, columnDefinition: { hide: true } })
  processIcon?: string;

  @Searchable()
  @Field({
    ...tagPicker('missiondescriptions'),
    title: 'CAMPAIGNTAGS',
    clearable: true,
    filterable: true,
    subQuery,
  })
  tags?: string[];

  @Field({ ...recordGroups, title: 'GROUPS' })
  group?: string[];

  @Field({
    ...userPicker,
    readonly: true,
    filterable: true,
    columnDefinition: { hide: true, cellRenderer: 'userRenderer' },
  })
  creator?: User;
  creatorRef?: string;

  /** Whether the campaign was published. */
  @Field({ type: toggle, readonly: true, filterable: true, columnDefinition: { hide: true } })
  active?: boolean;

  /** Whether the campaign is paused. */
  @Field({
    type: toggle,
    title: 'PAUSEDCAMPAIGN',
    readonly: true,
    filterable: true,
    columnDefinition: { hide: true },
  })
  archived?: boolean;

  // What people see of the campaign
  @Field({ type: toggle, section: 'ADVANCED', icon: 'user', columnDefinition: { hide: true } })
  isExternal?: boolean;

  @Field({
    type: toggle,
    section: 'ADVANCED',
    icon: 'store',
    deleteOnHidden: false,
    columnDefinition: { hide: true },
  })
  skipLocation?: boolean;

  @Field({ type: toggle, section: 'ADVANCED', icon: 'store', columnDefinition: { hide: true } })
  forceAisle?: boolean;

  @Field({
    ...tagPicker('aisles'),
    section: 'ADVANCED',
    condition: 'forceAisle == 1',
    filterable: true,
    exportOrder: 10,
    subQuery: { field: 'aisleRef', values: '_id' },
  })
  aislesTags?: string[];

  // When the campaign runs
  @Field({
    type: datetime,
    visible: false,
    filterable: true,
    sortable: true,
    columnDefinition: { hide: true },
  })
  validFrom?: string | Date;

  @Field({
    type: datetime,
    visible: false,
    filterable: true,
    sortable: true,
    columnDefinition: { hide: true },
  })
  duedate?: string | Date;

  validUntil?: string | Date;

  // The progress of the campaign
  @Field({ name: 'campaignStats.storesCount', title: 'STORES', ...statistic, visible: false })
  storesCount?: never;

  @Field({ name: 'campaignStats.finishedMissionsCount', title: 'COMPLETED', ...statistic, visible: false })
  finishedMissionsCount?: never;

  @Field({
    name: 'campaignStats.completionRate',
    title: 'COMPLETION',
    ...statistic,
    visible: false,
    columnDefinition: { cellRenderer: 'percentageRenderer', cellRendererParams: { factor: 100 }, width: 120 },
  })
  completionRate?: never;

  @Field({
    name: 'campaignStats.complianceRate',
    title: 'COMPLIANCE',
    ...statistic,
    visible: false,
    columnDefinition: { cellRenderer: 'percentageRenderer', cellRendererParams: { factor: 100, noValue: '–' }, width: 120 },
  })
  complianceRate?: never;
  campaignStats?: {
    storesCount?: number;
    finishedMissionsCount?: number;
    completionRate?: number;
    complianceRate?: number;
    /** "live" while the campaign is running. */
    status?: string;
  };

  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  // The form
  slides?: FormSlide[];
  scoring?: Scoring[];
  hasWorkflow?: boolean;
  workflow?: Workflow | null;
  baseLanguage?: string;
  languages?: string[];
  kanbanType?: string;
  kanbanColumns?: { _id: string; title: string; color?: string }[];

  // Who publishes the campaign, where and for whom
  ownerRef?: string;
  editorsRef?: string[];
  publishersRef?: string[];
  viewersRef?: string[];
  users?: User[];
  usersRef?: string[];
  roles?: string[] | null;
  /** Whether each aisle or each person of a store gets a mission. With neither, the store gets one as a whole. */
  publishOnAisles?: boolean;
  publishOnUsers?: boolean;
  /** For requests: the groups that answer them. */
  isService?: boolean;
  serviceGroups?: string[];
  /** The stores of the campaign: a query, and the number of stores that it has found. */
  storesQuery?: { query: unknown; total?: number };
  recurring?: boolean;
  /** The repetition was stopped, as the person who had started it may not publish the campaign any more. */
  recurrenceStopped?: boolean | null;
  /** People can answer more than once. */
  allowMultiple?: boolean;
  recurrenceType?: 'oneoff' | 'recurring' | 'permanent';
  /** The title of the missions, if it differs from that of the campaign. */
  missionTitle?: string;

  // How the missions are published
  public?: boolean;
  multiple?: boolean;
  count?: number;
  price?: number;
  priority?: number;
  autoRenew?: boolean;
  autoRenewOnBooking?: boolean;
  bookingDuration?: number;
  /** "REPUBLISHONALLSTORES", "REPUBLISHONAVAILABLESTORES" or "REPUBLISHONSELECTEDSTORES". */
  locationOptions?: string;
  todo?: Record<string, unknown>;
  scheduled?: boolean;
  notify?: boolean;
  notifyBody?: string;
  notifyScheduledDate?: string | Date;
  /** Finished missions need no validation. */
  skipValidation?: boolean;
  /** How near the user must be to the store to start a mission, in metres. */
  distanceMin?: number;
  missionTags?: string[];
  /** The text that the sender of a request sees afterwards. */
  successtext?: string;
  /** The answers are shown in groups, and can be copied from the last time. */
  audit?: boolean;

  // For lessons; their results are in `lesson.model.ts`
  lessonType?: LessonType;
  points?: number;
  pointsPerQuestion?: number;
  plansRef?: string[];
  order?: number;
  duration?: number;
  timerEnabled?: boolean;
  showAnswers?: boolean;
  minValue?: number;
  preventRetry?: boolean;
  badgeRef?: string;
}
