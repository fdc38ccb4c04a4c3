import { provideHttpClient } from '@angular/common/http';
import { Injector, runInInjectionContext, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { DemoService } from '@core/services/demo.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { FormPage } from '@forms/engine/form-options';
import { MappingService } from '@forms/exchange/mapping.service';
import type { CustomModel } from '@models/custom-model.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { RecordForms } from '@shell/lists/record-forms';
import { TreeBranches } from '@shell/lists/tree-branches';
import { UtilsService } from '@shell/utils/utils.service';
import { of, throwError } from 'rxjs';
import { AskCallTell } from './ask-call-tell';
import { companies } from './collections/companies';
import { datasetsList } from './collections/datasets';
import { permissions } from './collections/logs';
import { errorOf } from './collections/packages';
import { changedDays, stores } from './collections/stores';
import { users } from './collections/users';
import { offeredCollections } from './database-collections';
import { changedLevels, liesBelow, parentsAfter } from './group-tree';
import { GeocodingViewComponent } from './geocoding-view.component';
import { PlacedSheet, type PlacedStore, sheetOf } from './placed-stores';
import { hideGivenFields } from './tenant-form';
import texts from './texts.en.json';

/**
 * The injector in settingsOf has no parent, so a service that the settings of a tested list inject
 * has to be named here, even if the test never uses it.
 */
const SERVICES: Type<unknown>[] = [
  ...[AuthenticationService, BrokerService, CustomModelsService, DemoService, DialogService, FormThenSave, SessionService],
  ...[TranslateService, UtilsService, AskCallTell, CoursesService, ProceduresService, LocationsService],
];

/** The settings of a list in the console, with these services replaced by stand-ins. */
function settingsOf(list: AdminList, played: [Type<unknown>, object][]): AdminSettings {
  const known = new Map(played);
  // A service that the test does not play becomes an empty object: injecting it works, but calling
  // a method on it throws. A test therefore fails as soon as a hook uses a service that it did not
  // expect.
  const providers = SERVICES.map((provide) => ({ provide, useValue: known.get(provide) ?? {} }));
  const injector = Injector.create({ providers });
  // The settings function calls inject, which works only inside an injection context. A list
  // without settings gives an empty object.
  return runInInjectionContext(injector, () => list.settings?.(() => ({}) as never) ?? {});
}

/**
 * Builds a tree row from its route: the last part is its id and the part before it its parent.
 * node('all', 'north', 'a') has the id 'a' and the groups 'north' and 'also here', the second
 * standing for a parent elsewhere in the tree.
 */
const node = (...route: string[]) => ({ route, data: { _id: route.at(-1), groups: [...route.slice(-2, -1), 'also here'] } });

// Carried from north to south, the row loses 'north', keeps 'also here' and gains 'south', and the
// levels below both regions change. Dropped away from all rows, it loses every parent. Undefined
// parents mean that nothing has to be saved, as when a row is dropped onto itself or onto the
// group that it is already in.
it.each([
  [
    'into another region',
    node('all', 'north', 'a'),
    node('all', 'south'),
    ['also here', 'south'],
    [
      ['all', 'north'],
      ['all', 'south'],
    ],
  ],
  ['away from all rows', node('all', 'north', 'a'), undefined, [], [[]]],
  ['onto the group that it is in', node('all', 'north', 'a'), node('all', 'north'), undefined, undefined],
  ['onto itself', node('all', 'north'), node('all', 'north'), undefined, undefined],
])('A group is carried %s', (_, from, onto, parents, levels) => {
  const move = { node: from, overNode: onto };
  expect(parentsAfter(move)).toEqual(parents);
  // Cases that change nothing give no levels, and for them this check is left out.
  if (levels) expect(changedLevels(move)).toEqual(levels);
  expect(liesBelow(move)).toBe(false);
  // The forbidden direction: north may not be carried onto 'a', which lies within it, because the
  // group would then be below itself.
  expect(liesBelow({ node: node('all', 'north'), overNode: node('all', 'north', 'a') })).toBe(true);
});

it('Rows of a tree change wherever they lie, and leave the parents that they have lost', async () => {
  const below: Record<string, object[]> = { north: [{ _id: 'a', groups: ['north'] }], south: [] };
  // Holds what the tree last reported through its third argument, so the test sees the rows as the
  // grid would get them.
  let shown: ReadonlyMap<string, readonly { _id: string }[]> = new Map();
  const tree = { treeParentFieldName: 'groups', data: [{ _id: 'north' }, { _id: 'south' }] };
  const branches = new TreeBranches(
    tree,
    (route) => Promise.resolve(below[route.at(-1)!]),
    (rows) => (shown = rows!),
  );
  await branches.open(['north']);
  await branches.open(['south']);
  // The row was loaded below north and now names only south as its parent. take has to remove it
  // from the one branch and add it to the other, which leaves zero rows and one row.
  expect(branches.take({ _id: 'a', title: 'Annecy', groups: ['south'] })).toBe(true);
  expect([...shown].map(([id, rows]) => [id, rows.length])).toEqual([
    ['north', 0],
    ['south', 1],
  ]);
  expect(branches.find('a')?.route).toEqual(['south', 'a']);
  // A row that is in no opened branch and names no parent is not taken, and false tells the caller
  // so.
  expect(branches.take({ _id: 'west', groups: [] })).toBe(false);
});

it('Two people change the hours of different days', () => {
  const [open, short] = [{ isOpen: true }, { isOpen: true, periods: [{ from: '10:00', to: '12:00' }] }];
  // Tuesday is the same before and after, so only Monday is written. The key with a dot names a
  // single day; writing the whole openingHours object would undo what someone else had changed on
  // another day.
  expect(changedDays({ mon: short, tue: open }, { mon: open, tue: open })).toEqual({ 'openingHours.mon': short });
  // Without earlier hours, every entered day counts as changed. In the next case the hours were
  // removed altogether, so the day that was there before is set to null.
  expect(changedDays({ mon: short })).toEqual({ 'openingHours.mon': short });
  expect(changedDays(null, { mon: open })).toEqual({ 'openingHours.mon': null });
});

it('Whoever closes many stores on a day hears who has booked, by the hours that they had before', async () => {
  const [before, closed] = [{ mon: { isOpen: true } }, { mon: { isOpen: false } }];
  const tellOfClosedBookings = vi.fn();
  // Plays the stores as they are before the change. The hook needs their old hours, because the
  // entered hours no longer show when people could have booked.
  const getAllQuery = () => of([{ _id: 'lyon', openingHours: before }]);
  const { beforeUpsertAllFn } = settingsOf(stores, [
    [BrokerService, { getAllQuery, updateAll: () => of({ count: 1 }) }],
    [AuthenticationService, { getPermissions: () => ({ canViewWaitlist: true }) }],
    [AskCallTell, { call: (work: () => unknown) => work(), follow: () => Promise.resolve() }],
    [UtilsService, { tellOfClosedBookings }],
  ]);
  await beforeUpsertAllFn!({ openingHours: closed }, ['lyon']);
  // The bookings are looked up by store: 'lyon' leads to the hours from before, not to the closed
  // day that was entered.
  expect(tellOfClosedBookings).toHaveBeenCalledExactlyOnceWith(new Map([['lyon', before]]));
});

it('Many stores get one more group, and keep their own', async () => {
  const updateAll = vi.fn(() => of({ count: 2 }));
  const { beforeUpsertAllFn } = settingsOf(stores, [
    [BrokerService, { updateAll }],
    [AuthenticationService, { getPermissions: () => ({}) }],
    [AskCallTell, { follow: (_: string, work: (progress: object) => unknown) => work({ emit: () => undefined }) }],
  ]);
  // The group is saved by the hook itself and is missing from what it returns, so only vip is left
  // for the ordinary save. If group were left in, that save would replace the groups of each
  // store.
  expect(await beforeUpsertAllFn!({ group: ['agency'], vip: true }, ['lyon', 'nice'])).toEqual({ vip: true });
  const where = { _id: { inq: ['lyon', 'nice'] } };
  // $addToSet adds only values that are not there yet, and $each makes it take the entries of the
  // array one by one instead of adding the array as a single value.
  const change = { $addToSet: { group: { $each: ['agency'] } } };
  expect(updateAll).toHaveBeenCalledExactlyOnceWith('locations', { where }, change);
});

it('Terms are accepted anew only where they were changed, whichever company was looked at before', async () => {
  const { beforeUpsertFn, beforeSaveFn } = settingsOf(companies, [[AuthenticationService, { isZuvexaAdmin: () => true }]]);
  const [garden, paper] = [
    { _id: 'garden', termsOfAcceptance: 'Be kind' },
    { _id: 'paper', appColor: '#123456' },
  ];
  // A company with terms is opened first on purpose. If the hook kept those terms for comparison,
  // the second company, which has none, would look as if its terms had been changed.
  beforeUpsertFn!(garden);
  const start = beforeUpsertFn!(paper);
  // The form gets a default colour that the record lacks. It goes into a copy, as the next check
  // shows: paper itself is unchanged.
  expect(start.successColor).toBeTruthy();
  expect(paper).toEqual({ _id: 'paper', appColor: '#123456' });
  const saved = beforeSaveFn!({ ...start, title: 'Paper' }, start);
  // A default that nobody touched is saved as null and not as a colour that was chosen, while the
  // company's own appColor stays.
  expect(saved).toMatchObject({ appColor: '#123456', successColor: null });
  expect(saved).not.toHaveProperty('termsOfAcceptanceLastEditDate');
  // The date of the last edit is set only when the entered terms differ from those in start, which
  // are undefined here.
  expect(beforeSaveFn!({ ...start, termsOfAcceptance: 'New' }, start)).toHaveProperty('termsOfAcceptanceLastEditDate');
});

it('Saving a person changes only the groups and the role that were changed, and tells who cannot leave one', async () => {
  // The stored list mixes three kinds of entries: a group of the person, a group above it, and the
  // role.
  const stored = { _id: 'ada', aclRoleRef: 'seller', _acl: { groups: { r: ['north', 'region above', 'seller'] } } };
  const told: unknown[] = [];
  const calls: unknown[][] = [];
  const { beforeUpsertFn, afterUpsertFn } = settingsOf(users, [
    [SessionService, { allRoles: [{ _id: 'seller' }] }],
    [BrokerService, { getById: () => of(stored), getAllQuery: () => of(['north', 'south', 'seller'].map((_id) => ({ _id }))) }],
    [AskCallTell, { tellError: (error: unknown) => told.push(error) }],
    [
      AuthenticationService,
      {
        removeUsersFromGroups: () => throwError(() => 'refused'),
        addUsersToGroups: (...call: unknown[]) => of(calls.push(call)),
        assignRole: (...call: unknown[]) => of(calls.push(call)),
      },
    ],
  ]);
  const source = await beforeUpsertFn!(stored);
  // The form shows what the query returned, less the role 'seller'. 'region above' is not offered,
  // as the query does not return it.
  expect(source._acl.groups.r).toEqual(['north', 'south']);
  // Only the description differs, so neither groups nor role may be sent. The result is the record
  // read again by its id, not the short one that was passed in.
  expect(await afterUpsertFn!({ _id: 'ada' }, false, { entered: { ...source, description: 'Kind' }, source })).toBe(stored);
  expect(calls).toEqual([]);
  // Against north and south in source, south was removed, west was added and the role is new. The
  // groups arrive here as records, not as ids, and have to be compared by _id.
  const entered = { _id: 'ada', aclRoleRef: 'manager', _acl: { groups: { r: [{ _id: 'north' }, { _id: 'west' }] } } };
  await afterUpsertFn!({ _id: 'ada' }, false, { entered, source });
  // Leaving south is refused. The error is told, but it does not stop the other two changes, so
  // west and the new role are still sent.
  expect(told).toEqual(['refused']);
  expect(calls).toEqual([
    [['west'], ['ada']],
    ['manager', [{ _id: 'ada' }]],
  ]);
});

it('A dataset takes no name that another one has, or the system itself', () => {
  // Returns the key together with the name, so the expected error also proves that the name was
  // passed to the text.
  const get = (key: string, { name }: { name?: string } = {}) => `${key} ${name}`;
  const { beforeSaveFn } = settingsOf(datasetsList, [[TranslateService, { get }]]);
  expect(() => beforeSaveFn!({ name: 'locations' }, {})).toThrow('CUSTOMMODELNAMEERROR locations');
  // Without a name, one is made up that has at least eight word characters in a row. In the next
  // case an extended dataset may keep the system's name 'locations'.
  expect(beforeSaveFn!({ title: 'Keys' }, {}).name).toMatch(/\w{8}/);
  expect(beforeSaveFn!({ name: 'locations', isExtended: true }, {}).name).toBe('locations');
});

it('The name of a deleted dataset is free again', async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient()] });
  // The real service is used here, because the test is about the names that it remembers between
  // registering and deleting.
  const datasets = TestBed.inject(CustomModelsService);
  const translate = { get: (key: string) => key };
  const { beforeSaveFn, afterDeleteFn } = settingsOf(datasetsList, [
    [CustomModelsService, datasets],
    [TranslateService, translate],
  ]);
  const dataset = { _id: 'd', name: 'keysOfStores' };
  await datasets.registerModelForClient(dataset as CustomModel);
  expect(() => beforeSaveFn!({ name: dataset.name }, {})).toThrow();
  // Until this hook has run, the name is still taken, as the line before shows. Afterwards the
  // same input is saved without an error.
  await afterDeleteFn!(dataset);
  expect(beforeSaveFn!({ name: dataset.name }, {})).toHaveProperty('name', dataset.name);
});

it('A permission is saved under the id that was typed, unless there is one already', async () => {
  // Broker and list share this array: insert adds to it and getAll returns it, so the second
  // attempt finds the record of the first.
  const saved: unknown[] = [];
  const broker = {
    getAll: () => of(saved),
    upsert: (_: string, record: object) => of(record),
  };
  const translate = { get: (key: string) => key };
  const settings = settingsOf(permissions, [
    [BrokerService, broker],
    [TranslateService, translate],
  ]);
  const list = {
    ...settings,
    collectionName: 'aclPermission',
    insert: (row: object) => saved.push(row),
    updateModelAndTags: () => 0,
  };
  // Plays a person who enters the same record each time: open calls save at once, without any
  // form.
  const forms = { open: (_: object, save: (entered: object) => unknown) => save({ _id: 'bakery', title: 'Bakery' }) };
  const records = new RecordForms(list as never, { broker, forms, translate } as never, {} as never);
  await records.onCreate();
  expect(saved).toEqual([{ _id: 'bakery', title: 'Bakery' }]);
  // The id 'bakery' exists by now, so creating it again must be refused instead of overwriting the
  // first permission.
  await expect(records.onCreate()).rejects.toThrow('CUSTOMMODELNAMEERROR');
});

it('What a company is given by the operator is hidden in its form, and keeps its value', () => {
  const field = (name: string, more: object = {}) => ({ name, ...more }) as FormPage['items'][number];
  const hiddenFor = (isAdmin: boolean, ...roles: string[]): string[] => {
    const items = [
      ...[field('title'), field('userLimit'), field('isMDM', { tab: 'ADVANCED' }), field('key', { section: 'PASSWORD' })],
      ...[field('waitlistHidePhonenumberVisit', { tab: 'WAITLIST' }), field('ssoOnly')],
    ];
    // Changes the fields in place and returns nothing that is used here, so the names are
    // collected from the same items afterwards.
    hideGivenFields([{ items }] as FormPage[], { isAdmin, hasRole: (role) => roles.includes(role) });
    // Hidden is not enough: deleteOnHidden must be exactly false, or the value could be lost when
    // the form is saved. A field where it is undefined does not count.
    return items.flatMap(({ name, forceHidden, deleteOnHidden }) => (forceHidden && deleteOnHidden === false ? name : []));
  };
  expect(hiddenFor(true, 'waitlist')).toEqual(['userLimit', 'isMDM', 'key']);
  // Without the administrator's rights and the waitlist role, two more fields are hidden. The
  // title stays visible in both cases.
  expect(hiddenFor(false)).toEqual(['userLimit', 'isMDM', 'key', 'waitlistHidePhonenumberVisit', 'ssoOnly']);
});

it('A sheet of placed stores names only stores that are there already', () => {
  const stores = [
    { _id: 'mapping_0', title: 'Quay', address: '1 Quai', _geoloc: [4.8, 45.7] as [number, number], status: 'place' },
    { _id: 'known', title: 'Hall', address: '2 Rue', type: { _id: 'kiosk', name: 'Kiosk' }, status: 'error' },
  ];
  // The position is not among the wanted fields and is still added, while _id moves from first to
  // last place. The status does not become a column.
  const { columns, data } = sheetOf(stores, ['_id', 'title', 'address', 'type'], 'Stores');
  expect(columns.map(({ name }) => name)).toEqual(['title', 'address', 'type', '_geoloc', '_id']);
  // The id 'mapping_0' was given only while the sheet was read, so it is left out, and 'known'
  // stays. Values become text: the type gives its name, and the position is written with a space
  // after the comma.
  expect(data.map(({ _id, type, _geoloc }) => [_id, type, _geoloc])).toEqual([
    [undefined, undefined, '[4.8, 45.7]'],
    ['known', 'Kiosk', undefined],
  ]);
});

// The error may be plain text or JSON within a string. Plain text is returned as it is, JSON gives
// its error field, and JSON without that field gives undefined and not the raw string.
it.each([
  [{ error: 'No room' }, 'No room'],
  [{ error: '{"error":"No manifest"}' }, 'No manifest'],
  [{ error: '{"status":500}' }, undefined],
])('A package is refused with %j', (failure, text) => {
  expect(errorOf(failure)).toBe(text);
});

it('Corrected and deleted stores of a sheet stay so, whatever the list shows', async () => {
  const stores = ['Lyon', 'Nice', 'Paris'].map((title) => ({ _id: title, title, address: title, _geoloc: [1, 2] }));
  const providers = [PlacedSheet, AskCallTell, { provide: MappingService, useValue: {} }];
  // The empty template and imports let the component be created without its child components; only
  // its class is tested.
  TestBed.configureTestingModule({ providers }).overrideComponent(GeocodingViewComponent, { set: { template: '', imports: [] } });
  TestBed.inject(PlacedSheet).stores.set(stores as PlacedStore[]);
  const { settings } = TestBed.createComponent(GeocodingViewComponent).componentInstance as unknown as {
    settings: () => GridSettings;
  };
  // Each step calls settings() anew, so the items at the end come from the current state of the
  // sheet. Nice is renamed and Lyon deleted, which leaves 'Nice centre' and 'Paris' in their old
  // order.
  await settings().beforeSaveFn?.({ ...stores[1], title: 'Nice centre' }, stores[1]);
  await settings().afterDeleteFn?.(stores[0]);
  expect(settings().items?.map(({ title }) => title)).toEqual(['Nice centre', 'Paris']);
});

it('All records have a name where administrators look into the database', () => {
  // The translation is turned round: a key that has a text gives an empty string, and one without
  // a text gives itself. Whatever still has a title therefore lacks its text, and a failure lists
  // exactly those collections.
  const nameless = offeredCollections([], (key) => (key in texts ? '' : key)).filter(({ title }) => title);
  expect(nameless).toEqual([]);
});
