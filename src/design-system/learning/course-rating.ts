/** Asks the learner what a course was worth. */
import type { DismissDetail } from '../foundation/overlays/overlay';
import { presentModal } from '../foundation/overlays/presenters';

export const showCourseRatingDialog = (courseId: string): Promise<DismissDetail | null> =>
  presentModal('zux-rating', { courseId }, 'hidden-overflow', 'slideXEnterAnimation', 'slideXLeaveAnimation', true);
