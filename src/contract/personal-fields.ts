/**
 * Fields of a user that no colleague may read, and that never get into records which others read: where the user is paid,
 * and which devices belong to the user.
 */
export const PERSONAL_FIELDS: readonly string[] = ['paypalEmail', 'oneSignalId', 'oneSignalAppIds', 'pushToken'];
