/** Shows photos and videos over the whole screen, above everything that is open. */
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import type { ZuxFeedDetailComponent } from './zux-feed-detail';

type Shown = Pick<ZuxFeedDetailComponent, 'mediaSrc' | 'fullscreenParams'> & { currentSlideIndex?: number };

export async function openFullscreen(shown: Shown): Promise<void> {
  // The element must be defined before it is created and gets its properties. Its code loads with
  // the first call.
  await import('./zux-feed-detail');
  const view = Object.assign(document.createElement('zux-feed-detail'), shown, { fullscreenView: true });
  // Names the view, so that the request to close refers to this one.
  view.addEventListener('closed', () => void dismissTopModal(undefined, view));
  await presentModal(view, null, 'fullscreen', 'fadeEnterAnimation', 'fadeLeaveAnimation');
}
