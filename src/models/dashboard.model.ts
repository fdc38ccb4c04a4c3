import { FormFieldType } from '@helpers/field-types';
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
  /** Whether somebody has placed the chart, so that `x`, `y`, `w` and `h` count. */
  isGridstack?: boolean;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
  /** The size in older dashboards: a number from 1 to 6, or pixels. */
  size?: number;
  sizex?: number;
  sizey?: number;
  customHeight?: number;
  /** The settings of the chart before the filter of the dashboard changed them. */
  unfiltered?: object;
}

export interface DashboardTab {
  /** A text key or a text. */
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
  /** The fields that are loaded for lists to choose from: all except the charts. */
  static getSimpleFields = (): string[] => [...simpleFields];

  @Searchable()
  @Field({
    type: text,
    required: true,
    sortable: true,
    filterable: true,
    icon: 'text-predefined',
  })
  title?: string;

  @Searchable()
  @Field({ type: textarea, filterable: true, icon: 'text-predefined' })
  description?: string;

  @Field({
    ...userPicker,
    title: 'SHAREDWITH',
    multiple: true,
    readonly: true,
    sortable: false,
    columnDefinition: { hide: false, maxDisplay: 5 },
  })
  publishedUsers?: User[];
  publishedUsersRef?: string[];

  @Field({ ...userPicker, multiple: false, readonly: true, columnDefinition: { hide: false } })
  creator?: User;
  creatorRef?: string;

  @Field({
    type: number,
    title: 'VIEWS',
    readonly: true,
    icon: 'view',
    columnDefinition: { hide: false, icon: 'eye', color: 'app-color' },
  })
  viewsCount?: number;

  @Field({ type: toggle, readonly: true, icon: 'view', columnDefinition: { hide: true } })
  isViewedByMe?: boolean;

  @Field({ ...changed, title: 'LASTPUBLISHEDDATE' })
  override _lmt?: string | Date;

  @Field({ ...changed, title: 'CREATIONDATE' })
  override _ect?: string | Date;

  /** Whether the dashboard belongs to the learning edition. */
  isQuelm?: boolean;

  icon?: string;
  editorsRef?: string[];
  viewersRef?: string[];
  /** `published`: copies of this dashboard were handed out. `originalRef`: the dashboard of which this one is a copy. */
  published?: boolean;
  originalRef?: string;
  isNewSharing?: boolean;
  tags?: string[];
  ownerRef?: string;
  tabs?: DashboardTab[];
  /** The filter of each tab, which applies to all of its charts. */
  filters?: object[];
}
