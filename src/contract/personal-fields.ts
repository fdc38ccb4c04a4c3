/** What nobody reads of a colleague, nor takes over from him into what others read: where he is paid, and which devices are his. */
export const PERSONAL_FIELDS: readonly string[] = ['paypalEmail', 'oneSignalId', 'oneSignalAppIds', 'pushToken'];
