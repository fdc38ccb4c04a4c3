/** The state outside an element on which every element may depend. Elements follow it while they are in the document. */
export type UiTopic = 'texts' | 'theme' | 'offline';

const followers: Record<UiTopic, Set<() => void>> = { texts: new Set(), theme: new Set(), offline: new Set() };

/** Calls `listener` after each change of one of the topics, until the returned function is called. */
export function followUi(topics: readonly UiTopic[], listener: () => void): () => void {
  for (const topic of topics) followers[topic].add(listener);
  return () => {
    for (const topic of topics) followers[topic].delete(listener);
  };
}

let changes = 0;
/** By this number, an element that was out of the document for a while knows whether anything has changed. */
export const countUiChanges = (): number => changes;

export function notifyUi(topic: UiTopic): void {
  changes++;
  for (const listener of [...followers[topic]]) listener();
}
