import { settings } from '@core/platform/settings';
import { FormFieldType } from '@helpers/field-types';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { Field, Model, Searchable } from './decorators';
import { Branded } from './shared/branding';
import { Entity, type StoredFile } from './shared/entity';
import type { LocationKpiDefinition } from './location-kpi.model';
import type { PhoneTile } from './phone-tile.model';
import { choice, currencyPicker, picture } from './shared/pickers';
import { query } from './shared/relations';

const { text, textarea, toggle, number, datetime, url } = FormFieldType;
const unlisted = { filterable: false, sortable: false, columnDefinition: { hide: true } };

/** The order of the tabs on the phone, as the company has set it. The last ones stand under "More". */
const tabOrder = (pages: Record<string, string>) => ({
  type: FormFieldType.reorder,
  definition: {
    active: { title: 'PAGEORDER', values: Object.entries(pages).map(([name, title]) => ({ name, title })) },
    available: { title: 'PAGEORDERLAST', values: [] },
  },
  tab: 'CUSTOMIZEUI',
  ...unlisted,
});
// prettier-ignore
const TOLVARIN_TABS = {
  home: 'HOME2', feeds: 'ZUVEXAFEED', chats: 'ZUVEXACHAT', activity: 'ACTIVITY', insights: 'INSIGHTS', documents: 'DOCUMENTS',
  contacts: 'CONTACTS', notes: 'NOTES', inventory: 'INVENTORY',
};
// prettier-ignore
const QUELM_TABS = {
  feeds: 'ZUVEXAFEED', incentives: 'INCENTIVESLABEL', courses: 'COURSES', leaderboard: 'LEADERBOARD', questions: 'COLLABORATION',
  chats: 'ZUVEXACHAT', documents: 'DOCUMENTS', services: 'PROCESS', managerinsights: 'INSIGHTS', notifications: 'NOTIFICATIONS',
  users: 'USERS',
};

/** The tabs that are shown, in their order, and those that are hidden. */
interface PageOrder {
  active?: { values?: { name: string }[] };
  available?: { values?: { name: string }[] };
}

/** A company that uses the service, with its settings. */
@Model({ className: 'Tenant', collectionName: 'tenants', icon: 'company', ...query() })
@Branded({ tab: 'CUSTOMIZEUI' })
export class Tenant extends Entity {
  /** The company's short name in tokens and addresses. */
  @Searchable()
  @Field({ type: text, required: true, readonly: 'getAttributeValue("_ect")', filterable: true, sortable: true })
  name!: string;

  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true })
  title?: string;

  @Field({ ...picture, name: 'icon._downloadURL', title: 'LOGO' })
  logo?: never;
  icon?: StoredFile;

  @Field({ ...choice('tolvarin', 'quelm'), title: 'EDITION', filterable: true })
  appType?: 'tolvarin' | 'quelm';

  @Field({ type: toggle })
  ssoOnly?: boolean;

  @Field({ type: toggle })
  hideEmails?: boolean;

  /** Colleagues with whom a dashboard is shared get a copy of their own. */
  @Field({ type: toggle })
  dashboardCopies?: boolean;

  @Field({ type: toggle })
  hasTermsOfAcceptance?: boolean;

  @Field({
    type: textarea,
    language: 'html',
    condition: 'hasTermsOfAcceptance == 1',
    deleteOnHidden: false,
    filterable: false,
  })
  termsOfAcceptance?: string;

  /** Users have to accept the terms again if these changed after their last consent. */
  @Field({ type: datetime, readonly: true, condition: 'hasTermsOfAcceptance == 1', deleteOnHidden: false })
  termsOfAcceptanceLastEditDate?: string | Date;

  /** The currency in which the company's prices and rewards are stored. */
  @Field({ ...currencyPicker, idOnly: true })
  currency?: string;

  /** Polls in the news are translated into these languages, too, besides those of the client. */
  @Field({
    type: FormFieldType.autocomplete,
    title: 'COMPANYLANGUAGES',
    helpBeneath: 'COMPANYLANGUAGESHELP',
    values: TEXT_LANGUAGES.map((_id) => ({ _id, title: _id.toUpperCase() })),
    idOnly: true,
    multiple: true,
    isLocal: true,
    translate: true,
    icon: 'language',
    ...unlisted,
  })
  languages?: string[];

  /** The address of the wiki on the company's website. */
  @Field({ type: url, condition: 'not (appType == "tolvarin")', helpBeneath: 'YEXTURLHELP', ...unlisted })
  yextUrl?: string;

  @Field({
    type: FormFieldType.table,
    collectionName: 'LocationKpiDefinition',
    helpBeneath: 'LOCATIONKPISHELP',
    ...unlisted,
  })
  locationKpis?: LocationKpiDefinition[];

  @Field({ type: toggle, tab: 'CUSTOMIZEUI' })
  customizeUI?: boolean;

  @Field({ type: toggle, tab: 'CUSTOMIZEUI' })
  customizeEmail?: boolean;

  // Work in stores
  @Field({ type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchDirectEditing?: boolean;

  @Field({ type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchComplexReference?: boolean;

  @Field({ type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchWeightedReference?: boolean;

  // The queue for a store's customers
  @Field({ type: toggle, tab: 'WAITLIST' })
  waitlistEnableShopping?: boolean;

  @Field({ type: toggle, tab: 'WAITLIST' })
  waitlistHidePhonenumberVisit?: boolean;

  @Field({ type: toggle, tab: 'WAITLIST' })
  waitlistWhitelabel?: boolean;

  @Field({ type: toggle, tab: 'WAITLIST' })
  waitlistStoreLocatorNoDetail?: boolean;

  @Field({ type: text, tab: 'WAITLIST' })
  waitlistGoogleAnalyticsId?: string;

  @Field({ type: text, tab: 'WAITLIST' })
  waitlistMerchantId?: string;

  // Access and devices
  @Field({ type: toggle, tab: 'ADVANCED', filterable: true })
  isBlocked?: boolean;

  @Field({ type: toggle, tab: 'ADVANCED' })
  protected?: boolean;

  @Field({ type: number, min: 0, tab: 'ADVANCED' })
  userLimit?: number;

  @Field({ type: toggle, tab: 'ADVANCED' })
  isMDM?: boolean;

  @Field({ type: toggle, tab: 'ADVANCED' })
  encryptLocalDb?: boolean;

  @Field({ type: toggle, tab: 'ADVANCED' })
  securedDoc?: boolean;

  @Field({ type: toggle, tab: 'ADVANCED' })
  hasScandit?: boolean;

  /** Mails can be sent only within the company. */
  @Field({ name: 'secops.mail', title: 'RESTRICTEMAILS', type: toggle, tab: 'ADVANCED' })
  restrictEmails?: never;
  secops?: { mail?: boolean };

  /** Other services get no personal data. */
  @Field({ type: toggle, tab: 'ADVANCED' })
  limitData3rdParty?: boolean;

  // The frame of the client
  @Field({ type: toggle, tab: 'TOLVARIN' })
  useCustomHome?: boolean;

  // Only the users of earlier apps are asked to change to the new one.
  @Field({ type: toggle, tab: 'QUELM', visible: settings.formerAppIds.length > 0 })
  enableAppTransitionBanner?: boolean;

  @Field({ type: toggle, tab: 'QUELM', visible: settings.formerAppIds.length > 0 })
  forceAppTransition?: boolean;

  @Field({ ...tabOrder(TOLVARIN_TABS), condition: 'not (appType == "quelm")' })
  tolvarinPageOrder?: PageOrder;

  @Field({ ...tabOrder(QUELM_TABS), condition: 'not (appType == "tolvarin")' })
  quelmPageOrder?: PageOrder;

  /** Tiles that are shared by the home screen and the pages of the company's apps. */
  @Field({ type: FormFieldType.table, collectionName: 'PhoneTile', tab: 'CUSTOMIZEUI', ...unlisted })
  zuvexaPageTiles?: PhoneTile[];
}
