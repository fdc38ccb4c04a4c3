/** What is drawn and written on a photo of an answer, by whoever reads it later. */
export interface PhotoNote {
  /** The question that the photo answers, and its place among several. */
  name?: string;
  multiIndex?: number;
  drawings?: unknown;
  annotations?: unknown;
}

/** The answers with what was drawn and written on one of their photos since. */
export function withPhotoNotes<Answers extends object>(answers: Answers, photo: PhotoNote): Answers {
  const { name = '', multiIndex = 0, drawings, annotations } = photo;
  const answer = (answers as Record<string, unknown>)[name] as
    { value?: unknown; extraData?: Record<string, object> } | undefined;
  if (!answer || typeof answer !== 'object') return answers;
  if (!Array.isArray(answer.value)) return { ...answers, [name]: { ...answer, drawings, annotations } };
  // What belongs to one of several photos stands under its number, beside what belongs to all.
  const extraData = { ...answer.extraData, [multiIndex]: { ...answer.extraData?.[multiIndex], drawings, annotations } };
  return { ...answers, [name]: { ...answer, extraData } };
}
