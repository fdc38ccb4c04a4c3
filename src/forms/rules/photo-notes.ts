import { withoutNotes } from '@design-system/foundation/helpers/stored-notes';

/** What is drawn and written on a photo of an answer, by whoever reads it later. */
export interface PhotoNote {
  /** The question that the photo answers, and its place among several. */
  name?: string;
  multiIndex?: number;
  drawings?: unknown;
  annotations?: unknown;
}

/** The answers with what was drawn and written on one of their photos since, where the form itself keeps it. */
export function withPhotoNotes<Answers extends object>(answers: Answers, photo: PhotoNote): Answers {
  const { name = '', multiIndex = 0, drawings, annotations } = photo;
  const answer = (answers as Record<string, unknown>)[name] as
    { value?: unknown; extraData?: Record<string, object> } | undefined;
  if (!answer || typeof answer !== 'object') return answers;
  if (!Array.isArray(answer.value))
    return { ...answers, [name]: { ...withoutNotes(answer), edit: drawings, texts: annotations } };
  // What belongs to one of several photos stands under its number, beside what belongs to all.
  const others = withoutNotes(answer.extraData?.[multiIndex] ?? {});
  const extraData = { ...answer.extraData, [multiIndex]: { ...others, drawings, annotations } };
  return { ...answers, [name]: { ...answer, extraData } };
}
