import { FormFieldType } from '@helpers/field-types';
import { stateChoices } from '@helpers/record-states';
import { Field, Model, Searchable } from './decorators';
import type { WorkflowHistoryEntry, WorkflowState } from './form-definition/workflow-place';
import type { Location } from './location.model';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { aislePicker, choice, roleTypePicker, storePicker, tagPicker, timestamp, userPicker, verdict } from './shared/pickers';
import { part, person, query, store } from './shared/relations';
import type { User } from './user.model';

const { text, toggle, number, datetime, starrating, autocomplete } = FormFieldType;

export const missionTypes = ['mission', 'todo', 'service', 'poll', 'visit', 'kanban'] as const;
export type MissionType = (typeof missionTypes)[number];

/** The fields of a mission's campaign for lists, without the pages of its form. */
// prettier-ignore
export const campaignFields = [
  '_id', 'title', 'type', 'icon', 'color', 'processIcon', 'tags', 'uniqueKeyPrefix', 'archived', 'hasWorkflow', 'workflow', 'kanbanColumns',
  'pdfOrientation', 'allowMultiple',
  'scoring.title', 'scoring.isActive', 'scoring.isPercentage', 'scoring.showInCard',
  'audit',
];

const answer = { readonly: true, visible: false } as const;

/** One form to be filled in: a mission of a store, a to-do, a request, a poll, a visit or a card on a board. */
@Model({
  className: 'Mission',
  collectionName: 'missions',
  icon: 'mission',
  ...query(store(), part('description', campaignFields), person('owner'), person('creator'), part('aisle', ['_id', 'title'])),
})
export class Mission extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, exportOrder: 1, icon: 'text-predefined' })
  title?: string;

  @Field({
    type: autocomplete,
    title: 'CAMPAIGN',
    collectionName: 'missiondescriptions',
    readonly: true,
    filterable: true,
    exportOrder: 2,
    filters: [[{ field: 'archived', operator: { _id: 'neq' }, value: true }]],
    hiddenFields: ['archived'],
    showSubQueryFilters: true,
    icon: 'campaign',
    columnDefinition: { name: 'title', width: 250, cellRenderer: 'truncateRenderer' },
  })
  description?: MissionDescription;
  descriptionRef?: string;

  @Field({ ...choice(...missionTypes), readonly: true, filterable: true, exportOrder: 3, icon: 'form' })
  type?: MissionType;

  @Field({
    type: autocomplete,
    values: stateChoices('mission'),
    translate: true,
    readonly: true,
    filterable: true,
    handleUndefined: true,
    exportOrder: 4,
    icon: 'flag',
    columnDefinition: { width: 170, cellRenderer: 'missionStatusRenderer' },
  })
  status?: string;

  // The address of what is done has the name that the store had then, and lists show today's.
  @Searchable('title')
  @Field({
    ...storePicker,
    title: 'LOCATION',
    filterable: true,
    exportOrder: 5,
    showSubQueryFilters: true,
    columnDefinition: { name: 'title', width: 250, cellRenderer: 'missionStoreRenderer' },
  })
  location?: Location;
  locationRef?: string;

  @Searchable()
  @Field({ type: text, readonly: true, exportOrder: 6, icon: 'position', columnDefinition: { hide: true } })
  address?: string;

  @Field({
    ...userPicker,
    readonly: true,
    filterable: true,
    exportOrder: 7,
    columnDefinition: { cellRenderer: 'userRenderer' },
  })
  owner?: User;
  ownerRef?: string;
  /** Its campaign makes a mission for each person. */
  publishOnUsers?: boolean;

  @Field({
    ...userPicker,
    ...answer,
    filterable: true,
    columnDefinition: { hide: true, cellRenderer: 'userRenderer' },
  })
  creator?: User;
  creatorRef?: string;

  @Field({
    ...roleTypePicker,
    multiple: true,
    filterable: true,
    icon: 'badge',
    columnDefinition: { hide: true },
  })
  roles?: string[];

  @Field({
    type: datetime,
    filterable: true,
    sortable: true,
    exportOrder: 8,
    icon: 'calendar',
    columnDefinition: { cellRendererParams: { isDue: true } },
  })
  duedate?: string | Date;

  @Field({ type: starrating, filterable: true, sortable: true, icon: 'priority', columnDefinition: { hide: true } })
  priority?: number;

  @Field({ ...tagPicker('missions'), filterable: true })
  tags?: string[];

  /** The number of the mission, which follows the prefix of its campaign. */
  @Searchable()
  @Field({
    type: number,
    title: 'UNIQUEKEY',
    ...answer,
    exportOrder: 9,
    columnDefinition: { hide: true, cellRenderer: 'missionUniqueKeyRenderer' },
  })
  uniqueKeySuffix?: number;

  // The result
  @Field({ type: datetime, ...answer, filterable: true, sortable: true, exportOrder: 10, icon: 'date-time' })
  finishedDate?: string | Date;

  @Field({ ...verdict, visible: false, exportOrder: 11 })
  validated?: boolean;

  @Field({
    type: datetime,
    ...answer,
    filterable: true,
    sortable: true,
    icon: 'date-time',
    columnDefinition: { hide: true },
  })
  validatedDate?: string | Date;

  @Field({
    name: 'score.value',
    title: 'SCORE',
    type: number,
    ...answer,
    filterable: true,
    sortable: true,
    exportOrder: 12,
    icon: 'scale-rating',
    columnDefinition: { type: 'rightAligned', width: 100, cellRenderer: 'missionScoreRenderer' },
  })
  scoreValue?: never;
  score?: { value?: number; isPercentage?: boolean; displayTotal?: number | null };
  extraScores?: Record<string, { value?: number }>;

  @Field({
    type: starrating,
    ...answer,
    filterable: true,
    sortable: true,
    icon: 'star',
    columnDefinition: { hide: true },
  })
  rating?: number;

  /** The reason for a visit. */
  @Field({ type: text, ...answer, filterable: true, columnDefinition: { hide: true } })
  visitDescription?: string;

  @Field({ type: toggle, ...answer, icon: 'star', columnDefinition: { hide: true } })
  vip?: boolean;

  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  ownerDisplayName?: string;
  creatorDisplayName?: string;
  /** [longitude, latitude] */
  _geoloc?: [number, number];
  language?: string;
  validatedByRef?: string;
  validatedByUser?: Partial<User> | null;
  scheduledByRef?: string;

  // Booking and sharing
  bookedUntil?: string | Date;
  validFrom?: string | Date;
  isCalendar?: boolean;
  isAssigned?: boolean;
  autoRenew?: boolean;
  autoRenewOnBooking?: boolean;
  /** For somebody's own copy of an open mission: the id of that mission. */
  bookedFromRef?: string;
  /** A poll that everybody can answer more than once. */
  allowMultiple?: boolean;
  isFeed?: boolean;
  skipValidation?: boolean;
  skipLocation?: boolean;
  /** The oldest version of the client that can book the mission. */
  versionmin?: string;
  needsRebooking?: boolean;
  originalId?: string;
  republishedWithAnswers?: boolean;
  republishCount?: number;
  /** For each user, the titles of the pages that he fills in. */
  sharedWith?: [User, { title?: string }[]][];
  sharedWithUsersRef?: string[];
  hasBeenShared?: boolean;

  // Requests and workflows
  isService?: boolean;
  serviceGroups?: string[];
  serviceData?: Record<string, unknown>;
  hasWorkflow?: boolean;
  /** Null when the workflow has ended. */
  workflowState?: WorkflowState | null;
  /** The oldest entry comes first. */
  workflowHistory?: WorkflowHistoryEntry[];
  workflowAssignedFieldUsers?: string[];
  workflowAssignedManagerGroups?: string[];
  /** Why the backend has refused the answers. Known only to the device on which they were entered. */
  refusal?: string;

  // To-dos, boards and aisles
  todo?: Record<string, unknown>;
  progress?: { value?: number };
  originalMissionId?: string;
  originalFieldName?: string;
  kanbanColumnId?: string;

  @Field({ ...aislePicker, ...answer })
  aisle?: { _id: string; title?: string };
  aisleRef?: string;

  /** The answers that lists show; added by the backend. */
  uiFields?: { fields: unknown[]; data: Record<string, unknown> };
  /** The distance from the user in kilometres, calculated by the client. */
  distance?: number;
}
