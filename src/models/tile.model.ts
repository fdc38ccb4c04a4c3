/*
 * Describes the settings of a tile as form fields, with the chosen `type` deciding which of them
 * apply. The conditions are texts that name other attributes of the tile, so renaming an attribute
 * means changing the texts that mention it. Changes of collection, dataset and layout also run
 * handlers from tile-form, which adjust the query, record and photo fields of the open form.
 */
import { canBeShown } from '@helpers/card-types';
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { StoredFile } from './shared/entity';
import { choice, iconPicker, openingRoles, picture } from './shared/pickers';
import {
  onTileCollectionChange,
  onTileDatasetChange,
  onTileLayoutChange,
  tileCollections,
  tileLayouts,
} from './shared/tile-form';
import type { TileEntityAction } from './tile-entity-action.model';

/**
 * Decorators below use these constants as bare names; the class attribute `text` does not hide the
 * constant `text`, because attributes are reached only through an instance.
 */
const { text, textarea, toggle, color, url, autocomplete } = FormFieldType;

/** The types of tiles: links to a page, a list, a record, a text or a part of the application, and widgets for the home page. */
// prettier-ignore
export const tileTypes = [
  'page', 'url', 'grid', 'dataset', 'chart', 'entity', 'text', 'chat', 'updatebanner', 'waitlistgrid', 'button',
  'MYMISSIONS', 'MISSIONPLURAL', 'TODOPLURAL', 'TOVALIDATE', 'TOVALIDATEVISIT', 'SERVICES', 'POLLS', 'MYTASKS', 'MYDAILYAISLES',
  'PROJECTS', 'DOCUMENTS', 'INVENTORY', 'CONTACTS', 'NOTES',
];
/**
 * A "url" tile with useIFrame set is not drawn unless forceAsTile is 1. The alternatives are
 * joined by "or" at the top level, so another "or" can be appended as it is, but an "and" would
 * need brackets around the whole text.
 */
const isDrawn = 'type == "page" or (type == "url" and not (useIFrame == 1)) or forceAsTile == 1';
const isList = 'type == "grid" or type == "dataset"';
const look = { section: 'LOOK', condition: isDrawn } as const;
/**
 * One object serves the toggles from limitByCreator to hideIfEmpty, so a change here reaches each
 * of them.
 */
const list = { type: toggle, section: 'LIST', condition: isList } as const;

/** A tile on a page of an app. */
@Model({ className: 'Tile' })
export class Tile {
  @Field({ ...choice(...tileTypes), required: true, clearable: false })
  type!: string;

  /**
   * The requirement is itself a condition: only a button must have a title, and other types may
   * leave it empty.
   */
  @Field({ type: text, required: 'type == "button"' })
  title?: string;

  // What the tile opens or shows
  @Field({
    type: autocomplete,
    entityType: 'pages',
    idAttributeName: 'name',
    required: true,
    condition: 'type == "page"',
  })
  page?: { name: string };

  @Field({ type: url, required: true, condition: 'type == "url"' })
  url?: string;

  @Field({ type: toggle, condition: 'type == "url"' })
  useIFrame?: boolean;

  @Field({ type: textarea, language: 'html', required: true, condition: 'type == "text"' })
  text?: string;

  @Field({
    ...choice(...tileCollections),
    title: 'SELECTACOLLECTION',
    required: true,
    condition: 'type == "grid" or type == "entity"',
    onChange: onTileCollectionChange,
  })
  collectionName?: string;

  /**
   * The handler reads `name` from the chosen dataset to give the query field its filter model. The
   * old query is deleted even when the choice has no name, but the model then stays as it was.
   */
  @Field({
    type: autocomplete,
    title: 'SELECTDATASET',
    description: 'DATASETSOFAPP',
    collectionName: 'custommodels',
    filters: [[{ field: 'isExtended', operator: { _id: 'neq' }, value: true }]],
    hiddenFields: ['isExtended'],
    required: true,
    clearable: false,
    condition: 'type == "dataset"',
    onChange: onTileDatasetChange,
  })
  customModel?: { _id: string; name: string };

  /**
   * No collection is set here: offerCollection looks this field up as 'entityId' and assigns the
   * collectionName chosen above, so the attribute's name must match that text.
   */
  @Field({ type: autocomplete, title: 'ENTITY', idOnly: true, required: true, condition: 'type == "entity"' })
  entityId?: string;

  @Field({ type: toggle, condition: 'type == "entity" and collectionName == "dashboards"' })
  showFirstKpi?: boolean;

  // Settings for a list
  @Field({ type: FormFieldType.querybuilder, includeSessionValues: true, section: 'LIST', condition: isList })
  query?: unknown;

  /**
   * The list is filtered once, when the class is defined, so a later change in what canBeShown
   * answers does not alter the choices.
   */
  @Field({
    ...choice(...['card-list', 'card-feed', 'card-grid', 'card-map', 'card-cell'].filter(canBeShown)),
    section: 'LIST',
    condition: isList,
  })
  displayType?: string;

  @Field(list)
  limitByCreator?: boolean;

  @Field(list)
  showSearch?: boolean;

  @Field(list)
  showFilters?: boolean;

  @Field(list)
  showCreate?: boolean;

  @Field(list)
  editable?: boolean;

  @Field(list)
  isFramed?: boolean;

  @Field(list)
  isHorizontal?: boolean;

  @Field(list)
  hideIfEmpty?: boolean;

  /**
   * The shared list options are not used because their condition also admits "dataset", whereas
   * actions are offered for "grid" alone.
   */
  @Field({
    type: FormFieldType.table,
    collectionName: 'TileEntityAction',
    section: 'LIST',
    condition: 'type == "grid"',
  })
  entityActions?: TileEntityAction[];

  /**
   * Setting this makes isDrawn true, so a list or text tile also gets the fields for its look,
   * such as layout and photo.
   */
  @Field({ type: toggle, condition: 'type == "grid" or type == "dataset" or type == "text"' })
  forceAsTile?: boolean;

  // Settings for a button
  @Field({ type: toggle, condition: 'type == "button"' })
  buttonFAB?: boolean;

  @Field({ type: color, condition: 'type == "button"' })
  buttonColor?: string;

  @Field({ ...choice('small', 'medium', 'large'), condition: 'type == "button" and not (buttonFAB == 1)' })
  size?: string;

  // The look of the tile
  @Field({ ...choice(...tileLayouts), ...look, clearable: false, onChange: onTileLayoutChange })
  layout?: string;

  /**
   * A new layout changes the picture's limits at 30 pixels for each twelfth: 'layout6x3' gives
   * maxWidth 180 and maxHeight 90. A value that does not fit the pattern counts as 12 by 12, which
   * gives 360 by 360.
   */
  @Field({ ...picture, ...look })
  photo?: StoredFile | string;

  /**
   * The condition is wider than that of the other look fields, since a button can have an icon
   * without being drawn as a tile.
   */
  @Field({
    ...iconPicker,
    section: 'LOOK',
    condition: `${isDrawn} or type == "button"`,
    columnDefinition: { hide: true },
  })
  icon?: string;

  @Field({ type: color, ...look })
  backgroundColor?: string;

  @Field({ type: color, ...look })
  iconColor?: string;

  @Field({ type: color, ...look })
  iconBackgroundColor?: string;

  @Field({ ...openingRoles, title: 'ACLROLE' })
  aclRolesRef?: string[];

  _id!: string;
  /** The tab of the page on which the tile is shown; without one, it is shown on all tabs. */
  tab?: string;
  chartDefinition?: unknown;
  /** The steps that run when the tile is pressed. */
  flow?: unknown;
}
