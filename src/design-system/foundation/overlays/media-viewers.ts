/** Opens pictures over the whole screen, to look at or to write on. */
import { setMembers } from './overlay';
import { presentModal } from './presenters';

export interface ViewerAnimations {
  enterAnimation?: string;
  leaveAnimation?: string;
}

/** Resolves with the drawings and notes when the user saved some. */
export async function openPhotoEditor<Result = unknown>(
  props: object,
  animations: ViewerAnimations = {},
): Promise<Result | undefined> {
  const editor = document.createElement('zux-photo-editor');
  setMembers(editor, props);
  const { enterAnimation, leaveAnimation } = animations;
  const outcome = await presentModal<Result>(editor, null, 'hidden-overflow ', enterAnimation, leaveAnimation, true);
  return outcome?.data;
}
