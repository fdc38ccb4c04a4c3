/** The pictures for empty lists and pages, by what is missing there. `tools/empty-states.mjs` draws them. */
import { COLLECTION_RULES } from '@contract/collections';

/**
 * Split at runs of white space, so line breaks and indentation may be placed freely. The text must
 * begin and end with a name: a blank at either end would add an empty one.
 */
const PICTURES = `activity aisles allowcamera allstores analytics archived availablestores barcode barcodelong battle calendar
  campaign category chart chat check contact courses createannouncement createmission createpoll createrequest customformfield
  custommodels dashboard database error feed fielduser file filter folder generic_chart goto group hierarchy hq inbox incentives
  inventory kanban leaderboard location locationtypes magic-link map mission nodata note notification offline oneoff page
  paperplane password payments pdfauditexport pdfclassic pdfcontract pdfphotoreport photo photosplaceholder plans podium poll questions
  recurring reject request requestraised role score scoring security selectedstores storemanager subscription tag team template
  todo translations user userranks videocall welcomeuser wiki`.split(/\s+/);

/** Other names for these pictures. The pictures of collections are named in `COLLECTION_RULES`. */
const ALIASES: Record<string, string> = {
  aclRoles: 'role',
  badges: 'score',
  campaigns: 'campaign',
  documents: 'file',
  form: 'customformfield',
  lessons: 'courses',
  liveshoppings: 'videocall',
  productbatch: 'inventory',
  task: 'todo',
  todos: 'todo',
  users: 'user',
  waitlistZuvexaVisits: 'user',
  wikis: 'wiki',
};

/**
 * Later spreads win: a picture named by a collection replaces an alias, and an alias replaces a
 * plain name. 'campaign' leads to itself and 'documents' to 'file', unless a collection of that
 * name has its own picture. Collections without a picture add no entry, so what stands there
 * before is kept.
 */
export const emptyStatePictures: Readonly<Record<string, string>> = {
  ...Object.fromEntries(PICTURES.map((name) => [name, name])),
  ...ALIASES,
  ...Object.fromEntries([...COLLECTION_RULES].flatMap(([name, { picture }]) => (picture ? [[name, picture]] : []))),
};
