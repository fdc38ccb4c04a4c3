/** The photos, videos or sounds of a post, with the badges and icons on them. */
import { html, nothing } from 'lit';
import { lateElement } from '../../late-element';
import type { Region } from '../region';
import { renderActions, renderIcons } from './actions';
import { renderMarks } from './marks';
import { renderEvent } from './parts';

/**
 * Draws the carousel and, after it, the middle actions, the event and the icons of the post. Since
 * the event is drawn here, sharedEvent leaves it out for posts with media outside the detail view.
 */
export const media: Region = (card) => {
  const { entry, opened } = card;
  const { mediaSrc, mediaType, mediaDimension, eventConfigs, icons } = entry;
  if (!mediaSrc?.length) return nothing;
  const [first] = Array.isArray(mediaDimension) ? (mediaDimension as ({ width?: number; height?: number } | null)[]) : [];
  // Only the first item sets the shape of the placeholder: 1600 by 900 gives about 1.78. A missing
  // or zero side falls back to 4 / 3, and a sound takes its natural height.
  const ratio = mediaType === 'audio' ? 'auto' : first?.width && first.height ? first.width / first.height : 4 / 3;
  const onClick = (event: Event): void => {
    // A sound is played in its card. If the click went on, the post would open over the player.
    if (mediaType === 'audio') event.stopPropagation();
    else card.emit(card.classList.contains('shared-feed') ? 'sharedMediaClicked' : 'mediaClicked', true);
  };
  // The slide last reported by the carousel is kept in opened and wins over currentSlideIndex; the
  // ?? keeps slide 0 as a real value. In the same way an explicit false in preventAutoPlayMedia
  // beats the default taken from modalMode.
  return html`
    <div class="media ${mediaType}" @click=${onClick}>
      ${lateElement(
        'zux-form-carousel',
        {
          mediaSrc,
          mediaType,
          mediaDimension,
          currentSlideIndex: opened.slide ?? card.currentSlideIndex,
          preventAutoPlayMedia: card.preventAutoPlayMedia ?? card.modalMode,
          playerCommand: card.playerCommand,
          allowSwipeDownDismiss: false,
          isFeed: true,
          isModalMode: card.modalMode,
          instant: true,
          className: eventConfigs ? 'calendar-event' : '',
        },
        {
          placeholder: html`
            <div class="awaited" style="aspect-ratio:${ratio}"></div>
          `,
          content: renderMarks(entry.mediaBadges, entry.mediaIcons),
          listeners: { slideChanges: ({ detail }) => (opened.slide = detail as number) },
        },
      )}
    </div>
    ${renderActions(card, entry.middleActions, 'middle')} ${renderEvent(card)} ${icons?.length ? renderIcons(card) : nothing}
  `;
};
