import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { ChartDefinition } from './chart-definition.model';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { userPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, number, toggle, datetime } = FormFieldType;

// prettier-ignore
const simpleFields = [
  '_id', '_acl', '_lmt', '_ect', 'title', 'description', 'icon', 'isQuelm', '_tenantRef', 'lastPublishedDate', 'published',
  'publishedUsers', 'editorsRef', 'viewersRef', 'publishedUsersRef', 'creator', 'creatorRef', 'isNewSharing', 'ownerRef', 'originalRef',
];
const { fields, include } = query(person('creator'), person('_acl.creator'), person('publishedUsers'));
const changed = {
  type: datetime,
  readonly: true,
  sortable: true,
  filterableAdvanced: true,
  columnDefinition: { hide: false, width: 180 },
} as const;

/** A chart and its place, in cells of a grid with 12 columns. */
export interface DashboardItem {
  definition: Partial<ChartDefinition>;
  /** Somebody has placed it. */
  isGridstack?: boolean;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
  /** Of older dashboards: a size from 1 to 6, or some pixels. */
  size?: number;
  sizex?: number;
  sizey?: number;
  customHeight?: number;
  /** What the form of the chart held before the filter of the dashboard changed it. */
  unfiltered?: object;
}

export interface DashboardTab {
  /** A key or a text. */
  title?: string;
  items?: DashboardItem[] | null;
}

/** A page of charts. */
@Model({
  className: 'Dashboard',
  collectionName: 'dashboards',
  icon: 'stats',
  fields: [...fields, 'editorsRef', 'viewersRef', 'isNewSharing'],
  include,
})
export class Dashboard extends Entity {
  /** The fields that a list to choose from fetches: all but the charts. */
  static getSimpleFields = (): string[] => [...simpleFields];

  @Searchable('Dashboard')
  @Field('Dashboard', {
    type: text,
    required: true,
    sortable: true,
    filterable: true,
    icon: 'text-predefined',
    columnDefinition: { hide: true },
  })
  title?: string;

  @Searchable('Dashboard')
  @Field('Dashboard', { type: textarea, filterable: true, icon: 'text-predefined' })
  description?: string;

  @Field('Dashboard', {
    ...userPicker,
    title: 'SHAREDWITH',
    multiple: true,
    readonly: true,
    sortable: false,
    columnDefinition: { hide: false, maxDisplay: 5 },
  })
  publishedUsers?: User[];
  publishedUsersRef?: string[];

  @Field('Dashboard', { ...userPicker, multiple: false, readonly: true, columnDefinition: { hide: false } })
  creator?: User;
  creatorRef?: string;

  @Field('Dashboard', {
    type: number,
    title: 'VIEWS',
    readonly: true,
    icon: 'view',
    columnDefinition: { hide: false, icon: 'eye', color: 'app-color' },
  })
  viewsCount?: number;

  @Field('Dashboard', { type: toggle, readonly: true, icon: 'view', columnDefinition: { hide: true } })
  isViewedByMe?: boolean;

  @Field('Dashboard', { ...changed, title: 'LASTPUBLISHEDDATE' })
  override _lmt?: string | Date;

  @Field('Dashboard', { ...changed, title: 'CREATIONDATE' })
  override _ect?: string | Date;

  /** Made for the learning edition. */
  @Searchable('Dashboard')
  isQuelm?: boolean;

  icon?: string;
  editorsRef?: string[];
  viewersRef?: string[];
  /** Where copies are handed out: that there are some, and of which dashboard this is one. */
  published?: boolean;
  originalRef?: string;
  isNewSharing?: boolean;
  tags?: string[];
  ownerRef?: string;
  tabs?: DashboardTab[];
  /** Of each tab, what all of its charts are narrowed to. */
  filters?: object[];
}
