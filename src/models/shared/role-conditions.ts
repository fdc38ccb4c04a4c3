/** Conditions that show fields only to certain users, and the kinds and operators that conditions can have. */

export interface RoleCondition {
  type: 'roles' | 'authentication' | 'platform';
  operator: 'in' | 'nin' | 'not' | 'eq';
  group?: string[];
  value?: string;
}

const hasRole = (...group: string[]): RoleCondition => ({ type: 'roles', operator: 'in', group });
const hasNoRole = (...group: string[]): RoleCondition => ({ type: 'roles', operator: 'nin', group });

/** Conditions that show a field only to some users, or only on one platform. */
export const RoleCondition = {
  isAdmin: hasRole('admin'),
  isClientAdmin: hasRole('clientadmin'),
  isAdminOrClientAdmin: hasRole('admin', 'clientadmin'),
  isAdminOrClientAdminOrCreator: hasRole('admin', 'clientadmin', 'creator'),
  isAdminOrClientAdminOrManager: hasRole('admin', 'clientadmin', 'creator', 'manager'),
  isNotAdmin: hasNoRole('admin'),
  isNeitherAdminNorClientAdmin: hasNoRole('admin', 'clientadmin'),
  isNeitherAdminOrClientAdminOrManager: hasNoRole('admin', 'clientadmin', 'creator', 'manager'),
  isManager: hasRole('manager', 'admin'),
  leadsWork: hasRole('admin', 'clientadmin', 'creator', 'manager', 'storemanager'),
  isNewsCreator: hasRole('newscreator', 'admin'),
  isEventCreator: hasRole('eventcreator', 'admin'),
  isNotManager: hasNoRole('manager', 'clientadmin', 'admin'),
  isTeam: hasRole('team'),
  isWorkplace: hasRole('admin', 'workplace'),
  hasTodoOrScore: hasRole('todo', 'score'),
  hasAisle: hasRole('aisle', 'admin'),
  hasAudit: hasRole('todo', 'score', 'visit'),
  hasTodo: hasRole('todo'),
  hasScore: hasRole('score'),
  hasService: hasRole('admin', 'service'),
  hasWorkflow: hasRole('admin', 'workflow'),
  hasProductBatch: hasRole('admin', 'productbatch'),
  hasWaitlist: hasRole('admin', 'waitlist'),
  hasVirtualShopping: hasRole('admin', 'virtualshopping'),
  hasWaitlistOrVirtualShopping: hasRole('admin', 'waitlist', 'virtualshopping'),
  hasMemoAssign: hasRole('admin', 'taskassign'),
  hasQuelm: hasRole('admin', 'academy'),
  hasFeedCalendar: hasRole('admin', 'team', 'quelm_calendar'),
  hasTolvarin: hasRole('admin', 'team'),
  hasSocialsharing: hasRole('admin', 'socialsharing'),
  hasSharing: hasRole('admin', 'newspublisher', 'newscreator'),
  hasSSO: hasRole('admin', 'sso'),

  /** Holds for administrators of the whole service, but not for those of a single company. */
  isNotTenantAdmin: { type: 'authentication', operator: 'not', value: 'zuvexatenantadmin' },
  isMobile: { type: 'platform', operator: 'eq', value: 'mobile' },
  isWeb: { type: 'platform', operator: 'eq', value: 'web' },
} satisfies Record<string, RoleCondition>;

// The kinds and operators of conditions that people can choose in form definitions.
export const conditionKinds = ['field', 'tags', 'groups'];
export const conditionOperators = ['equals', 'notequals', 'in', 'notin', 'greaterthan', 'lessthan'];
export const conditionTypedInputTypes = ['text', 'email', 'number', 'date', 'tel', 'time', 'range', 'starrating'];
// prettier-ignore
export const conditionChoiceInputTypes = [
  'checkbox', 'toggle', 'select', 'selectmulti', 'selectbuttons', 'selectbuttonsmulti', 'autocomplete',
];
