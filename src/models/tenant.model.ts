import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Branded } from './shared/branding';
import { Entity, type StoredFile } from './shared/entity';
import { choice, picture } from './shared/pickers';
import { query } from './shared/relations';

const { text, textarea, toggle, number, datetime } = FormFieldType;

/** A key figure that the tenant keeps of each store, under `kpiData.<category>`. */
export interface LocationKpiDefinition {
  /** "healthscore", or a figure of the tenant's own. */
  category: string;
  title: string;
  icon?: string;
  extraSymbol?: string;
  accumulator?: string;
  numberPrecision?: number;
  timescale?: string;
  timescalesliding?: boolean;
}

/** The order of the tab bar's entries. */
interface PageOrder {
  active?: { values?: { name: string }[] };
}

/** A customer organisation with its settings. */
@Model({ className: 'Tenant', collectionName: 'tenants', icon: 'company', ...query() })
@Branded('Tenant', { tab: 'CUSTOMIZEUI' })
export class Tenant extends Entity {
  /** Stands in tokens and addresses. */
  @Searchable('Tenant')
  @Field('Tenant', { type: text, required: true, readonly: 'getAttributeValue("_ect")', filterable: true, sortable: true })
  name!: string;

  @Searchable('Tenant')
  @Field('Tenant', { type: text, required: true, filterable: true, sortable: true })
  title?: string;

  @Field('Tenant', { ...picture, name: 'icon._downloadURL', title: 'LOGO' })
  logo?: never;
  icon?: StoredFile;

  @Field('Tenant', { ...choice('tolvarin', 'quelm'), title: 'EDITION', filterable: true })
  appType?: 'tolvarin' | 'quelm';

  @Field('Tenant', { type: toggle })
  ssoOnly?: boolean;

  @Field('Tenant', { type: toggle })
  hideEmails?: boolean;

  /** Colleagues receive a dashboard as one of their own, and not the same. */
  @Field('Tenant', { type: toggle })
  dashboardCopies?: boolean;

  @Field('Tenant', { type: toggle })
  hasTermsOfAcceptance?: boolean;

  @Field('Tenant', {
    type: textarea,
    language: 'html',
    condition: 'hasTermsOfAcceptance == 1',
    deleteOnHidden: false,
    filterable: false,
  })
  termsOfAcceptance?: string;

  /** Users accept the terms again after this moment. */
  @Field('Tenant', { type: datetime, readonly: true, condition: 'hasTermsOfAcceptance == 1', deleteOnHidden: false })
  termsOfAcceptanceLastEditDate?: string | Date;

  @Field('Tenant', {
    type: FormFieldType.json,
    title: 'LOCATIONKPIS',
    filterable: false,
    sortable: false,
    columnDefinition: { name: 'locationKpis.length', forceName: true, hide: true },
  })
  locationKpis?: LocationKpiDefinition[];

  @Field('Tenant', { type: toggle, tab: 'CUSTOMIZEUI' })
  customizeUI?: boolean;

  @Field('Tenant', { type: toggle, tab: 'CUSTOMIZEUI' })
  customizeEmail?: boolean;

  // Store work
  @Field('Tenant', { type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchDirectEditing?: boolean;

  @Field('Tenant', { type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchComplexReference?: boolean;

  @Field('Tenant', { type: toggle, tab: 'PRODUCTBATCH' })
  allowProductBatchWeightedReference?: boolean;

  // The queue of a store's customers
  @Field('Tenant', { type: toggle, tab: 'WAITLIST' })
  waitlistEnableShopping?: boolean;

  @Field('Tenant', { type: toggle, tab: 'WAITLIST' })
  waitlistHidePhonenumberVisit?: boolean;

  @Field('Tenant', { type: toggle, tab: 'WAITLIST' })
  waitlistWhitelabel?: boolean;

  @Field('Tenant', { type: toggle, tab: 'WAITLIST' })
  waitlistStoreLocatorNoDetail?: boolean;

  @Field('Tenant', { type: text, tab: 'WAITLIST' })
  waitlistGoogleAnalyticsId?: string;

  @Field('Tenant', { type: text, tab: 'WAITLIST' })
  waitlistMerchantId?: string;

  // Access and devices
  @Field('Tenant', { type: toggle, tab: 'ADVANCED', filterable: true })
  isBlocked?: boolean;

  @Field('Tenant', { type: toggle, tab: 'ADVANCED' })
  protected?: boolean;

  @Field('Tenant', { type: number, min: 0, tab: 'ADVANCED' })
  userLimit?: number;

  @Field('Tenant', { type: toggle, tab: 'ADVANCED' })
  isMDM?: boolean;

  @Field('Tenant', { type: toggle, tab: 'ADVANCED' })
  encryptLocalDb?: boolean;

  @Field('Tenant', { type: toggle, tab: 'ADVANCED' })
  securedDoc?: boolean;

  @Field('Tenant', { type: toggle, tab: 'ADVANCED' })
  hasScandit?: boolean;

  /** E-mails stay within the organisation. */
  @Field('Tenant', { name: 'secops.mail', title: 'RESTRICTEMAILS', type: toggle, tab: 'ADVANCED' })
  restrictEmails?: never;
  secops?: { mail?: boolean };
  currency?: string;

  // The frame of the client
  @Field('Tenant', { type: toggle, tab: 'TOLVARIN' })
  useCustomHome?: boolean;

  @Field('Tenant', { type: toggle, tab: 'QUELM' })
  enableAppTransitionBanner?: boolean;

  @Field('Tenant', { type: toggle, tab: 'QUELM' })
  forceAppTransition?: boolean;

  tolvarinPageOrder?: PageOrder;
  quelmPageOrder?: PageOrder;
  /** Tiles that the home screen and the pages of custom apps share. */
  zuvexaPageTiles?: unknown[];
}
