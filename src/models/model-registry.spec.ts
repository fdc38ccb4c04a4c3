/*
 * Checks the registry through the names and classes that callers hand to it. The two shelf models
 * below are registered by their decorators while this module loads, before a test runs, and
 * several tests read them. All tests share one registry, and the datasets that some of them add
 * stay in it. Whatever is registered here therefore needs a class name that begins with "spec",
 * because the last test uses that prefix to leave it out when it looks up texts.
 */
import type { CollectionName } from '@contract/collections';
import { FormFieldType } from '@helpers/field-types';
import english from '../assets/i18n/en.json';
import { ModelRegistry } from './index';
import { ExtendModel, Field, Model } from './decorators';
import type { FormField } from './form-field';
import { FieldCategory, fieldCatalogue } from './shared/field-catalogue';
import { User } from './user.model';

const T = FormFieldType;
/**
 * An unknown model gives an empty list instead of an error.
 */
const fieldNames = (model: string): string[] => ModelRegistry.getModel(model)?.formFields.map(({ name }) => name) ?? [];
/**
 * Asks the registry again on each call. The tests about copies and about the passing of midnight
 * depend on that.
 */
const fieldOf = (model: string, name: string) => ModelRegistry.getModel(model)?.formFields.find((field) => field.name === name);

/**
 * `isOpen` and `isFull` get this same object. Both names must still turn up in the list of fields,
 * so the decorator may not write a name into the options it receives.
 */
const toggle = { type: T.toggle };

/**
 * The detour over `string` lets the compiler accept a collection that the type doesn't list.
 * `include` is empty, so a relation found later can only come from the registration.
 */
@Model({ className: 'SpecShelf', collectionName: 'spec_shelves' as string as CollectionName, fields: ['*'], include: [] })
class SpecShelf {
  @Field({ type: T.text })
  title?: string;

  /**
   * `showSubQueryFilters` is what brings fields such as `locations_title` into the filters of
   * shelves.
   */
  @Field({ type: T.autocomplete, collectionName: 'locations', filterable: true, showSubQueryFilters: true })
  location?: unknown;

  @Field({ type: T.autocomplete, collectionName: 'groups' })
  group?: unknown;

  /**
   * An autocomplete field like `location`, but its filter name stays `tags` and gets no "Ref" at
   * the end. The same holds for `group`.
   */
  @Field({ type: T.autocomplete, collectionName: 'spec_shelves', tag: true })
  tags?: unknown;
}

@ExtendModel({ extendedClass: 'SpecCoolShelf', baseClass: 'SpecShelf', collectionName: 'spec_cool_shelves' })
class SpecCoolShelf extends SpecShelf {
  @Field(toggle)
  isOpen?: boolean;

  @Field(toggle)
  isFull?: boolean;

  /**
   * Declares an inherited field again. It must then be listed once, among the fields of this
   * class, and no longer at the first place that it has in the base.
   */
  @Field({ type: T.textarea })
  override title?: string;

  @Field({ type: T.number })
  degrees?: number;
}

describe('registration', () => {
  it('completes fields and adds the tenant', () => {
    const fields = ModelRegistry.getModel(SpecShelf)?.formFields ?? [];
    // No field above sets a title or a filter name, so both are derived: `location` becomes
    // LOCATION and is filtered by `locationRef`. The tenant comes last.
    expect(fields.map(({ name, filterName, title }) => [name, filterName, title])).toEqual([
      ['title', 'title', 'TITLE'],
      ['location', 'locationRef', 'LOCATION'],
      ['group', 'group', 'GROUP'],
      ['tags', 'tags', 'TAGS'],
      ['_tenantRef', '_tenantRef', 'TENANT'],
    ]);
    expect(ModelRegistry.getModel('SpecShelf')?.include).toEqual([expect.objectContaining({ relation: '_tenant' })]);
  });

  it('puts the fields of an extended model before its own', () => {
    // `_tenantRef` arrives with the inherited fields and must not be added a second time at the
    // end.
    expect(fieldNames('SpecCoolShelf')).toEqual([
      ...['location', 'group', 'tags', '_tenantRef'],
      ...['isOpen', 'isFull', 'title', 'degrees'],
    ]);
    expect(ModelRegistry.getModelByCollectionName('spec_cool_shelves')?.type).toBe(SpecCoolShelf);
  });

  it('adds no tenant to forms and to records that belong to none', () => {
    expect(fieldNames('Tile')).not.toContain('_tenantRef');
    expect(fieldNames('Tenant')).not.toContain('_tenantRef');
  });

  it('keeps what callers do to the fields they read to themselves', () => {
    const read = fieldOf('Group', 'icon');
    // Changes an inner array of the field that was read. A copy of the outer object alone would
    // still share this array, and the next read would find three conditions instead of two.
    read?.filters?.[0]?.push({ field: 'x', operator: { _id: 'eq' } });
    expect(fieldOf('Group', 'icon')?.filters?.[0]).toHaveLength(2);
  });

  it('refuses yesterday also on a page that was left open overnight', () => {
    // Months count from 0, so this is 1 June, ten minutes before midnight in local time.
    vi.useFakeTimers({ now: new Date(2026, 5, 1, 23, 50) });
    const earliest = () => [fieldOf('Todo', 'duedate')?.minDate, fieldOf('ProductBatchMarkdownHoursControl', 'newDate')?.minDate];
    expect(earliest()).toEqual([new Date(2026, 5, 1), undefined]);
    // Twenty minutes later it is 2 June. The earliest date must move along, which works only if it
    // is worked out at each read and not once when the model is registered.
    vi.setSystemTime(new Date(2026, 5, 2, 0, 10));
    expect(earliest()).toEqual([new Date(2026, 5, 2), undefined]);
    // The clock is global, so the tests that follow need the real one back.
    vi.useRealTimers();
  });

  it('never gives the place of a record of the system to a dataset', () => {
    for (const name of ['User', 'locations', 'users', 'currencies']) {
      expect(ModelRegistry.hasModel(name)).toBe(true);
      // A dataset is refused with `undefined` if its name is already a class name, like `User`, or
      // a collection name, like `users`.
      expect(ModelRegistry.setCollectionName({ className: name, collectionName: name, isCustom: true })).toBeUndefined();
    }
    expect(ModelRegistry.getModel('User')?.type).toBe(User);
    const register = (icon: string) =>
      ModelRegistry.setCollectionName({ className: 'spec_fridges', collectionName: 'spec_fridges', isCustom: true, icon });
    // The first call creates the dataset. The second finds it and must take over the new icon, so
    // custom names can be registered repeatedly.
    register('box');
    expect(register('store')?.icon).toBe('store');
  });
});

describe('names', () => {
  // Endings such as `_archive` and `_store` lead to the model of the plain collection, and class
  // names like `Tile` are understood, too. An unknown name gives `undefined`.
  it.each([
    ['missions_archive', 'Mission'],
    ['missiondescription_store', 'MissionDescription'],
    ['missiondescription_archive', 'MissionDescription'],
    ['customforms', 'MissionDescription'],
    ['users', 'User'],
    ['Tile', 'Tile'],
    ['files', 'FileInterface'],
    ['notificationsquelm', 'NotificationQuelm'],
    ['spec_nothing', undefined],
  ])('finds the model of %s', (name, className) => {
    expect(ModelRegistry.getModelByCollectionName(name)?.className).toBe(className);
  });

  // Each row has the name, its form for lists and its form for aggregations. Adding or cutting an
  // "s" is not enough: `users` turns into `user` in both, while `photos` keeps its "s" in both.
  it.each([
    ['customforms', 'missiondescriptions', 'missiondescription'],
    ['groups', 'groups', 'group'],
    ['feedsComments', 'feedsComments', 'feedsComment'],
    ['users', 'user', 'user'],
    ['notificationsquelm', 'notifications', 'notifications'],
    ['missiondescription', 'missiondescription', 'missiondescription'],
    ['photos', 'photos', 'photos'],
  ])('knows %s in lists and in aggregations', (name, plural, singular) => {
    expect([ModelRegistry.fixCollectionName(name, false), ModelRegistry.fixCollectionName(name, true)]).toEqual([
      plural,
      singular,
    ]);
  });

  it('switches between a collection and its archive', () => {
    // `map` also passes the index and the array, so the function has to ignore further arguments.
    // `missiondescriptions` loses its "s" in the archive and must get it back on the return.
    const there = ['missions', 'missiondescriptions'].map(ModelRegistry.toggleArchiveCollectionName);
    expect(there).toEqual(['missions_archive', 'missiondescription_archive']);
    expect(there.map(ModelRegistry.toggleArchiveCollectionName)).toEqual(['missions', 'missiondescriptions']);
  });

  // `plans` stands for collections without a picture of their own, which get the general one.
  it.each([
    ['campaign', 'campaign.svg'],
    ['missiondescription', 'campaign.svg'],
    ['photo', 'photo.svg'],
    ['users', 'user.svg'],
    ['plans', 'empty.svg'],
  ])('has a picture for an empty list of %s', (name, url) => expect(ModelRegistry.getEmptyUrl(name)).toBe(url));
});

describe('filterable fields', () => {
  it('include those of related records, which are looked up there', () => {
    const fields = ModelRegistry.getFilterableFields('spec_shelves');
    const related = (name: string) => fields.find((field) => field.name === `locations_${name}`);
    expect(related('title')).toMatchObject({ collectionName: 'locations', isSubQuery: true, icon: 'tag', filterable: true });
    // The condition on the title runs in `locations`; the `_id` values found there are then
    // compared with `locationRef` of the shelf.
    expect(related('title')?.subQuery).toEqual({ field: 'locationRef', values: '_id' });
    expect(related('openingHours')).toBeUndefined();
  });

  it('are all that people can compare in their own records', () => {
    const dataset = ModelRegistry.setCollectionName({ className: 'spec_pens', collectionName: 'spec_pens', isCustom: true });
    const field = (name: string, type: FormFieldType, more = {}): FormField => ({ name, type, ...more });
    // Works only because `setCollectionName` returns the registered model itself. Fields set on a
    // copy would not reach the filters.
    dataset!.formFields = [
      field('state', T.select),
      field('photo', T.photo),
      field('note', T.information),
      field('own', T.text, { filterable: false }),
    ];
    // Leaves out the fields with a leading underscore, such as the tenant, which the dataset above
    // doesn't define.
    const offered = ModelRegistry.getFilterableFields('spec_pens').filter(({ name }) => !name.startsWith('_'));
    // Without a setting of its own, a select can be filtered and sorted, a photo only filtered,
    // and an information text neither. An explicit `false` stays, yet the field can still be
    // sorted.
    expect(offered.map(({ name, filterable, sortable }) => [name, filterable, sortable])).toEqual([
      ['state', true, true],
      ['photo', true, false],
      ['note', undefined, undefined],
      ['own', false, true],
    ]);
  });

  it('take over what a page changes, and leave the model alone', () => {
    // `title` exists in the model and is merged: it keeps its type and takes the rest from here.
    // `distance` is unknown there and is added as a new field.
    const extra = [
      { name: 'title', filterable: false, values: ['a'] },
      { name: 'distance', type: T.number },
    ];
    const answers: FormField[] = [{ name: 'q1', type: T.text }];
    // The last argument is appended to the names of answers, so `q1` is offered as `q1.value`.
    const fields = ModelRegistry.getFilterableFields('missions', extra, answers, false, '.value');
    const found = (name: string) => fields.find((field) => field.name === name);
    expect(found('title')).toMatchObject({ type: T.text, filterable: false, values: ['a'] });
    expect(found('distance')).toMatchObject(extra[1]);
    expect(found('q1.value')).toMatchObject({ filterable: true });
    expect(fieldOf('Mission', 'title')?.filterable).toBe(true);
  });

  it('look for the references of archived records in the archive', () => {
    const field = { name: 'parent', type: T.autocomplete, collectionName: 'missions' };
    const fields = ModelRegistry.getFilterableFields('missions_archive', [field]);
    expect(fields.find(({ name }) => name === 'parent')?.collectionName).toBe('missions_archive');
  });
});

describe('operators', () => {
  // The lists are compared in order, so the sequence of the operators is checked as well.
  const bounds = ['gte', 'between', 'lte', 'eq'];
  const texts = ['like', 'nlike', 'eq', 'neq'];

  it.each([
    [T.fieldselector, ['inq']],
    [T.toggle, ['eq', 'neq']],
    [T.multiphotos, ['exists']],
    [T.starrating, bounds],
    [T.datetime, bounds],
    [T.location, ['inq', 'nin', 'all']],
    [T.select, texts],
    [T.email, texts],
  ])('of a %s field', (type, operators) => {
    expect(ModelRegistry.getFieldOperator({ name: 'a', type }).map(({ _id }) => _id)).toEqual(operators);
  });
});

describe('photos of missions', () => {
  const field: FormField = { name: 'shelf', title: 'Shelf', type: T.multiphotos };
  // `shelf` matches the name of the field. Its `extraData` has notes for the photo at index 0 and
  // none for index 1.
  const missiondata = {
    _id: 'd1',
    missionRef: 'm1',
    userDisplayname: 'Ana',
    shelf: { extraData: [{ flagged: true, texts: ['x'] }] },
  };
  // Taken off the class and called alone, so it can't rely on `this`.
  const extract = ModelRegistry.extractPhoto;

  it('come from an answer with its notes', () => {
    const data = { value: 'https://a/1.jpg', fieldType: T.photo, comments: 'ok', svgData: '<svg/>', stitch: 'https://a/s.jpg' };
    const photo = { ...field, type: T.photo, isImageRecognition: true };
    // The stitched picture wins over `value`, and `svgData` comes back as `drawings`. The id joins
    // the ids of record and field: "d1", " _" and "shelf".
    expect(extract({ data, missiondata, field: photo, type: T.photo, hideUser: true })).toMatchObject({
      _id: 'd1 _shelf',
      value: data.stitch,
      comments: 'ok',
      drawings: '<svg/>',
      userDisplayname: '',
      missionRef: 'm1',
    });
    expect(extract({ data, missiondata, field, type: T.signature })).toBeNull();
  });

  it('come from an answer of several, with or without notes', () => {
    const photoAt = (multiIndex: number) =>
      extract({ data: 'https://a/2.jpg', missiondata, field, type: T.multiphotos, multiIndex });
    expect(photoAt(0)).toMatchObject({ flagged: true, annotations: ['x'], isMulti: true, userDisplayname: 'Ana' });
    // No notes exist at index 1, so the defaults appear: null for the flag and the drawings, an
    // empty list for the annotations.
    expect(photoAt(1)).toMatchObject({ flagged: null, drawings: null, annotations: [] });
  });

  it('come from a picture of the form', () => {
    const image: FormField = {
      name: 'plan',
      title: 'Plan',
      type: T.image,
      image: { _downloadURL: 'https://a/3.jpg' },
      imagesCarousel: ['https://a/4.jpg'],
    };
    // No mission is needed here. Without an index the main image is taken, with one the carousel,
    // and an index past its end gives null.
    expect(extract({ field: image })).toEqual({ name: 'plan', title: 'Plan', value: 'https://a/3.jpg', isImage: true });
    expect(extract({ field: image, multiIndex: 0 })?.value).toBe('https://a/4.jpg');
    expect(extract({ field: image, multiIndex: 1 })).toBeNull();
  });
});

it('asks for no text that does not exist', () => {
  // Titles behind `hideLabel` are never displayed and need no text. Values count only if the field
  // translates them.
  const keys = [...ModelRegistry._models.values()]
    .filter(({ className }) => !/^spec/i.test(className))
    .flatMap(({ formFields }) => formFields)
    .flatMap(({ title, tab, section, help, placeholder, hideLabel, translate, values }) => [
      ...[hideLabel ? undefined : title, tab, section, help, placeholder],
      ...(translate ? (values ?? []) : []).map((value) =>
        (typeof value === 'object' ? value.title : String(value))?.toUpperCase(),
      ),
    ]);
  const creator = [
    ...fieldCatalogue.map(({ title }) => title),
    ...Object.values(FieldCategory).map((name) => name.toUpperCase()),
  ];
  const operators = [T.text, T.number, T.autocomplete, T.photo].flatMap((type) =>
    ModelRegistry.getFieldOperator({ name: '', type }),
  );
  keys.push(...creator, ...operators.map(({ title }) => title.toUpperCase()));
  // Comparing sets makes a failure list the missing keys, each of them once.
  expect(new Set(keys.filter((key) => key && !(key in english)))).toEqual(new Set());
});
