/** The jobs in a demo tenant, and what each of them may do in the client. */

// prettier-ignore
export const PERMISSIONS: Record<string, string> = {
  admin: 'Sees and changes everything of the tenant',
  clientadmin: 'Runs the tenant: people, stores, settings',
  creator: 'Makes campaigns and forms',
  manager: 'Leads several stores',
  store: 'Works in a store',
  storemanager: 'Leads a store',
  team: 'Opens the app, so everybody needs it: campaigns, missions and stores',
  academy: 'Opens the learning app: courses, questions and battles',
  quelm_admin: 'Runs courses and their results',
  quelm_manager: 'Follows the courses of the own team',
  quelm_calendar: 'Sees the calendar of the news',
  newscreator: 'Writes news',
  newspublisher: 'Publishes and shares news',
  eventcreator: 'Makes events',
  socialsharing: 'Shares news on social networks',
  todo: 'Gets action plans',
  score: 'Sees scores',
  visit: 'Makes store visits',
  service: 'Raises and answers requests',
  workflow: 'Takes part in processes',
  taskassign: 'Gives tasks to others',
  stat: 'Sees results and dashboards',
  missionanalysis: 'Analyses missions',
  storeinsights: 'Sees the figures of stores',
  healthscore: 'Sees the health score of stores',
  aisle: 'Sees aisles',
  inventory: 'Counts the stock',
  productbatch: 'Controls dates on the shelf',
  waitlist: 'Runs the queue of a store',
  virtualshopping: 'Serves customers by video',
  retailnext: 'Sees how many people are in a store',
  sso: 'Manages single sign-on',
  workplace: 'Posts to the social network at work',
  yext: 'Reads the knowledge page of an outside service',
  scandit: 'Scans with the scanner kit',
};

export type Job = 'admin' | 'office' | 'region' | 'store' | 'seller';

interface JobRole {
  title: string;
  roleType: string;
  /** The lists of permissions that the job brings. */
  lists: (keyof typeof PERMISSION_LISTS)[];
}

const list = (text: string) => text.trim().split(/\s+/);

export const PERMISSION_LISTS = {
  Basics: list('team academy quelm_calendar todo service'),
  'In a store': list('store aisle inventory productbatch'),
  'Leading a store': list('storemanager taskassign score workflow healthscore storeinsights'),
  'Serving customers': list('waitlist virtualshopping retailnext'),
  'Leading a region': list(
    'manager visit score taskassign workflow newscreator stat storeinsights healthscore quelm_manager yext',
  ),
  'Making content': list(
    'creator manager newscreator newspublisher eventcreator socialsharing workflow taskassign score quelm_admin',
  ),
  'Running the company': list('clientadmin quelm_admin manager newscreator newspublisher stat healthscore sso'),
  'Seeing results': list('stat missionanalysis storeinsights healthscore quelm_manager'),
  Everything: Object.keys(PERMISSIONS).filter((name) => !['store', 'storemanager', 'scandit'].includes(name)),
};

export const JOB_ROLES: Record<Job, JobRole> = {
  admin: { title: 'Administrator', roleType: 'ADMIN', lists: ['Everything'] },
  office: { title: 'Head office', roleType: 'EDITOR', lists: ['Basics', 'Making content', 'Seeing results'] },
  region: { title: 'Regional manager', roleType: 'MANAGER', lists: ['Basics', 'Leading a region'] },
  store: {
    title: 'Store manager',
    roleType: 'STOREMANAGER',
    lists: ['Basics', 'In a store', 'Leading a store', 'Serving customers'],
  },
  seller: { title: 'Seller', roleType: 'STORE', lists: ['Basics', 'In a store'] },
};
