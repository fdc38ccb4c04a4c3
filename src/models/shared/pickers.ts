import { FormFieldType } from '@helpers/field-types';
import { stateChoices } from '@helpers/record-states';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import type { FormField } from '../form-field';
import { isActivated } from '../form-definition/campaign-types';
import { roleTypes } from './enumerations';
import { RoleCondition } from './role-conditions';

/** Fields that many models have in common. A model copies them, and adds its own settings. */

const { autocomplete } = FormFieldType;
type Picker = Partial<FormField>;

/** A choice of groups, without roles and without the groups of courses. */
export const groupPicker: Picker = {
  type: autocomplete,
  collectionName: 'groups',
  idOnly: true,
  multiple: true,
  clearable: false,
  filters: [
    [
      { field: 'isRole', operator: { _id: 'neq' }, value: true },
      { field: 'type', operator: { _id: 'nin' }, value: ['plan'] },
    ],
  ],
  hiddenFields: ['isRole', 'type'],
  icon: 'group',
  columnDefinition: { width: 350, cellRenderer: 'groupRenderer' },
};

/** The groups for which a record is meant; most models require at least one. */
export const recordGroups: Picker = { ...groupPicker, filterable: true, helpForMany: 'GROUPSREPLACEALL' };

/** The tags that records of a collection have; people can also type new ones. */
export const tagPicker = (collectionName: string): Picker => ({
  type: autocomplete,
  collectionName,
  tag: true,
  idOnly: true,
  multiple: true,
  allowCustomTag: true,
  icon: 'tag',
  columnDefinition: { width: 200, cellRenderer: 'tagsRenderer' },
});

/** Stores the name of an icon. */
export const iconPicker: Picker = {
  type: autocomplete,
  collectionName: 'icons',
  idOnly: true,
  idAttributeName: 'icon',
  displayType: 'card-cell',
  pageSize: 60,
  placeholder: 'SELECTICON',
  icon: 'image',
};

/** A choice of currencies. Their rates are loaded, too, as they are needed to convert amounts. */
export const currencyPicker: Picker = {
  type: autocomplete,
  title: 'CURRENCY2',
  collectionName: 'currencies',
  filterable: false,
  icon: 'value',
  columnDefinition: { hide: true },
};

export const userPicker: Picker = { type: autocomplete, collectionName: 'user', icon: 'user' };

/** The author of a record, which can't be changed. */
export const author: Picker = {
  ...userPicker,
  readonly: true,
  visible: false,
  filterable: true,
  columnDefinition: { cellRenderer: 'userRenderer' },
};

/** The campaign to which an answer or a photo belongs. */
export const answeredCampaign: Picker = {
  type: autocomplete,
  collectionName: 'missiondescriptions',
  readonly: true,
  filterable: true,
  showSubQueryFilters: true,
  subQueryOverride: { field: 'missiondescriptionRef', values: '_id' },
  icon: 'campaign',
  columnDefinition: { name: 'title' },
};

export const storePicker: Picker = {
  type: autocomplete,
  collectionName: 'locations',
  icon: 'store',
  columnDefinition: { name: 'title', width: 250, cellRenderer: 'truncateRenderer' },
};

export const aislePicker: Picker = {
  type: autocomplete,
  collectionName: 'aisles',
  filterable: true,
  icon: 'aisles',
  columnDefinition: { name: 'title' },
};

/** The stores of a campaign: chosen one by one, or by a search that is stored. */
export const audienceStores: Picker = {
  type: FormFieldType.grid,
  title: 'LOCATIONPLURAL',
  collectionName: 'locations',
  multiple: true,
  returnQuery: true,
  showAdvancedQueryBuilder: true,
  hideLabel: true,
  header: 'CAMPAIGNAUDIENCESSELECTSTORES',
  help: 'CAMPAIGNAUDIENCESSELECTSTORESHELP',
  tab: 'CAMPAIGNSTORESTAB',
};

export const languagePicker: Picker = {
  type: autocomplete,
  values: [...TEXT_LANGUAGES],
  translate: true,
  icon: 'language',
};

const ofPeople = { tab: 'CAMPAIGNUSERGROUPTAB', section: 'ADVANCED' } as const;

export const missionPerAisle: Picker = {
  ...ofPeople,
  type: FormFieldType.toggle,
  help: 'PUBLISHONAISLESHELP',
  condition: RoleCondition.hasAisle,
  columnDefinition: { hide: true },
};

export const missionPerPerson: Picker = {
  ...ofPeople,
  type: FormFieldType.toggle,
  helpBeneath: 'MISSIONPERPERSONTELLS',
  columnDefinition: { hide: true },
};

/** The roles whose people fill in the missions of a campaign. Without any, everybody can. */
export const whoFillsIn: Picker = { multiple: true, clearable: true, title: 'WHOFILLSIN', helpBeneath: 'NOBODYISEVERYBODYTHERE' };

/** The aisles that get a mission. */
export const aislesOfMissions: Picker = {
  ...tagPicker('aisles'),
  ...ofPeople,
  filterable: true,
  exportOrder: 10,
  subQuery: { field: 'aisleRef', values: '_id' },
  condition: 'publishOnAisles == 1',
};

/** One language, or all. */
export const audienceLanguagePicker: Picker = { ...languagePicker, values: ['all', ...TEXT_LANGUAGES], clearable: false };

/** A picture that is taken with the camera or chosen on the device. */
export const picture: Picker = {
  type: FormFieldType.photo,
  allowLibrary: true,
  filterable: false,
  sortable: false,
  icon: 'camera',
  columnDefinition: { width: 52 },
};

/** A choice of fixed values, which are shown in the user's language. */
export const choice = (...values: string[]): Picker => ({ type: autocomplete, values, translate: true });

/** What became of the answers to a mission: validated, rejected, or still to be validated. */
export const verdict: Picker = {
  type: FormFieldType.toggle,
  states: 'verdict',
  values: stateChoices('verdict'),
  translate: true,
  readonly: true,
  filterable: true,
  icon: 'validated',
  columnDefinition: { cellRenderer: 'missionValidationRenderer' },
};

/** A choice of the company's texts with a certain mark, such as "isReject". */
export const translationPicker = (flag: string): Picker => ({
  type: autocomplete,
  collectionName: 'translations',
  filters: [[{ field: flag, operator: { _id: 'eq' }, value: true }]],
  hiddenFields: flag,
});

/** How people are notified. */
export const notificationMode: Picker = choice('email', 'notification', 'allnotification');

/** The type of a role. */
export const roleTypePicker: Picker = {
  type: autocomplete,
  // The text key "FIELD" means a field of a form.
  values: roleTypes.map((type) => ({ _id: type, title: type === 'FIELD' ? 'FIELDSTAFF' : type })),
  idOnly: true,
  translate: true,
};

/** A notice in the settings of a published campaign: changes don't apply to missions that are out already. */
export const ofNextMissions = (description: string): Picker => ({
  type: FormFieldType.information,
  readonly: true,
  hideLabel: true,
  description,
  condition: ['active == 1', `not (${isActivated})`],
});

/** When a record was created, for lists of records that people create by hand. */
export const creationDate: Picker = {
  type: FormFieldType.datetime,
  title: 'CREATIONDATE',
  readonly: true,
  sortable: true,
  exportOrder: 21,
  filterableAdvanced: true,
};

/** The roles that can open something. */
export const openingRoles: Picker = {
  type: autocomplete,
  collectionName: 'aclRole',
  idOnly: true,
  multiple: true,
  section: 'SECURITY',
  icon: 'badge',
};

/** When a record was created or changed. Set by the backend. */
export const timestamp: Picker = {
  type: FormFieldType.datetime,
  readonly: true,
  sortable: true,
  filterableAdvanced: true,
  icon: 'date-time',
  columnDefinition: { hide: true, width: 180 },
};
