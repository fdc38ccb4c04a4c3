/** Records of every kind that lists show, in all states that occur: complete, half empty, with far too long texts, in other scripts. */
const inHours = (hours: number): string => new Date(Date.now() + hours * 3_600_000).toISOString();

/**
 * Encoding is needed because a raw `#` in a colour would end the data URL early: `"#fff"` becomes
 * `%22%23fff%22`. The `#.png` is added after the encoding and so stays a real fragment. The
 * browser leaves it out when it decodes the picture, while the string as a whole still ends in
 * `.png`. Shapes have to fit a square of 40 by 40 units, as whatever lies beyond is cut off.
 */
const drawing = (shapes: string): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40">${shapes}</svg>`)}#.png`;
/**
 * Later shapes cover earlier ones, so the order matters: ground, back of the hair, skin, coat, and
 * then the fringe over the forehead. The skin circle reaches from x 11 to 29 and the hair behind
 * it from 8 to 32, which leaves 3 units of hair at each side. The coat peaks at y 42 - 13 = 29,
 * just where the circle ends (20 + 9), so head and body touch. The arguments go into the
 * attributes as they are and must be plain colour values without quotes.
 */
const face = (ground: string, skin: string, hair: string, coat: string): string =>
  drawing(
    `<path fill="${ground}" d="M0 0h40v40H0z"/><path fill="${hair}" d="M8 22a12 14 0 0 1 24 0v6H8z"/>` +
      `<circle cx="20" cy="20" r="9" fill="${skin}"/><path fill="${coat}" d="M4 42a16 13 0 0 1 32 0"/><path fill="${hair}" d="M10 17a10 9 0 0 1 20 0q-9 1-12-4-2 4-8 4"/>`,
  );
/**
 * Built once while the module loads; a store, a file and a photo below share the same string. The
 * white window and door come last in the markup, since the wall and the awning would otherwise
 * cover them.
 */
const shop = drawing(
  '<path fill="#c9d8ff" d="M0 0h40v40H0z"/><path fill="#f1c9a5" d="M4 16h32v20H4z"/><path fill="#7577ff" d="M2 10h36v4a4 4 0 0 1-36 0z"/><path fill="#fff" d="M8 20h10v10H8zM23 20h8v16h-8z"/>',
);
/**
 * Used for a product, a batch and a photo. The holes have to follow the lower band, which spans y
 * 24 to 32: with a radius of 2 around y 28 and 27 they stay inside it.
 */
const cheese = drawing(
  '<path fill="#fff3dc" d="M0 0h40v40H0z"/><path fill="#f5b642" d="M6 24 26 10q8 4 8 14z"/><path fill="#e8992c" d="M6 24h28v8H6z"/><circle cx="14" cy="28" r="2" fill="#c97a16"/><circle cx="26" cy="27" r="2" fill="#c97a16"/>',
);
/**
 * Serves as a product's image and as the photo of a machine in the own dataset. The label is 12
 * units wide on a body of 16 (x 12 to 28), so 2 units of blue remain visible on both sides.
 */
const bottle = drawing(
  '<path fill="#e4ecff" d="M0 0h40v40H0z"/><path fill="#276ef1" d="M17 6h6v8q5 3 5 8v12H12V22q0-5 5-8z"/><path fill="#fff" d="M14 24h12v6H14z"/>',
);

/**
 * Her `_id` has to stay equal to the user id that the rows page puts into its session, which makes
 * her the signed-in user. The chats follow from that: she is in `users` of each, but never in
 * `others`. Many rows hold this very object and not a copy, so code that changes it in one row
 * changes it in the others, too.
 */
const margaux = {
  _id: 'u1',
  firstName: 'Margaux',
  lastName: 'Delorme',
  email: 'margaux@marigold.example',
  imageData: face('#ffe3ef', '#8d5a3a', '#2b1a12', '#fc459e'),
};
/**
 * The second person with a picture. He owns missions both in the list and on the board, and is the
 * other side of the chat that is online with unread messages.
 */
const hugo = {
  _id: 'u2',
  firstName: 'Hugo',
  lastName: 'Arnaud',
  email: 'hugo@marigold.example',
  imageData: face('#dff3e7', '#f0c29c', '#9b9ba3', '#3aa76d'),
};
/**
 * Has no `imageData`, so every row with her has to manage without a portrait: a finished mission,
 * a chat and a group of users.
 */
const samira = { _id: 'u3', firstName: 'Samira', lastName: 'Belkacem', email: 'samira@marigold.example' };
/**
 * Arabic names put right-to-left text into rows that may themselves run left to right. There is no
 * picture here either, and the people list adds `aclRole: null`, so that row has neither a
 * portrait nor a role.
 */
const omar = { _id: 'u4', firstName: 'عمر', lastName: 'الفاسي', email: 'omar@marigold.example' };

/**
 * Missions that carry a `locationRef` beside this object repeat its `_id`, so change `s1` in all
 * of these places together. The store lists spread it into new objects; the picture, distance and
 * figures added there do not reach the missions.
 */
const lyon = { _id: 's1', title: 'Lyon Part-Dieu', address: '17 Rue du Docteur Bouchut, 69003 Lyon' };
/**
 * Also stands in the map and tag lists just as it is. Over the map it has neither `distance` nor
 * `kpiData`, next to a Lyon row that has both.
 */
const grenoble = { _id: 's2', title: 'Grenoble Centre', address: '5 Place Grenette, 38000 Grenoble' };

/**
 * With 128 characters it is far longer than a one-line title. It has normal spaces, so it can
 * wrap; the long e-mail address of `u5` covers text without any space. It stands in for titles, a
 * chat message and a notification body, and one product wraps it in quotation marks.
 */
const LONG =
  'Check that every price label of the new spring collection is where the plan wants it, and take a photo of those that are missing';
/**
 * Must appear on the page letter by letter. Were it parsed as HTML, the image `x` would fail to
 * load and its handler would set the document title to 1, which is easy to notice. The image
 * matters because a script element inserted through `innerHTML` does not run.
 */
const HOSTILE = '<img src=x onerror="document.title=1">"><script>alert(1)</script>';

/**
 * One heading with its list on the rows page. Several sections may share an `entityType`, as the
 * two mission lists do, and differ only in rows and settings.
 */
export interface RowSection {
  title: string;
  /**
   * Applies to all rows of the section. An `entityType` inside a row, as the notifications have,
   * is ordinary data of that record and does not replace this one.
   */
  entityType: string;
  /**
   * The kinds have no fields in common, so the type stays open. The compiler therefore does not
   * notice a misspelt field; the row just shows up without that value.
   */
  rows: Record<string, unknown>[];
  /**
   * Handed to each row's element after the defaults, so a key given here wins, such as
   * `displayType` over `card-list`. Without settings the defaults stay.
   */
  settings?: Record<string, unknown>;
}

/**
 * Makes one icon entry for the `icons` setting of the comments. Its values are functions, so
 * whoever reads them has to call them: `count('heart', 3, 'danger')` answers `text()` with 3 and
 * `color()` with `danger`.
 */
const count = (icon: string, number: number, color?: string) => ({
  icon: () => icon,
  // Zero turns into an empty text, so an icon without a count shows no 0.
  text: () => number || '',
  // Gives undefined when no colour was passed, as for the comment icon.
  color: () => color,
  // Can be called like a real action, but changes nothing, so the numbers stay as given.
  handler: () => undefined,
});

/**
 * The page shows the sections in this order. The list is evaluated while the module loads, so the
 * helpers and people it uses have to be declared above it. Dates are counted from that moment: the
 * first mission began 30 hours ago and is due in 6, whatever the day, and a reload moves them
 * along. Missing fields and fields set to null are separate cases: `m6` has `description: null`,
 * `offline_7` has none at all. Keep both when editing.
 */
export const sections: RowSection[] = [
  {
    title: 'Missions',
    entityType: 'missions',
    rows: [
      {
        _id: 'm1',
        title: 'Summer window display',
        type: 'mission',
        status: 'booked',
        validFrom: inHours(-30),
        duedate: inHours(6),
        location: lyon,
        locationRef: 's1',
        owner: margaux,
        progress: { value: 60 },
        uniqueKeySuffix: 12,
        description: { processIcon: 'image', color: '#7577ff', uniqueKeyPrefix: 'WIN' },
      },
      {
        _id: 'm2',
        title: 'Price labels, aisle 4',
        type: 'mission',
        _ect: inHours(-5),
        location: lyon,
        locationRef: 's1',
        vip: true,
        priority: 2,
        description: { processIcon: 'tag', color: '#fcae49' },
      },
      {
        _id: 'm3',
        title: 'Weekly cold-chain check',
        type: 'mission',
        status: 'scheduled',
        validFrom: inHours(40),
        location: grenoble,
        owner: hugo,
        description: { processIcon: 'alarm', color: '#276ef1' },
      },
      {
        _id: 'm4',
        title: 'Shelf share: coffee',
        type: 'mission',
        status: 'finished',
        validated: true,
        finishedDate: inHours(-60),
        location: grenoble,
        owner: samira,
        progress: { value: 100 },
        description: { processIcon: 'product', color: '#3aa76d' },
      },
      {
        _id: 'm5',
        title: 'Opening checklist',
        type: 'mission',
        status: 'finished',
        validated: false,
        finishedDate: inHours(-80),
        location: lyon,
        description: { processIcon: 'todo' },
      },
      {
        _id: 'm6',
        title: LONG,
        _ect: inHours(-300),
        address: 'Anywhere between Lyon and Saint-Étienne, wherever there is a shop',
        description: null,
      },
      {
        _id: 'offline_7',
        title: 'Repair request',
        type: 'service',
        status: 'pending',
        location: null,
        owner: null,
        progress: null,
      },
    ],
  },
  {
    title: 'Stores',
    entityType: 'locations',
    rows: [
      { ...lyon, imageData: shop, type: { title: 'Flagship' }, vip: true, distance: 0.84 },
      { ...grenoble, type: { title: 'City centre' }, distance: 107 },
      { _id: 's3', title: 'Annecy Courier' },
      { _id: 's4', title: '東京・銀座', address: '東京都中央区銀座4丁目', type: null },
    ],
  },
  {
    title: 'People',
    entityType: 'users',
    rows: [
      { ...margaux, aclRole: { title: 'Store manager' } },
      { ...hugo, aclRole: { title: 'Area manager' } },
      { ...samira, aclRole: { title: 'Seller' } },
      { ...omar, aclRole: null },
      { _id: 'u5', email: 'somebody.who.never.told.their.name@marigold.example' },
      { _id: 'u6', firstName: HOSTILE, lastName: '&lt;b&gt;', imageData: 'javascript:alert(1)' },
    ],
  },
  {
    title: 'Products',
    entityType: 'products',
    rows: [
      { _id: 'p1', title: 'Comté, 12 months, 200 g', reference: '2901234500176', price: 4.9, image: { _downloadURL: cheese } },
      {
        _id: 'p2',
        title: 'Sparkling water 1 l',
        reference: '2901234500299',
        price: 0.85,
        image: { _downloadURL: bottle },
        outofstock: true,
      },
      { _id: 'p3', title: 'Tea' },
      { _id: 'p4', title: `Gift box “${LONG}”`, reference: '2901234500381' },
    ],
  },
  {
    title: 'Batches on the shelf',
    entityType: 'productbatch',
    rows: [
      {
        _id: 'b1',
        date: inHours(20),
        aisle: { withdrawalDelay: 2, markdownDelay: 5 },
        product: { title: 'Tomme de Savoie 250 g', reference: '290123450', image: { _downloadURL: cheese } },
      },
      { _id: 'b2', date: inHours(90), aisle: { withdrawalDelay: 2, markdownDelay: 5 }, product: { title: 'Comté, 12 months' } },
      { _id: 'b3', productTitle: 'Fresh pasta' },
    ],
  },
  {
    title: 'Files',
    entityType: 'files',
    rows: [
      {
        _id: 'f1',
        _filename: 'Planogram spring.pdf',
        size: 2_400_000,
        _lmt: inHours(-200),
        _downloadURL: 'https://files.example/planogram.pdf',
      },
      { _id: 'f2', _filename: 'Window.png', size: 840_000, _lmt: inHours(-20), _downloadURL: shop },
      { _id: 'f3', _filename: 'Sales by week.xlsx', size: 92_000, _downloadURL: 'https://files.example/sales.xlsx' },
      { _id: 'f4', _filename: 'no ending' },
    ],
  },
  {
    title: 'Contacts',
    entityType: 'contacts',
    rows: [
      { _id: 'c1', firstName: 'Jeanne', lastName: 'Arnoux', company: 'Boulangerie Arnoux', telephone: '+33 4 72 00 11 22' },
      { _id: 'c2', firstName: 'Marc', lastName: 'Delaunay', company: 'Froid Service' },
      { _id: 'c3', firstName: 'Zoë', lastName: 'Ng' },
    ],
  },
  {
    title: 'Tasks and events',
    entityType: 'memolist',
    rows: [
      { _id: ['Opening'], done: 3, total: 5, users: [margaux, hugo] },
      { _id: ['Summer sale'], done: 4, total: 7, users: [margaux, hugo, samira, omar, { firstName: 'Ana', lastName: 'Costa' }] },
      { _id: ['🧹'], users: null },
    ],
  },
  {
    title: 'Events',
    entityType: 'calendarEvents',
    rows: [
      {
        _id: 'e1',
        title: 'Tasting with the dairy',
        startDate: inHours(30),
        endDate: inHours(32),
        address: 'Lyon Part-Dieu',
        participantStatus: 'join',
      },
      { _id: 'e2', title: 'Stocktaking', startDate: inHours(50), endDate: inHours(80), allDay: true },
    ],
  },
  {
    title: 'Comments',
    entityType: 'feedsComments',
    rows: [
      {
        _id: 'k1',
        user: margaux,
        text: 'The garland comes with **Tuesday’s** delivery.\nSee https://marigold.example/plan',
        date: inHours(-2),
      },
      { _id: 'k2', user: omar, text: 'شكرا جزيلا 👍', date: inHours(-1), userLanguage: 'ar' },
      { _id: 'k3', user: { firstName: '<b>Mia</b>', lastName: 'Ho' }, text: HOSTILE, date: inHours(-0.2) },
    ],
    settings: { icons: [count('heart', 3, 'danger'), count('comment', 1)] },
  },
  {
    title: 'Chats',
    entityType: 'channel',
    rows: [
      {
        _id: 'h1',
        others: [hugo],
        users: [margaux, hugo],
        isOnline: true,
        lastMessage: 'Can you take the late shift on Friday?',
        lastMessageDate: inHours(-0.1),
        lastMessageAlternate: true,
        unreads: 2,
      },
      { _id: 'h2', others: [samira], users: [margaux, samira], lastMessage: LONG, lastMessageDate: inHours(-26) },
      {
        _id: 'h3',
        others: [omar],
        users: [margaux, omar],
        lastMessageExtraParams: { type: 'photo' },
        lastMessageDate: inHours(-50),
      },
    ],
  },
  {
    title: 'Rows of an own dataset',
    entityType: 'custommodelinstances',
    rows: [
      {
        _id: 'd1',
        machine: 'Coffee machine 3',
        state: 'Broken',
        where: { title: 'Grenoble Centre' },
        since: inHours(-100),
        photo: bottle,
      },
      { _id: 'd2', machine: 'Oven', state: 'Works', where: { title: 'Lyon Part-Dieu' }, since: inHours(-3000) },
      { _id: 'd3' },
    ],
    settings: {
      customModel: {
        _id: 'machines',
        appearance: { title: 'machine', description: ['where', 'since'], status: 'state', background: 'photo' },
        formFields: [
          { name: 'machine', type: 'text' },
          { name: 'where', type: 'location' },
          { name: 'since', type: 'date' },
          { name: 'state', type: 'select' },
        ],
      },
    },
  },
  {
    title: 'Stores over a map',
    entityType: 'locations',
    rows: [
      {
        ...lyon,
        distance: 0.84,
        kpiData: [
          { category: 'revenue', value: 48210, variation: 12.345, extraSymbol: ' €' },
          { category: 'visits', value: 1204, variation: -3 },
          { category: 'score', value: 92, extraSymbol: ' %' },
        ],
      },
      grenoble,
    ],
    settings: { displayType: 'card-map' },
  },
  {
    title: 'Chosen values',
    entityType: 'locations',
    rows: [lyon, grenoble, { _id: 's5', title: LONG }],
    settings: { displayType: 'card-tag', clearable: true },
  },
  {
    title: 'Forms to start a request with',
    entityType: 'missiondescriptions',
    rows: [
      { _id: 'r1', title: 'Repair request', processIcon: 'settings', color: '#d44333', text: 'For everything that is broken' },
      { _id: 'r2', title: LONG, processIcon: null },
    ],
    settings: { displayType: 'card-list-color' },
  },
  {
    title: 'Lessons',
    entityType: 'lessons',
    rows: [
      { _id: 'l1', title: 'What goes where', lessonType: 'document', points: 10 },
      { _id: 'l2', title: 'Play against a colleague', lessonType: 'battlequiz', points: 100, locked: true },
    ],
  },
  {
    title: 'Missions on a board',
    entityType: 'missions',
    rows: [
      { _id: 'm8', title: 'Summer window display', owner: margaux, uniqueKeySuffix: 12, description: { uniqueKeyPrefix: 'WIN' } },
      { _id: 'm9', title: LONG, owner: hugo },
    ],
    settings: { displayType: 'card-kanban' },
  },
  {
    title: 'Photos',
    entityType: 'photos',
    rows: [
      {
        _id: 'i1',
        value: shop,
        fieldTitle: 'The window from outside',
        user: margaux,
        location: lyon,
        date: inHours(-3),
        validated: true,
      },
      { _id: 'i2', value: cheese, title: 'Counter', flagged: true, tags: ['dairy', 'promotion'] },
      { _id: 'i3' },
    ],
    settings: { displayType: 'card-media' },
  },
  {
    title: 'Notifications',
    entityType: 'notifications',
    rows: [
      { _id: 'n1', title: 'Mission validated', body: 'Summer window display', entityType: 'missions', _ect: inHours(-0.1) },
      { _id: 'n2', title: 'News', body: LONG, entityType: 'feeds', _ect: inHours(-50), isViewedByMe: true },
    ],
    settings: { displayType: 'card-notification' },
  },
  {
    title: 'Records without a rule of their own',
    entityType: 'anything',
    rows: [
      { _id: '64f0c0ffee00000000000001', title: null, tags: null, description: null, icon: null },
      {
        _id: 'x2',
        name: HOSTILE,
        description: '<p>Written in an <b>editor</b></p>',
        tags: ['spring', 'window', 'garland', 'fourth'],
      },
    ],
  },
];
