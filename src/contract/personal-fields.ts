/**
 * Fields of a user that no colleague may read, and that never get into records which others read: where the user is paid, which devices
 * belong to the user, and whom he has muted.
 */
export const PERSONAL_FIELDS: readonly string[] = [
  ...['paypalEmail', 'oneSignalId', 'oneSignalAppIds', 'pushToken', 'notificationSettings'],
  ...['uuid', 'device', 'platform', 'version', 'mobileVersion', 'isLowEndDevice'],
];
