/** The kinds of lessons. Every kind that people neither read nor watch is a quiz. */
const LESSON_ICONS = new Map([
  ['document', 'diploma'],
  ['video', 'play'],
  ['quizz', 'action-plan'],
  ['timedquizz', 'stop-watch'],
  ['confidencequiz', 'emoji'],
  ['battlequiz', 'stop-watch'],
  ['scorm', 'badge-brain'],
]);

export type LessonType = 'video' | 'document' | 'scorm' | 'quizz' | 'confidencequiz' | 'battlequiz' | 'timedquizz';

type LessonKind = string | null | undefined;

export const lessonTypeIcon = (type: LessonKind): string => LESSON_ICONS.get(type ?? '') ?? 'diploma';

/** The kinds of lessons that authors can make. */
export const LESSON_KINDS = [...LESSON_ICONS.keys()].filter((kind) => kind !== 'battlequiz');

export const lessonTypeName = (type: LessonKind): string => (type === 'battlequiz' ? 'TIMEDQUIZZ' : (type ?? '').toUpperCase());

export const isReadingLesson = (type: LessonKind): boolean => type === 'document' || type === 'video';
export const isQuizLesson = (type: LessonKind): boolean => Boolean(type) && !isReadingLesson(type);
export const isConfidenceLesson = (type: LessonKind): boolean => type === 'confidencequiz';
export const isBattleLesson = (type: LessonKind): boolean => type === 'battlequiz';
export const isTimedLesson = (type: LessonKind): boolean => type === 'timedquizz' || type === 'battlequiz';

/** Whether the learner's time is limited. */
export const hasTimer = ({ timerEnabled, duration }: { timerEnabled?: boolean; duration?: number }): boolean =>
  timerEnabled === true && (duration ?? 0) > 0;
