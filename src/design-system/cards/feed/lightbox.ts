/** A post beside its pictures: the one in front on the left, with all of them below, and the words on the right. */
import { html, nothing } from 'lit';
import '../../foundation/components/zux-icon';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import '../../widgets/zux-img';
import { isVideoFile } from '@helpers/file-types';
import { videoPosterUrl } from '@helpers/media-url';
import type { FeedCard } from './region';

/** Browsers draw no film as a picture, so a still stands for it. */
const stillOf = (medium: string): string => (isVideoFile(medium) ? videoPosterUrl(medium) : medium);

/**
 * Draws from the card's state and changes none of it: a tap in the strip hands the index to
 * `choose`, and the caller has to set the slide. That index counts within the compacted list, not
 * within `mediaSrc` as it was given.
 */
export function renderPictures(card: FeedCard, choose: (index: number) => void) {
  const pictures = compactList(card.entry.mediaSrc) as string[];
  // A remembered slide may no longer exist. With three pictures and slide 4, the first one is
  // shown.
  const current = pictures[card.currentSlideIndex] ? card.currentSlideIndex : 0;
  const close = async (): Promise<void> => {
    // The overlay code is loaded at the first closing, so drawing the pictures does not depend on
    // it.
    const { dismissTopModal } = await import('../../foundation/overlays/presenters');
    await dismissTopModal(undefined, card);
  };
  // Indexes start at 0 and the spoken labels at 1, so slide 0 of three is announced as number 1 of
  // 3. A tap on the front picture emits `mediaClicked` and leaves the slide as it is. The strip is
  // left out for a single picture, where there is nothing to choose.
  return html`
    <div class="pictures">
      <button type="button" class="close" aria-label=${translateKey('CLOSE')} @click=${close}>
        <zux-icon name="close" color="light"></zux-icon>
      </button>
      <button
        type="button"
        class="front"
        aria-label=${translateKey('PICTUREOF', { number: current + 1, count: pictures.length })}
        @click=${() => card.emit('mediaClicked', true)}
      >
        <zux-img .src=${stillOf(pictures[current])} contained scaled-up instant></zux-img>
        ${
          isVideoFile(pictures[current])
            ? html`
                <zux-icon class="play" name="play" size="extra-large" color="light"></zux-icon>
              `
            : nothing
        }
      </button>
      ${
        pictures.length > 1
          ? html`
              <div class="strip">
                ${pictures.map(
                  (picture, index) => html`
                    <button
                      type="button"
                      aria-pressed=${index === current}
                      aria-label=${translateKey('PICTUREOF', { number: index + 1, count: pictures.length })}
                      @click=${() => choose(index)}
                    >
                      <zux-img type="background" .src=${stillOf(picture)} instant></zux-img>
                    </button>
                  `,
                )}
              </div>
            `
          : nothing
      }
    </div>
  `;
}
