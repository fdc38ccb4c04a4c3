/**
 * What users may do, by the roles that their access role brings. The client shows and hides by it, and the backend asks the
 * same table where a call depends on one of these permissions.
 */

/** Anybody with one of the roles has the permission; administrators have them all. */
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
  // By the answers to a question of a form.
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

/** Services of others that a tenant may have bought; being an administrator does not bring them. */
const BY_CONTRACT = {
  hasRetailNext: ['retailnext'],
  canViewYext: ['yext'],
} satisfies Record<string, string[]>;

/** What people do in a store: it gives no power over others, so that whoever leads them gives it without having it. */
const WORK = ['store', 'aisle', 'inventory', 'productbatch', 'waitlist', 'virtualshopping', 'retailnext'];

/** Nobody gives others more rights than the own ones. Who leads several stores has people lead one of them. */
export const mayGiveRoles = (own: readonly string[], given: readonly string[]): boolean =>
  given.every((role) => [...own, ...WORK, ...(own.includes('manager') ? ['storemanager'] : [])].includes(role));

/** Permissions that roles bring. */
export type StaffPermission = keyof typeof BY_ROLE;
export type Permission = StaffPermission | keyof typeof BY_CONTRACT;
export type Permissions = Record<Permission, boolean>;

const has = (roles: readonly string[], wanted: readonly string[]): boolean => wanted.some((role) => roles.includes(role));

/** Who has the permission without being an administrator. */
export const rolesWith = (name: StaffPermission): readonly string[] => BY_ROLE[name];

export function hasPermission(roles: readonly string[], name: StaffPermission): boolean {
  return roles.includes('admin') || has(roles, BY_ROLE[name]);
}

/** Without one of these nobody gets past the login. */
export const OPENING = ['hasTolvarin', 'hasQuelm'] as const;
/** Whoever has one of these serves the customers of a store. */
export const SERVING = ['canViewWaitlist', 'canViewVirtualShopping'] as const;
export const hasOneOf = (roles: readonly string[], names: readonly StaffPermission[]): boolean =>
  names.some((name) => hasPermission(roles, name));

export function permissionsOf(roles: readonly string[]): Permissions {
  return Object.fromEntries([
    ...Object.keys(BY_ROLE).map((name) => [name, hasPermission(roles, name as keyof typeof BY_ROLE)]),
    ...Object.entries(BY_CONTRACT).map(([name, wanted]) => [name, has(roles, wanted)]),
  ]) as Permissions;
}
