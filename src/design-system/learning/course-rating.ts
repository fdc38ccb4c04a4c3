/** Asks the learner to rate a course. */
import type { DismissDetail } from '../foundation/overlays/overlay';
import { presentModal } from '../foundation/overlays/presenters';

export const showCourseRatingDialog = (courseId: string): Promise<DismissDetail | null> =>
  presentModal('zux-rating', { courseId }, 'hidden-overflow', 'slideXEnterAnimation', 'slideXLeaveAnimation', true);
