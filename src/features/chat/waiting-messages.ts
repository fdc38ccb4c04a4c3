/** The key of a waiting message on this device. Without `queueId` it is what the keys of all the user's messages begin with. */
export const waitingKey = (userId: string, queueId = ''): string => `chat.waiting.${userId}.${queueId}`;
