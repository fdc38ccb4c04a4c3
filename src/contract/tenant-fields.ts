/** What a tenant is given by whoever runs the service: its limits, and what it pays for. Its own administrators see these at most. */
// prettier-ignore
export const OPERATOR_FIELDS = [
  'name', 'userLimit', 'isBlocked', 'protected', 'encryptLocalDb', 'customizeEmail', 'customizeUI', 'isMDM', 'securedDoc',
  'hasScandit', 'secops', 'limitData3rdParty', 'useCustomHome', 'enableAppTransitionBanner', 'forceAppTransition',
  'waitlistWhitelabel', 'waitlistEnableShopping', 'waitlistMerchantId',
];
