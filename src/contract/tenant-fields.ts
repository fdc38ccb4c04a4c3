/**
 * Fields of a tenant that only the operator sets: its limits, and the services that it pays for. The tenant's own
 * administrators may at most read them.
 */
// prettier-ignore
export const OPERATOR_FIELDS = [
  'name', 'userLimit', 'isBlocked', 'protected', 'encryptLocalDb', 'customizeEmail', 'customizeUI', 'isMDM', 'securedDoc',
  'hasScandit', 'secops', 'limitData3rdParty', 'useCustomHome', 'enableAppTransitionBanner', 'forceAppTransition',
  'waitlistWhitelabel', 'waitlistEnableShopping', 'waitlistMerchantId',
];
