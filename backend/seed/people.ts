/** The tenant itself, its people with their groups, roles and permissions. */
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { FIGURES } from './figures';
import { storePicture } from './locations';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { leadersOf, organisationOf, type Organisation, type Person } from './organisation';
import { JOB_ROLES, PERMISSION_LISTS, type Job } from './people/roles';
import { daysAgo, daysFrom } from './times';

export const seed: Seed = (context) => {
  const organisation = organisationOf(context);
  return {
    tenants: [tenantRecord(context)],
    // With two ways to sign in, the login screen lets people choose.
    singleSignOn: context.tenant.edition === 'quelm' ? [{ _id: context.tenant._id, methods: ['SAML', 'OIDC'] }] : [],
    user: organisation.people.map((person) => userRecord(context, organisation, person)),
    groups: groupRecords(context, organisation),
    aclRole: roleRecords(context),
    aclPermissionList: Object.entries(PERMISSION_LISTS).map(([title, permissions]) => ({
      _id: permissionListId(context, title),
      title,
      aclPermissionsRef: permissions,
      _acl: { groups: { r: [organisation.companyGroupId], w: [] }, creator: null },
    })),
  };
};

function tenantRecord({ tenant, today }: SeedContext) {
  const brand = brandOf(tenant.edition);
  return {
    _id: tenant._id,
    name: tenant.name,
    ...(tenant.edition === 'quelm' && { dashboardCopies: true }),
    title: brand.title,
    appType: tenant.edition,
    // The two editions work with best-before dates in different ways.
    allowProductBatchDirectEditing: tenant.edition === 'tolvarin',
    allowProductBatchComplexReference: tenant.edition === 'tolvarin',
    allowProductBatchWeightedReference: tenant.edition === 'tolvarin',
    customizeUI: true,
    appColor: brand.colour,
    icon: {
      _downloadURL: fileAddress(tenant._id, `${drawingName('logo', brand.colour.slice(1).toLowerCase(), tenant.name)}.png`),
      _filename: 'logo.png',
    },
    locationKpis: [
      { category: 'healthscore', title: 'HEALTHSCORE', icon: 'heart', extraSymbol: '' },
      ...FIGURES.map(({ category, title, icon, extraSymbol = brand.currencySign }) => ({ category, title, icon, extraSymbol })),
    ],
    currency: brand.currency,
    // Where the edition has a scanner of its own, that reads dates and prices as well.
    hasScandit: tenant.edition === 'tolvarin',
    waitlistEnableShopping: tenant.edition === 'tolvarin',
    hasTermsOfAcceptance: false,
    securedDoc: false,
    userLimit: 2000,
    ...(tenant.edition === 'quelm' && { yextUrl: 'https://knowledge.example/' }),
    demoDate: today,
  };
}

/** Descriptions that people in stores have written of themselves. */
const ABOUT = [
  'In the store from Tuesday to Saturday.',
  'Ask me about the window and the shelves.',
  'Glad to show new colleagues the till.',
  'Early shift, from 7:00 to 15:00.',
  'Speaks English, French and Spanish.',
];

function userRecord(context: SeedContext, organisation: Organisation, person: Person) {
  const { tenant, id, today, demoPassword } = context;
  const brand = brandOf(tenant.edition);
  const dice = new Dice(person.username);
  const role = JOB_ROLES[person.job];
  const roleId = id('role', person.job);
  const canSignIn = organisation.signIns[person.job] === person;
  const { store } = person;
  return {
    _id: person._id,
    username: person.username,
    email: person.email,
    firstName: person.firstName,
    lastName: person.lastName,
    imageData: person.imageData,
    telephone: brand.mobile(person.number),
    company: brand.title,
    // For people in stores: their job and their store are shown anyway.
    description: store ? ABOUT[person.number % ABOUT.length] : person.region ? `${role.title}, ${person.region}` : role.title,
    language: 'en',
    timezone: store?.timezone ?? brand.timezone,
    role: role.roleType,
    aclRoleRef: roleId,
    // The managers of people in stores follow from the store.
    ...(!store && { managerGroups: leadersOf(context, person) }),
    // The person's region is among the readers, so that it finds everybody who sells there.
    _acl: {
      groups: {
        r: [
          ...new Set([
            organisation.companyGroupId,
            ...(person.region ? [organisation.regionGroupId(person.region)] : []),
            ...groupsOf(organisation, person),
          ]),
        ],
        w: [],
      },
      creator: null,
    },
    ...(store ? { locationRef: store._id, address: `${store.street}, ${store.town}`, _geoloc: store.position } : {}),
    tags: [
      ...(dice.roll() < 0.2 ? [dice.pick(['first aid', 'trainer', 'key holder', 'part time'])] : []),
      // The tags by which people are ranked among those around them.
      ...(tenant.edition === 'quelm' ? [`Country: ${brand.country}`] : []),
      ...((tenant.edition === 'quelm' || person.job === 'region') && person.region ? [`Region: ${person.region}`] : []),
      ...(tenant.edition === 'quelm' && store ? [`Store: ${store.title}`] : []),
    ],
    hiringDate: daysFrom(today, -Math.round(dice.between(20, 4000)), 0),
    dateOfBirth: daysFrom(today, -Math.round(dice.between(19 * 365, 62 * 365)), 0),
    lastSeen: daysAgo(
      today,
      Math.floor(dice.between(0, 9)),
      8 + Math.floor(dice.between(0, 10)),
      Math.floor(dice.between(0, 60)),
    ),
    pendingBadges: {},
    notificationSettings: { muteList: [] },
    isTeam: true,
    invited: false,
    ...(canSignIn ? { password: demoPassword } : {}),
  };
}

/** In a group, `groups` names the groups to which it belongs: what is published to those reaches its people, too. */
function groupRecords({ tenant, today }: SeedContext, organisation: Organisation) {
  const { companyGroupId, officeGroupId, developmentGroupId, regionGroupId, regions, stores, people } = organisation;
  const members = new Map<string, string[]>();
  for (const person of people) {
    for (const groupId of groupsOf(organisation, person)) {
      const list = members.get(groupId) ?? [];
      list.push(person._id);
      members.set(groupId, list);
    }
  }
  const brand = brandOf(tenant.edition);
  const colour = brand.colour.slice(1).toLowerCase();
  const group = (_id: string, title: string, groups: string[], picture: string) => ({
    _id,
    title,
    groups,
    users: { list: members.get(_id) ?? [] },
    icon: { _downloadURL: fileAddress(tenant._id, `${picture}.jpg`), _filename: `${title}.jpg` },
    _ect: daysFrom(today, -900),
  });
  return [
    group(companyGroupId, brand.title, [], drawingName('team', colour, 'company')),
    group(officeGroupId, 'Head office', [companyGroupId], drawingName('spotlight', colour, 'lamp')),
    group(developmentGroupId, 'R&D', [officeGroupId], drawingName('spotlight', colour, 'bulb')),
    ...regions.map((region, at) =>
      group(regionGroupId(region), region, [companyGroupId], drawingName('team', colour, `region${at}`)),
    ),
    ...stores.map((store) => group(store.groupId, store.title, [regionGroupId(store.region)], storePicture(tenant, store))),
  ];
}

const permissionListId = ({ tenant }: SeedContext, title: string) => `${title} (${brandOf(tenant.edition).title})`;

function roleRecords(context: SeedContext) {
  const { id, today, tenant } = context;
  // The edition for bookshops has no queue.
  const has = (list: string) => list !== 'Serving customers' || tenant.edition === 'tolvarin';
  return (Object.keys(JOB_ROLES) as Job[]).map((job) => ({
    _id: id('role', job),
    title: JOB_ROLES[job].title,
    roleType: JOB_ROLES[job].roleType,
    aclPermissionListsRef: JOB_ROLES[job].lists.filter(has).map((title) => permissionListId(context, title)),
    isInInvite: job !== 'admin',
    _ect: daysFrom(today, -900),
  }));
}

/** The first of them can sign in. */
const DEVELOPERS = [1, 2, 3, 5, 8];

/** The groups that list a person. Whoever leads a region is in the groups of all its stores. */
function groupsOf(organisation: Organisation, { store, region, number }: Person): string[] {
  const { officeGroupId, developmentGroupId, regionGroupId, stores } = organisation;
  if (store) return [store.groupId];
  if (!region) return DEVELOPERS.includes(number) ? [officeGroupId, developmentGroupId] : [officeGroupId];
  return [regionGroupId(region), ...stores.filter((led) => led.region === region).map((led) => led.groupId)];
}
