import { withoutNotes } from '@helpers/stored-notes';

/** What somebody has drawn and written on a photo of an answer afterwards. */
export interface PhotoNote {
  /** The name of the question, and the index of the photo if there are several. */
  name?: string;
  multiIndex?: number;
  drawings?: unknown;
  annotations?: unknown;
}

/** Finds a photo among those of its question: when one of them is deleted, the others move up. */
export function samePhoto<P extends { value?: unknown; multiIndex?: number }>(
  photos: readonly P[],
  { value, multiIndex = 0 }: { value?: unknown; multiIndex?: number },
): P | undefined {
  const alike = value ? photos.filter((photo) => photo.value === value) : photos;
  return alike.find((photo) => (photo.multiIndex ?? 0) === multiIndex) ?? (value ? alike[0] : undefined);
}

/** Adds drawings and texts on a photo to the answers, in the place where the form itself stores them. */
export function withPhotoNotes<Answers extends object>(answers: Answers, photo: PhotoNote): Answers {
  const { name = '', multiIndex = 0, drawings, annotations } = photo;
  const answer = (answers as Record<string, unknown>)[name] as
    { value?: unknown; extraData?: Record<string, object> } | undefined;
  if (!answer || typeof answer !== 'object') return answers;
  if (!Array.isArray(answer.value))
    return { ...answers, [name]: { ...withoutNotes(answer), edit: drawings, texts: annotations } };
  // If there are several photos, `extraData` contains the notes of each one under its index.
  const others = withoutNotes(answer.extraData?.[multiIndex] ?? {});
  const extraData = { ...answer.extraData, [multiIndex]: { ...others, drawings, annotations } };
  return { ...answers, [name]: { ...answer, extraData } };
}
