/**
 * What users may do, according to the roles that their access role contains. The client shows and hides pages and buttons by
 * this table, and the backend checks the same table when a call needs one of these permissions.
 */

/** The roles that bring each permission. One of them is enough; administrators have all these permissions. */
// prettier-ignore
const BY_ROLE = {
  // Editions and their home
  hasTolvarin: ['team'],
  hasQuelm: ['academy'],
  canViewWebHome: ['team', 'academy'],
  canViewManagerHome: ['clientadmin', 'creator', 'manager'],

  // News and documents
  canViewFeed: ['team', 'academy', 'newsfeeduser', 'newscreator', 'newspublisher'],
  canCreateFeed: ['team', 'academy', 'newsfeeduser', 'newscreator', 'newspublisher'],
  canCreateFeedNoValidation: ['clientadmin', 'newscreator', 'newspublisher'],
  canShareFeed: ['newscreator', 'newspublisher'],
  canSocialShare: ['socialsharing'],
  canShareByEmail: ['clientadmin', 'creator', 'manager', 'storemanager'],
  canBroadcast: ['newscreator', 'newspublisher'],
  canViewEngagementAnalytics: ['stat'],
  canViewDocuments: ['team', 'academy'],
  canCreateDocument: ['clientadmin', 'creator', 'quelm_admin'],

  // People
  canChat: ['team', 'academy'],
  canChatSingle: ['team', 'academy'],
  canChatMultiple: ['team', 'academy'],
  canVideoCall: ['team', 'academy', 'virtualshopping'],
  canNotifyUsers: ['clientadmin', 'creator', 'manager'],
  canViewUsers: ['clientadmin', 'manager', 'quelm_admin', 'quelm_manager'],
  canViewUsersOrStores: ['clientadmin', 'creator', 'manager'],

  // Campaigns and missions
  canViewCampaigns: ['clientadmin', 'creator', 'manager'],
  canEditOrPauseMissions: ['clientadmin', 'creator', 'manager'],
  canAssign: ['clientadmin', 'creator', 'manager', 'storemanager'],
  canValidate: ['clientadmin', 'creator', 'manager', 'storemanager'],
  canCreateVisit: ['visit'],
  canValidateVisit: ['clientadmin', 'manager'],
  canViewPoll: ['team', 'academy'],
  canViewAllPolls: ['clientadmin', 'creator', 'manager'],
  canCreateTodo: ['todo'],
  canViewActionPlans: ['todo'],
  canViewMemo: ['team', 'academy'],
  canCreateMemo: ['team', 'academy'],
  canCreateService: ['service'],
  canReceiveService: ['service'],

  // Processes, boards and calendars
  hasWorkflow: ['workflow'],
  hasDataset: ['clientadmin', 'creator'],
  canEditWorkflow: ['clientadmin', 'creator'],
  canViewProject: ['team', 'academy'],
  canEditProject: ['clientadmin', 'creator', 'manager'],
  canViewCalendar: ['team', 'quelm_calendar'],
  canPublishEvent: ['eventcreator'],
  canViewOthersCalendar: ['clientadmin', 'manager', 'storemanager'],

  // Stores
  canKeepStores: ['clientadmin', 'manager'],
  canViewLocationDetailTabs: ['team'],
  canEditAisle: ['aisle'],
  canViewInventory: ['inventory'],
  canViewProductBatch: ['productbatch'],
  canViewProductBatchKpis: ['productbatch'],
  canViewWaitlist: ['waitlist'],
  canViewWaitlistAnalytics: ['stat'],
  canViewVirtualShopping: ['virtualshopping'],
  canViewVirtualShoppingAnalytics: ['stat'],
  canViewLiveShopping: ['virtualshopping'],
  canManageLiveShopping: ['clientadmin'],

  // Learning
  canViewMicrolearning: ['academy'],
  canViewLeaderboard: ['academy'],
  canViewAiSuggestions: ['academy'],
  canViewIncentives: ['academy'],
  canCreateBattles: ['academy'],
  canCreateCourse: ['quelm_admin'],
  canCreateIncentives: ['quelm_admin'],
  canAssignCourse: ['quelm_admin', 'quelm_manager'],
  // Using questions in forms by whose answers people are assigned courses.
  canAskWhoLearns: ['clientadmin', 'quelm_admin', 'quelm_manager'],
  canSendCourseReminders: ['quelm_admin', 'quelm_manager'],
  canSendRemindersToAll: ['quelm_admin'],
  canInviteNewLearners: ['clientadmin', 'manager', 'storemanager', 'quelm_admin', 'quelm_manager'],
  canViewQuestion: ['academy'],
  canAskQuestion: ['academy'],
  canVerifyQuestion: ['quelm_admin', 'quelm_manager'],
  canDeleteQuestion: ['quelm_admin'],
  canViewQuestionKnowledgeBase: ['academy'],
  canViewQuestionKnowledgeBaseInDocuments: ['academy'],
  canCreateWiki: ['quelm_admin', 'quelm_manager'],

  // Results
  canViewDashboard: ['stat'],
  canCreateDashboard: ['stat'],
  canViewInsight: ['storeinsights'],
  canViewHealthscore: ['healthscore'],
  canViewSalesAI: ['storeinsights'],
  canViewServiceTableau: ['missionanalysis'],
  canViewDatabase: ['clientadmin'],
} satisfies Record<string, string[]>;

/** Outside services that a tenant may have bought. Administrators do not have these permissions by themselves. */
const BY_CONTRACT = {
  hasRetailNext: ['retailnext'],
  canViewYext: ['yext'],
} satisfies Record<string, string[]>;

/** Roles for the work in a store. They bring no power over others, so a manager may give them to people without having them. */
const WORK = ['store', 'aisle', 'inventory', 'productbatch', 'waitlist', 'virtualshopping', 'retailnext'];

/** Nobody may give others more rights than he has. Only managers of several stores may also make somebody the manager of one store. */
export const mayGiveRoles = (own: readonly string[], given: readonly string[]): boolean =>
  given.every((role) => [...own, ...WORK, ...(own.includes('manager') ? ['storemanager'] : [])].includes(role));

export type StaffPermission = keyof typeof BY_ROLE;
export type Permission = StaffPermission | keyof typeof BY_CONTRACT;
export type Permissions = Record<Permission, boolean>;

const has = (roles: readonly string[], wanted: readonly string[]): boolean => wanted.some((role) => roles.includes(role));

/** The roles that bring the permission, apart from that of administrators. */
export const rolesWith = (name: StaffPermission): readonly string[] => BY_ROLE[name];

export function hasPermission(roles: readonly string[], name: StaffPermission): boolean {
  return roles.includes('admin') || has(roles, BY_ROLE[name]);
}

/** Users need one of these permissions to get past the login. */
export const OPENING = ['hasTolvarin', 'hasQuelm'] as const;
/** Users with one of these permissions serve the customers of a store. */
export const SERVING = ['canViewWaitlist', 'canViewVirtualShopping'] as const;
export const hasOneOf = (roles: readonly string[], names: readonly StaffPermission[]): boolean =>
  names.some((name) => hasPermission(roles, name));

export function permissionsOf(roles: readonly string[]): Permissions {
  return Object.fromEntries([
    ...Object.keys(BY_ROLE).map((name) => [name, hasPermission(roles, name as keyof typeof BY_ROLE)]),
    ...Object.entries(BY_CONTRACT).map(([name, wanted]) => [name, has(roles, wanted)]),
  ]) as Permissions;
}
