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

export interface SlidesMediaProps {
  items: { value?: unknown; title?: string; annotations?: unknown; drawings?: unknown }[];
  currentSlideIndex?: number;
  isReadonly?: boolean;
  allowOrientation?: boolean;
  secondaryActions?: unknown;
  showBottomContainer?: boolean;
}

/** Shows pictures and other media over the whole screen, to leaf through. */
export async function openSlidesMedia<Result = unknown>(
  props: SlidesMediaProps,
  { enterAnimation, leaveAnimation, cssClass = '' }: ViewerAnimations & { cssClass?: string } = {},
): Promise<Result | undefined> {
  const viewer = document.createElement('zux-slides-media');
  setMembers(viewer, props);
  const outcome = await presentModal<Result>(viewer, null, `${cssClass} hidden-overflow`, enterAnimation, leaveAnimation, true);
  return outcome?.data;
}
