/** Which picture stands for which kind of emptiness. `tools/empty-states.mjs` draws them. */
const PICTURES = `activity aisles allowcamera allstores analytics archived availablestores barcode barcodelong battle calendar
  campaign category chart chat check contact courses createannouncement createmission createpoll createrequest customformfield
  custommodels dashboard database error feed fielduser file filter folder generic_chart goto group hierarchy hq inbox incentives
  inventory kanban leaderboard location locationtypes magic-link map mission nodata note notification offline oneoff page
  paperplane password payments pdfauditexport pdfclassic pdfcontract pdfphotoreport photo photosplaceholder plans poll questions
  recurring reject request requestraised role score scoring security selectedstores storemanager subscription tag team template
  todo translations user videocall welcomeuser wiki`.split(/\s+/);

/** Collections whose name is not that of their picture. */
const COLLECTIONS: Record<string, string> = {
  aclRoles: 'role',
  calendarEvents: 'calendar',
  campaigns: 'campaign',
  channels: 'chat',
  contacts: 'contact',
  custommodelinstances: 'custommodels',
  dashboards: 'dashboard',
  documents: 'file',
  feeds: 'feed',
  files: 'file',
  folders: 'folder',
  groups: 'group',
  locations: 'location',
  missiondescriptions: 'template',
  missions: 'mission',
  notes: 'note',
  notifications: 'notification',
  photos: 'photo',
  products: 'inventory',
  tags: 'tag',
  todos: 'todo',
  users: 'user',
  wikis: 'wiki',
};

export const emptyStatePictures: Readonly<Record<string, string>> = {
  ...Object.fromEntries(PICTURES.map((name) => [name, name])),
  ...COLLECTIONS,
};
