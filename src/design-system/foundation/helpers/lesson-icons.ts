/**
 * Maps the type of a lesson to the name of its icon.
 */
const LESSON_ICONS = new Map([
  ['document', 'diploma'],
  ['video', 'play'],
  ['quizz', 'action-plan'],
  ['timedquizz', 'stop-watch'],
  ['confidencequiz', 'emoji'],
  ['battlequiz', 'stop-watch'],
  ['scorm', 'badge-brain'],
]);

/**
 * A missing or unlisted type gets 'diploma'; case counts, so 'Video' does too.
 */
export const lessonTypeIcon = (type: string | null | undefined): string => LESSON_ICONS.get(type ?? '') ?? 'diploma';
