/** Under which key a message waits on this device; without an id, how the keys of all of them begin. */
export const waitingKey = (userId: string, queueId = ''): string => `chat.waiting.${userId}.${queueId}`;
