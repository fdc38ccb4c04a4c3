import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Branded } from './shared/branding';
import { Entity, type StoredFile } from './shared/entity';
import { picture, timestamp } from './shared/pickers';
import { query } from './shared/relations';
import type { Tile } from './tile.model';

const { text, toggle, autocomplete } = FormFieldType;

/** A page of an app, with the tiles on it. */
export interface CustomAppPage {
  _id: string;
  /** "navbar" for a button in the top bar, "modal" for a page that only flows can open. */
  type?: string;
  text?: string;
  icon?: string;
  side?: 'left' | 'right';
  tabs?: string[];
  tiles?: Tile[];
  aclRolesRef?: string[];
  enterAnimation?: string;
  leaveAnimation?: string;
  flow?: unknown;
}

const start = { tab: 'STARTFROMSCRATCH', tabValue: 'startfromscratch' } as const;
const ownLook = { tab: 'CUSTOMIZEUI', condition: 'customizeUI == 1', deleteOnHidden: false };
const layout = { type: toggle, tab: 'LAYOUT', columnDefinition: { hide: true } } as const;

/** An app that a company has built from pages and tiles. */
@Model({ className: 'CustomApp', collectionName: 'customapps', icon: 'layout', ...query() })
@Branded({ tab: 'CUSTOMIZEUI' })
export class CustomApp extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined', ...start })
  title?: string;

  /** Templates can't be activated, only copied. */
  @Field({ type: toggle, filterable: true, condition: 'not (isTemplate == 1)', ...start })
  isActive?: boolean;

  @Field(layout)
  hideTabbar?: boolean;

  @Field({ ...layout, condition: 'not (hideTabbar == 1)' })
  hideSearch?: boolean;

  @Field({ ...layout, condition: 'not (hideTabbar == 1)' })
  hideChat?: boolean;

  /** The app has a look of its own instead of the company's. */
  @Field({ type: toggle, tab: 'CUSTOMIZEUI', columnDefinition: { hide: true } })
  customizeUI?: boolean;

  @Field({ ...picture, ...ownLook, name: 'appIcon._downloadURL', title: 'LOGO' })
  appIcon?: StoredFile;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false, columnDefinition: { width: 180 } })
  override _lmt?: string | Date;

  /** The pages of the client that are shown beside the app on the phone; all, if none are named. */
  @Field({
    type: autocomplete,
    name: 'pageOrder.active.values',
    title: 'PAGESBESIDE',
    help: 'PAGESBESIDEHELP',
    tab: 'LAYOUT',
    multiple: true,
    values: [],
    clearable: true,
    icon: 'pages',
    condition: 'not (hideTabbar == 1)',
    deleteOnHidden: false,
    columnDefinition: { hide: true },
  })
  pagesBeside?: never;
  pageOrder?: { active?: { values?: { name: string; title?: string; icon?: string }[] | null } };

  pages?: CustomAppPage[];
  topPages?: CustomAppPage[];
  modalPages?: CustomAppPage[];
}
