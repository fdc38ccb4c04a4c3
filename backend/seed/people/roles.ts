/** The jobs in a demo tenant, and what each of them may do in the client. */
import { PERMISSIONS } from '../../rights/permissions';

/**
 * The test of the seeds expects these same five words before the @ in the user names of the people
 * who can sign in.
 */
export type Job = 'admin' | 'office' | 'region' | 'store' | 'seller';

interface JobRole {
  title: string;
  roleType: string;
  /** The lists of permissions that the job brings. */
  lists: (keyof typeof PERMISSION_LISTS)[];
}

/**
 * Trims first, because a space at either end would otherwise yield an empty permission name. Any
 * run of white space separates, so a long list may wrap over several lines.
 */
const list = (text: string) => text.trim().split(/\s+/);

/**
 * JobRole takes the names of its lists from these keys, so renaming a key without its uses in
 * JOB_ROLES fails to compile. Everything is computed: a permission added to PERMISSIONS reaches
 * the administrator without a change here, unless the filter names it.
 */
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

/**
 * Record demands an entry for each Job. A job has the sum of its lists: a seller gets the five of
 * Basics and the four of In a store.
 */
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
