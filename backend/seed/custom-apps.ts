/** The tenant's own app for its stores: pages with tiles, the steps that these start, and the forms and datasets behind them. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { drawingName, type DrawingKind } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import type { Job } from './people/roles';
import { productsOf } from './products';
import { daysAgo, daysFrom } from './times';
import { openWorks } from './works';

/**
 * Caps two lists in rowsOf: it is the number of deliveries made and the most products that the
 * range takes.
 */
const ROWS = 150;
/**
 * The order matters: rowsOf picks a state by its index, 0 for the usual case and 1 or 2 for the
 * rarer ones.
 */
const STATES = ['Complete', 'Missing', 'Damaged'];
/**
 * Each key repeats a string of STATES letter for letter. A state renamed there must be renamed
 * here too, or its colour no longer belongs to any choice.
 */
const COLOURS = [
  { key: 'Complete', value: '#3aa76d' },
  { key: 'Missing', value: '#d44333' },
  { key: 'Damaged', value: '#ff6402' },
];
/**
 * Serves both as the choices of the delivery form and as the values that rowsOf puts into its
 * rows, so seeded rows hold nothing that the form could not offer.
 */
const PLACES = ['Shelf', 'Store room', 'Cold room'];
const TROUBLES = ['Till or network', 'Heating or light', 'Goods are missing'];

/**
 * Builds the records of four collections that refer to each other only by ids. The same words
 * given to id() must therefore be used wherever a dataset, form, page or tile is named.
 */
export const seed: Seed = (context) => {
  const { id, today } = context;
  const { companyGroupId, officeGroupId } = organisationOf(context);
  const made = daysFrom(today, -60);
  // Spread into datasets and forms alike, which ties both to the one app and gives them the same
  // date, 60 days before today.
  const parts = { customAppRef: id('app'), group: [companyGroupId], _ect: made };
  // Everybody in the company group may read, and the office group may write. All datasets and
  // forms share this one object, so changing it in place would change it for all of them.
  const _acl = { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null };
  // The name gives three things: the id, the stored name (deliveries becomes appdeliveries) and
  // the title and fields from datasetsOf. Its type lets only keys of datasetsOf through, so a
  // misspelt dataset does not compile.
  const dataset = (name: keyof ReturnType<typeof datasetsOf>, appearance: object): EntityBase => ({
    _id: id('app dataset', name),
    type: 'dataset',
    allowInventory: true,
    syncOffline: true,
    ...parts,
    _acl,
    name: `app${name}`,
    title: datasetsOf()[name].title,
    appearance,
    slides: [{ _id: id('app dataset', name, 'page'), title: datasetsOf()[name].title, items: datasetsOf()[name].fields }],
  });
  // The target is the dataset that the form fills, and it is a plain string: the compiler does not
  // notice a wrong one, and the form would then point to an id that no dataset has. The form's own
  // name must match what appOf gives to formRef.
  const form = (name: string, title: string, items: object[], target: string): EntityBase => ({
    _id: id('app form', name),
    type: 'customform',
    title,
    language: 'all',
    ...parts,
    _acl,
    datasetfields: { selectedDescription: { _id: id('app dataset', target), name: `app${target}` } },
    slides: [{ _id: id('app form', name, 'page'), title, items }],
  });
  // The delivery form takes the first field apart from the rest to make the product read-only, so
  // product has to stay first in the list. The copy leaves the field itself editable in the
  // dataset.
  const { deliveries, windows } = datasetsOf();
  // Defaults for how a row is shown; what follows the spread wins. Windows replaces the title
  // because its rows have no product. The names are those of the dataset's fields, apart from
  // _ect, the date of the row itself.
  const look = { displayTypes: ['card-list', 'card-grid'], title: ['product'], icon: 'photo' };
  return {
    customapps: [appOf(context), ...othersOf(context)],
    custommodels: [
      dataset('deliveries', { ...look, description: ['_ect', 'place'], status: ['state'] }),
      dataset('range', { ...look, description: ['code'], status: ['kind'] }),
      dataset('windows', { ...look, title: ['what'], description: ['_ect'] }),
    ],
    missiondescriptions: [
      form('delivery', 'Delivery', [{ ...deliveries.fields[0], readonly: true }, ...deliveries.fields.slice(1)], 'deliveries'),
      form('window', 'Window photo', windows.fields, 'windows'),
    ],
    custommodelinstances: rowsOf(context),
  };
};

/**
 * The extras come last and may be left out: spreading undefined adds nothing.
 */
const field = (name: string, title: string, type: string, more?: object) => ({ name, title, type, ...more });

/**
 * A function and not a constant, so each call gives new objects and no two records share their
 * fields. The field names are also the keys of the records in rowsOf; rename them in both places.
 */
const datasetsOf = () => ({
  deliveries: {
    title: 'Deliveries',
    fields: [
      field('product', 'Product', 'text'),
      field('state', 'Is all of it there?', 'selectbuttons', { values: STATES, valuesColor: COLOURS }),
      field('pieces', 'Pieces', 'number', { required: true, min: 1 }),
      field('bestBefore', 'Best before', 'date'),
      field('place', 'Where does it go?', 'selectbuttons', { values: PLACES }),
      field('photo', 'Photo of the boxes', 'photo'),
      field('comment', 'Comment', 'textarea'),
    ],
  },
  range: {
    title: 'What we sell',
    fields: [
      field('product', 'Product', 'text', { filterable: true }),
      field('code', 'Code', 'text', { filterable: true }),
      field('kind', 'Kind', 'text', { filterable: true }),
      field('photo', 'Picture', 'photo'),
    ],
  },
  windows: {
    title: 'Window photos',
    fields: [
      field('what', 'What do we show?', 'text', { required: true }),
      field('photo', 'The whole window', 'photo', { required: true }),
    ],
  },
});

/**
 * Step numbers count from 1, in the order in which flow gets the steps. Without a next, the step
 * leads to the one below it; otherwise is the way out for a "No".
 */
type Step = [type: string, config?: object, next?: number, otherwise?: number];

/** The steps of a flow as the editor stores them. Each leads to the next one, unless it names others by their number. */
function flow(...steps: Step[]) {
  // The index counts from 0 and the numbers from 1, so the following step is at + 2, and the last
  // step gets 0 for "nowhere". The seven steps of the delivery flow give 2, 3, 4, 5, 7, 7, 0.
  const leads = steps.map(([, , next], at) => next ?? (at + 2 <= steps.length ? at + 2 : 0));
  // Both 0 and undefined give an empty list of connections, so a last step and an unused "No" need
  // no special case.
  const output = (node?: number) => ({ connections: node ? [{ node: String(node), output: 'input_1' }] : [] });
  // Each connection is stored at both of its ends, so this finds the steps that lead here. In the
  // delivery flow, step 7 gets nodes 5 and 6 through output_1, and step 6 gets node 4 through
  // output_2.
  const before = (at: number) =>
    steps.flatMap(([, , , otherwise], from) => [
      ...(leads[from] === at + 1 ? [{ node: String(from + 1), input: 'output_1' }] : []),
      ...(otherwise === at + 1 ? [{ node: String(from + 1), input: 'output_2' }] : []),
    ]);
  // The steps stand below each other in the editor; those that follow a "No" stand beside them.
  const places = new Map([[1, { row: 0, column: 0 }]]);
  // One pass in order is enough because a step hands its place on to later ones. A 0 and links
  // back to earlier steps are passed over, so a loop in a flow cannot move what already stands.
  steps.forEach(([, , , otherwise = 0], at) => {
    // A step that no earlier one leads to has no place yet; it falls back to the row of its own
    // index, in the first column.
    const { row, column } = places.get(at + 1) ?? { row: at, column: 0 };
    // Where two ways meet again, the smaller column wins. In the delivery flow, step 5 stands at
    // row 4, column 0 and step 6 at row 4, column 1; both lead to step 7, which returns to column
    // 0 in row 5.
    for (const [next, side] of [
      [leads[at] ?? 0, 0],
      [otherwise, 1],
    ] as const)
      if (next > at) places.set(next, { row: row + 1, column: Math.min(places.get(next)?.column ?? Infinity, column + side) });
  });
  // Read only after the pass above has filled the map, with the same fallback for steps without a
  // place.
  const placeOf = (at: number) => places.get(at + 1) ?? { row: at, column: 0 };
  // The first step has no input. Only openconfirm gets a second output, so an otherwise on another
  // type of step would leave a connection whose start does not exist. Row 4, column 1 becomes 264
  // across and 416 down.
  const nodes = steps.map(([type, config = {}, , otherwise], at) => ({
    id: at + 1,
    name: type,
    class: type,
    html: '',
    typenode: false,
    pos_x: placeOf(at).column * 264,
    pos_y: placeOf(at).row * 104,
    data: { type, title: type.toUpperCase(), config: { type, ...config } },
    inputs: at ? { input_1: { connections: before(at) } } : {},
    outputs: { output_1: output(leads[at]), ...(type === 'openconfirm' && { output_2: output(otherwise) }) },
  }));
  // The nodes are keyed by their number, which the connections repeat as text.
  return { drawflow: { Home: { data: Object.fromEntries(nodes.map((node) => [node.id, node])) } } };
}

/**
 * Sets up small helpers first, then the flows, then the pages that use them. Flows and tiles are
 * plain data: placeholders such as {inputValue} are stored as they stand.
 */
function appOf(context: SeedContext): EntityBase {
  const { id, today, tenant } = context;
  const { stores } = organisationOf(context);
  const brand = brandOf(tenant.edition);
  // In one of the companies, the app has a colour of its own.
  const appColor = tenant.edition === 'quelm' ? '#7A4FB5' : brand.colour;
  // The drawing names take the colour without its hash and in small letters: #7A4FB5 becomes
  // 7a4fb5.
  const colour = appColor.slice(1).toLowerCase();
  // Gives an object to spread into a page or a tile. On the store page it narrows single tiles:
  // the page is for sellers too, but tiles that spread leaders name only the other two roles.
  const roles = (...jobs: Job[]) => ({ aclRolesRef: jobs.map((job) => id('role', job)) });
  const leaders = roles('store', 'region');
  const picture = (kind: DrawingKind, word: string) => ({
    photo: fileAddress(tenant._id, `${drawingName(kind, colour, word)}.jpg`),
  });
  // Must give the same id and name as the dataset made in seed, since tiles, queries and save
  // steps find their dataset by them.
  const customModel = (name: keyof ReturnType<typeof datasetsOf>) => ({
    customModel: { _id: id('app dataset', name), name: `app${name}`, title: datasetsOf()[name].title },
  });
  // Takes any string, so check it against the names given to form in seed: delivery and window.
  const formRef = (name: string) => ({ formRef: id('app form', name), showSaveAsFooter: true });
  // Looks for the product in the range whose code is exactly the input. The delivery and the price
  // flow share it, each straight after its openscan step.
  const scanned = {
    ...customModel('range'),
    query: {
      advancedFilters: [
        [
          {
            fieldname: 'code',
            fieldfiltername: 'code',
            type: 'filtertext',
            originalFieldType: 'text',
            values: [{ operator: 'is', value: '{inputValue}' }],
          },
        ],
      ],
    },
  };
  // The id comes from the name alone, not from the page, so names must differ across the whole
  // app. That is why the same list is called deliveries on one page and all deliveries on another.
  const tile = (name: string, type: string, title: string, more: object) => ({ _id: id('app tile', name), type, title, ...more });
  const small = { layout: 'layout6x3', iconColor: 'app-color', iconBackgroundColor: 'app-color-10' };
  const newest = { sorts: [{ colId: '_ect', sort: 'desc' }] };
  // Begins with a row chosen from a list, not with a click, and its save step has no forceCreate,
  // unlike the flows for new records. The question names no way for "No", so that output stays
  // unconnected.
  const received = flow(
    ['itemselect'],
    ['openconfirm', { title: 'Has it changed?', text: '{inputValue}', icon: 'truck' }],
    ['openform', { ...formRef('delivery'), title: 'Delivery', saveText: 'Save the delivery' }],
    ['savetodb', customModel('deliveries')],
  );
  // Step 4 splits: 5 for "Yes", 6 for "No". Both forms name 7, or the first would run on into the
  // second. These numbers are positions, so a step put in before them means counting again.
  const delivery = flow(
    ['click'],
    ['openscan'],
    ['fetchdata', scanned],
    ['openconfirm', { title: 'Is it complete?', text: '{inputValue}', icon: 'truck' }, 5, 6],
    ['openform', { ...formRef('delivery'), title: 'Delivery', saveText: 'Save the delivery' }, 7],
    ['openform', { ...formRef('delivery'), title: 'What is missing?', saveText: 'Save the delivery' }, 7],
    ['savetodb', { ...customModel('deliveries'), forceCreate: true }],
  );
  const photo = flow(
    ['click'],
    ['openform', { ...formRef('window'), title: 'Window photo', saveText: 'Save the photo' }],
    ['savetodb', { ...customModel('windows'), forceCreate: true }],
  );
  // The same scan and search as for a delivery, but it ends with a message and saves nothing.
  const price = flow(
    ['click'],
    ['openscan'],
    ['fetchdata', scanned],
    ['openalert', { title: 'This is', text: '{inputValue}', icon: 'tag' }],
  );
  // Two tiles share this flow, one for stores and one for regions. Only the phone number is filled
  // in here; {inputValue} has no dollar sign and stays in the text.
  const help = flow(
    ['click'],
    ['openactionsheet', { title: 'What is wrong?', values: TROUBLES }],
    ['openalert', { title: 'We are there for you', text: `{inputValue}: call ${brand.phone(0)}, every day from 8 to 20.` }],
  );
  const desk = `<h3>Help desk</h3><p><a href="tel:${brand.phone(0)}">${brand.phone(0)}</a>, every day from 8 to 20.</p>`;
  // Opens the page of the same id among modalPages; it is not one of the ordinary pages.
  const supplies = flow(['click'], ['openmodal', { pageRef: id('app page', 'supplies') }]);
  // These words must equal the tabs listed on the store page.
  const [onToday, team] = [{ tab: 'Today' }, { tab: 'Team' }];
  const ofType = { field: 'type', operator: { _id: 'eq' }, value: 'mission' };
  // The null also lets in missions that nobody owns yet. Of the two filters in the missions tile,
  // only the one for booked missions uses this; the one for missions without a status asks for no
  // owner.
  const mine = { field: 'ownerRef', operator: { _id: 'inq' }, value: ['#sessionUserId#', null] };

  // The chart of pieces reads appdeliveries, the name that seed gives to the deliveries dataset.
  // It groups by day in the brand's time zone; without that, MongoDB would cut the days at
  // midnight UTC. The tile for the week needs the dashboard called monday, which the dashboards
  // seed makes.
  return {
    _id: id('app'),
    title: 'My store',
    isActive: true,
    customizeUI: true,
    appColor,
    appIcon: { _downloadURL: fileAddress(tenant._id, `${drawingName('logo', colour, tenant.name)}.png`), _filename: 'app.png' },
    _ect: daysFrom(today, -60),
    _lmt: daysFrom(today, -3),
    pages: [
      {
        _id: id('app page', 'store'),
        text: 'My store',
        icon: 'store',
        tabs: ['Today', 'Team'],
        ...roles('store', 'seller', 'region'),
        tiles: [
          tile('delivery', 'dataset', 'Delivery', {
            ...onToday,
            ...customModel('deliveries'),
            forceAsTile: true,
            layout: 'layout6x6',
            ...picture('delivery', 'boxes'),
            flow: delivery,
          }),
          tile('window', 'dataset', 'Window photo', {
            ...onToday,
            ...customModel('windows'),
            forceAsTile: true,
            layout: 'layout6x6',
            ...picture('display', 'window'),
            flow: photo,
          }),
          tile('price', 'dataset', 'Price labels', {
            ...onToday,
            ...customModel('range'),
            forceAsTile: true,
            ...small,
            icon: 'tag',
            flow: price,
          }),
          tile('supplies', 'text', 'Supplies', {
            ...onToday,
            forceAsTile: true,
            ...small,
            icon: 'cart',
            ...leaders,
            flow: supplies,
          }),
          tile('pieces', 'chart', 'Pieces received', {
            ...onToday,
            ...leaders,
            chartDefinition: {
              _id: id('app chart'),
              title: 'Pieces received',
              collectionName: 'appdeliveries',
              showAs: 'chart',
              type: 'column',
              groupByDate: true,
              dateField: '_ect',
              timescale: 'last7days',
              customDateGrouping: 'day',
              showValues: true,
              aggregateOptions: [
                {
                  $group: {
                    _id: { $dateToString: { date: '$_ect', format: '%Y-%m-%d', timezone: brand.timezone } },
                    value: { $sum: '$pieces' },
                    keys: { $addToSet: '$_id' },
                  },
                },
              ],
            },
          }),
          tile('deliveries', 'dataset', 'Deliveries', {
            ...onToday,
            ...customModel('deliveries'),
            ...newest,
            isFramed: true,
            flow: received,
          }),
          tile('works', 'dataset', 'Open works', {
            ...onToday,
            ...openWorks(context),
            isFramed: true,
            showSearch: true,
            showFilters: true,
            showCreate: true,
            editable: true,
          }),
          tile('missions', 'grid', 'My open missions', {
            ...onToday,
            collectionName: 'missions',
            isFramed: true,
            sorts: [{ colId: 'duedate', sort: 'asc' }],
            filters: [
              [ofType, { field: 'status', operator: { _id: 'inq' }, value: ['booked'] }, mine],
              [ofType, { field: 'status', operator: { _id: 'inq' }, value: [null] }],
            ],
          }),
          tile('word', 'text', 'Good to know', {
            text: '<h3>Good to know</h3><p>The van comes between <b>8 and 10</b>. Whoever opens the door signs for it.</p>',
            ...onToday,
          }),
          tile('ours', 'entity', 'Our store', {
            ...team,
            collectionName: 'locations',
            entityId: stores[0]?._id,
            layout: 'layout6x3',
            icon: 'store',
            ...leaders,
          }),
          tile('handbook', 'url', 'House rules', {
            ...team,
            url: fileAddress(tenant._id, 'demo-handbook.pdf'),
            layout: 'layout6x3',
            icon: 'file-pdf',
            ...leaders,
          }),
          tile('windows', 'dataset', 'My window photos', {
            ...team,
            ...customModel('windows'),
            ...newest,
            isFramed: true,
            limitByCreator: true,
          }),
          tile('contacts', 'CONTACTS', 'Contacts', team),
          tile('who helps', 'text', 'Help desk', { ...team, text: desk }),
          tile('help', 'button', 'Something is wrong', { icon: 'help', flow: help }),
        ],
      },
      {
        _id: id('app page', 'deliveries'),
        text: 'Deliveries',
        icon: 'truck',
        ...leaders,
        tiles: [
          tile('all deliveries', 'dataset', 'Deliveries', {
            ...customModel('deliveries'),
            ...newest,
            showSearch: true,
            showFilters: true,
            showCreate: true,
            flow: received,
          }),
        ],
      },
      {
        _id: id('app page', 'region'),
        text: 'My region',
        icon: 'chart',
        ...roles('region'),
        tiles: [
          tile('week', 'entity', 'This week', {
            collectionName: 'dashboards',
            entityId: id('dashboard', 'monday'),
            showFirstKpi: true,
          }),
          tile('stores', 'page', 'All stores', { page: { name: 'locations' }, ...small, icon: 'stores' }),
          tile('people', 'page', 'All people', { page: { name: 'users' }, ...small, icon: 'users' }),
        ],
      },
    ],
    topPages: [
      {
        _id: id('app page', 'help'),
        type: 'navbar',
        side: 'left',
        text: 'Who helps?',
        icon: 'help',
        // Only for those who lead a region: stores find these tiles below their team.
        ...roles('region'),
        tiles: [
          tile('desk', 'text', 'Help desk', { text: desk }),
          tile('trouble', 'button', 'Something is wrong', { icon: 'help', flow: help }),
        ],
      },
      {
        _id: id('app page', 'price'),
        type: 'navbar',
        side: 'right',
        text: 'Price labels',
        icon: 'tag',
        ...roles('region'),
        flow: price,
      },
    ],
    modalPages: [
      {
        _id: id('app page', 'supplies'),
        type: 'modal',
        text: 'Supplies',
        icon: 'cart',
        tiles: [
          tile('bags', 'text', 'Bags', {
            text: '<h3>Bags, till rolls, cleaning</h3><p>They come with the Thursday delivery. Write what you need on the list at the till.</p>',
          }),
        ],
      },
      {
        _id: id('app page', 'contact'),
        type: 'modal',
        text: 'Contacts',
        icon: 'contact',
        enterAnimation: 'slideYEnterAnimation',
        leaveAnimation: 'slideYLeaveAnimation',
        tiles: [tile('people to call', 'CONTACTS', 'Contacts', {})],
      },
    ],
  };
}

/** An app that is still being built, and a template for new ones. */
function othersOf({ id, today }: SeedContext): EntityBase[] {
  // A page with a single tile, whose words serve as id, title and text.
  const text = (words: string) => [{ _id: id('app tile', words), type: 'text', title: words, text: `<p>${words}</p>` }];
  // The title makes the ids of app, page and tile, so a new title means a new app. Dates and pages
  // come after the extras and cannot be replaced by them.
  const app = (title: string, more: object): EntityBase => ({
    _id: id('app', title),
    title,
    ...more,
    _ect: daysFrom(today, -40),
    _lmt: daysFrom(today, -2),
    pages: [{ _id: id('app page', title), text: title, icon: 'store', tiles: text(title) }],
  });
  return [
    app('Stocktaking', { isActive: false }),
    ...['A day in the store', 'A fair'].map((title) => app(title, { isTemplate: true, isActive: false })),
  ];
}

/**
 * Rows of all three datasets go into one collection; custommodelRef tells them apart.
 */
function rowsOf(context: SeedContext): EntityBase[] {
  const { id, today, tenant } = context;
  const { people, companyGroupId, officeGroupId } = organisationOf(context);
  const products = productsOf(tenant);
  // One set of dice serves all deliveries in turn. If it draws from a running sequence, adding or
  // moving a draw changes the rows that follow.
  const dice = new Dice(`${tenant.domain}/deliveries`);
  // Needs at least two people, because the window photos go to the first two by index.
  const team = people.filter(({ job }) => job === 'store' || job === 'seller');
  // The index is part of the id and must be unique within its dataset. The date and the rights
  // stand after the record, so a field of the same name could not replace them.
  const row = (dataset: string, at: number, creator: string | null, record: object, _ect: Date): EntityBase => ({
    _id: id('app row', dataset, at),
    custommodelRef: id('app dataset', dataset),
    ...record,
    _ect,
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator },
  });
  // The name of the product is the first entry of the tuple; only the second and third, shape and
  // colour, choose the drawing.
  const photoOf = ([, shape, colour]: (typeof products)[number]['good']) =>
    fileAddress(tenant._id, `${drawingName('product', shape, colour)}.jpg`);
  const deliveries = Array.from({ length: ROWS }, (_, at) => {
    const { good } = dice.pick(products);
    // Drawn once and compared twice below, so that the shares add up: under 0.8 is Complete, from
    // there to 0.93 Missing, the rest Damaged. A roll of 0.85 gives Missing.
    const roll = dice.roll();
    const details = {
      product: good[0],
      photo: photoOf(good),
      pieces: Math.round(dice.between(4, 48)),
      place: dice.pick(PLACES),
      state: STATES[roll < 0.8 ? 0 : roll < 0.93 ? 1 : 2],
      bestBefore: daysFrom(today, Math.round(dice.between(10, 400)), 0),
    };
    // Eight rows share a day, and the last argument falls from 50 to 8 in steps of 6. Row 0
    // belongs to today, row 8 to yesterday, and row 149 to 18 days ago, so the chart of the last
    // seven days has something to show.
    return row('deliveries', at, dice.pick(team)._id, details, daysAgo(today, Math.floor(at / 8), 8, 50 - (at % 8) * 6));
  });
  // Has fewer rows when there are fewer products. The reference is stored as code, the field that
  // a scan searches, and nobody is named as creator.
  const range = products.slice(0, ROWS).map(({ kind, reference, good }, at) => {
    const details = { product: good[0], code: reference, kind, photo: photoOf(good) };
    return row('range', at, null, details, daysFrom(today, -200));
  });
  const windows = ['Oak leaves and lights', 'Everything for tea', 'Gifts under ten'].map((what, at) => {
    const photo = fileAddress(
      tenant._id,
      `${drawingName('display', brandOf(tenant.edition).colour.slice(1).toLowerCase(), `w${at}`)}.jpg`,
    );
    // The photos are 2, 9 and 16 days old and go to the first, the second and again the first
    // person of the team, so the list limited to one's own photos differs between them.
    return row('windows', at, team[at % 2]!._id, { what, photo }, daysAgo(today, 7 * at + 2, 11));
  });
  return [...deliveries, ...range, ...windows];
}
