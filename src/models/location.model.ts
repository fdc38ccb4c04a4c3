import { QUEUE_SWITCHES } from '@contract/waitlist';
import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { copyLocationGeoloc, locationWaitlistConditions } from './shared/location-form';
import { picture, recordGroups, tagPicker, timestamp } from './shared/pickers';
import { part, query } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';

const { text, textarea, toggle, number, autocomplete, email, tel, address } = FormFieldType;
const { hasWaitlistOrVirtualShopping, hasProductBatch } = RoleCondition;
const { isQueueOn, isForVisits, isBookingOn, isCallOn, isServingLimited } = locationWaitlistConditions;

// prettier-ignore
const simpleFields = [
  '_id', 'imageData', '_geoloc', 'clientid', 'title', 'address', 'vip', 'type', 'typeRef', '_ect', 'tags', '_lmt', '_tenantRef',
];

/** How filters on the store of a mission or user reach the store's record. */
const subQuery = { field: 'locationRef', values: '_id' };
const waitlist = { tab: 'VIRTUALQUEUING', condition: hasWaitlistOrVirtualShopping, deleteOnHidden: false } as const;
const whenQueueOn = { ...waitlist, condition: [hasWaitlistOrVirtualShopping, isQueueOn] };
const whenBookingOn = { ...waitlist, condition: [hasWaitlistOrVirtualShopping, isBookingOn] };
const messages = { ...whenQueueOn, tab: 'VQNOTIFICATIONSETTING' };
/** The look of the queue for customers. */
const look = { ...waitlist, section: 'LOOK', filterable: false, sortable: false, columnDefinition: { hide: true } } as const;
/** Settings for what people without an account can read about the store. */
const forVisitors = { tab: 'EXTERNAL', filterable: false, columnDefinition: { hide: true } } as const;
const productBatches = { section: 'PRODUCTBATCH', condition: hasProductBatch, deleteOnHidden: false } as const;

/** A store, or any other place where people work. */
@Model({
  className: 'Location',
  collectionName: 'locations',
  icon: 'store',
  ...query(part('type', ['_id', 'name'])),
})
export class Location extends Entity {
  /** The fields that are loaded for a store within another record. */
  static getSimpleFields = (): string[] => [...simpleFields];

  @Searchable()
  @Field({
    type: text,
    required: true,
    exportOrder: 2,
    filterable: true,
    sortable: true,
    icon: 'text-predefined',
    subQuery,
  })
  title?: string;

  @Searchable()
  @Field({
    type: address,
    required: true,
    exportOrder: 3,
    filterable: true,
    sortable: true,
    icon: 'position',
    onChange: copyLocationGeoloc,
  })
  address?: string;

  /** [longitude, latitude] */
  _geoloc?: [number, number];
  /** The position is only that of the town, and so says nothing about who stands in the store. */
  isPlacedByTown?: boolean;

  @Field({
    type: autocomplete,
    title: 'LOCATIONTYPE',
    collectionName: 'locationtypes',
    exportOrder: 5,
    filterable: true,
    icon: 'company',
    columnDefinition: { name: 'name', width: 200 },
  })
  type?: { _id: string; name?: string } | null;
  typeRef?: string;

  /** The number of the store in the company's other systems. */
  @Searchable()
  @Field({ type: text, exportOrder: 1, filterable: true, sortable: true, icon: 'hashtag', subQuery })
  clientid?: string;

  @Field({
    ...recordGroups,
    title: 'GROUPS',
    required: true,
    helpForMany: 'GROUPSJOINALL',
    columnDefinition: { ...recordGroups.columnDefinition, hide: true },
  })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('locations'), exportOrder: 10, filterable: true, subQuery })
  tags?: string[];

  @Field({ type: toggle, exportOrder: 13, filterable: true, icon: 'star', columnDefinition: { width: 80 } })
  vip?: boolean;

  @Field({ ...picture, title: 'PHOTO', exportOrder: 16 })
  imageData?: string;

  @Field({ type: text, section: 'CONTACT', exportOrder: 6, icon: 'user' })
  contactname?: string;

  @Field({ type: email, section: 'CONTACT', exportOrder: 7, icon: 'email' })
  contactemail?: string;

  @Field({ type: tel, section: 'CONTACT', exportOrder: 8, icon: 'phone' })
  contactphone?: string;

  @Field({ type: textarea, title: 'INFORMATION', section: 'ADVANCED', exportOrder: 9, filterable: false })
  info?: string;

  /** The address that gets the reports of finished missions. */
  @Field({
    type: FormFieldType.emailreport,
    title: 'NOTIFICATIONEMAILS',
    section: 'ADVANCED',
    exportOrder: 11,
    showUsers: true,
    filterable: false,
    sortable: false,
  })
  notificationemail?: string[];

  @Field({
    type: autocomplete,
    title: 'CAMPAIGNS',
    section: 'ADVANCED',
    collectionName: 'missiondescriptions',
    idOnly: true,
    multiple: true,
    exportOrder: 14,
    filterable: false,
    columnDefinition: { hide: true, name: 'missiondescriptionsRef.length', forceName: true },
  })
  missiondescriptionsRef?: string[];

  @Field({ type: textarea, language: 'html', ...forVisitors })
  externalInfo?: string;

  @Field({ type: textarea, language: 'html', ...forVisitors })
  externalInfoAfter?: string;

  @Field({ type: toggle, ...forVisitors })
  externalAllowDetail?: boolean;

  // Settings that new aisles of the store start with
  @Field({ type: toggle, title: 'PRODUCTBATCHQUICKINVENTORY', ...productBatches })
  quickInventory?: boolean;

  @Field({ type: number, min: 0, ...productBatches })
  withdrawalDelay?: number;

  @Field({ type: number, min: 1, ...productBatches })
  markdownDelay?: number;

  @Field({ type: number, min: 1, title: 'OUTOFSTOCKDELAY', ...productBatches })
  stockDelay?: number;

  /** Batches are marked down on the first possible day only, not on all days until they are withdrawn. */
  @Field({ type: toggle, ...productBatches })
  disableMarkdownDragging?: boolean;

  // The queue of customers: what the store offers
  @Field({ type: toggle, ...waitlist, filterable: true })
  activateWaitlist?: boolean;

  @Field({ type: toggle, ...waitlist, filterable: true })
  activateBooking?: boolean;

  @Field({ type: toggle, ...waitlist, filterable: true })
  activateCallAndCollect?: boolean;

  @Field({ type: toggle, ...waitlist, filterable: true })
  activateBookingCallAndCollect?: boolean;

  @Field({ type: toggle, ...waitlist, condition: [hasWaitlistOrVirtualShopping, isCallOn] })
  activateVideoCall?: boolean;

  @Field({ type: toggle, ...waitlist, condition: [hasWaitlistOrVirtualShopping, isCallOn] })
  activatePhoneCall?: boolean;

  @Field({ type: FormFieldType.openinghours, ...waitlist, filterable: false, sortable: false })
  openingHours?: unknown;

  // … how customers are notified
  @Field({ type: toggle, ...messages })
  emailAlertActive?: boolean;

  @Field({ type: toggle, ...messages })
  smsAlertActive?: boolean;

  @Field({ type: toggle, ...messages, condition: whenBookingOn.condition })
  emailBookingAlertActive?: boolean;

  @Field({ type: toggle, ...messages, condition: whenBookingOn.condition })
  smsBookingAlertActive?: boolean;

  // … and how many customers at a time; durations are in seconds
  @Field({ type: toggle, ...whenQueueOn })
  maxServingActive?: boolean;

  @Field({ type: number, min: 1, ...waitlist, condition: [hasWaitlistOrVirtualShopping, isServingLimited] })
  maxServing?: number;

  @Field({ type: number, min: 60, ...whenQueueOn })
  defaultServeDuration?: number;

  @Field({ type: number, min: 60, ...whenBookingOn })
  bookingTimeSlotIncr?: number;

  /** Calls are for one customer, so the size of the group is only for visits. */
  @Field({ type: number, min: 0, ...waitlist, condition: [hasWaitlistOrVirtualShopping, isForVisits] })
  maxPartySize?: number;

  @Field({ type: toggle, ...whenQueueOn })
  use24HourTime?: boolean;

  // What customers see
  @Searchable()
  @Field({ type: text, ...waitlist })
  publicTitle?: string;

  @Field({ type: FormFieldType.url, ...waitlist, readonly: true })
  waitlistUrl?: string;

  @Field({ ...picture, ...look, title: 'LOGO' })
  logoUrl?: string;

  @Field({ ...picture, ...look, isPortrait: true })
  imagePortraitUrl?: string;

  @Field({ type: FormFieldType.color, ...look, title: 'MAINCOLOR' })
  waitlistWhitelabelColor?: string;

  @Field({ type: text, ...look, title: 'FONTFAMILY' })
  waitlistWhitelabelFont?: string;

  @Field({ type: toggle, ...look })
  waitlistWhitelabel?: boolean;

  /** The first button stands at the top. */
  @Field({
    ...look,
    type: autocomplete,
    values: QUEUE_SWITCHES.map((_id) => ({ _id, title: _id.toUpperCase() })),
    idOnly: true,
    multiple: true,
    isLocal: true,
    translate: true,
    helpBeneath: 'WAITLISTBUTTONSORDERHELP',
  })
  waitlistButtonsOrder?: string[];

  @Field({ ...timestamp, title: 'CREATIONDATE', visible: false })
  override _ect?: string | Date;

  @Field({ ...timestamp, title: 'LASTUPDATE', visible: false })
  override _lmt?: string | Date;

  /** Key figures of the store by category, such as "healthscore". Calculated by the backend, and shown in lists in a shape of their own. */
  @CalculatedField()
  kpiData?: Record<string, { value?: number; variation?: number; reporting_date?: string }>;

  // The state of the queue, updated by the backend
  numWaiting?: number;
  numBookedToday?: number;
  numServing?: number;
  numNotRegisteredServing?: number;
  isServingFull?: boolean;
  isWaitlistFull?: boolean;
  isOpen?: boolean;
  wait?: number;

  // Calculated for lists: the distance to the store, and what the user does there
  @CalculatedField()
  distance?: number;
  @CalculatedField()
  lastVisit?: string | Date | null;
  @CalculatedField()
  countVisits?: number;
  @CalculatedField()
  availableMissions?: number;
  @CalculatedField()
  missionStats?: Record<string, unknown>;
}
