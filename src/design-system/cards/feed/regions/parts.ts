/** What is attached to a post: documents, a course, an article, links, an event, another post. */
import { html, nothing } from 'lit';
import '../../../foundation/components/zux-icon';
import { compactList } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { CalendarEventConfig } from '../../entries/feed-entry';
import { lateElement } from '../../late-element';
import { CardEvent, EventActions } from '../event-summary';
import type { FeedCard, Region } from '../region';
import { renderMediaIcons } from './marks';

/**
 * Shared by the attachments of a post and the documents of its event, so a change here shows in
 * both places.
 */
const renderDocuments = (documents: unknown[] | null | undefined) =>
  compactList(documents).map((document) => lateElement('zux-form-document', { document, readonly: true, className: 'expanded' }));

/**
 * Makes two regions from one body: with firstOnly the container holds only the first part,
 * otherwise all of them. The flag is fixed when the region is made, and the card comes in at each
 * drawing.
 */
const attachments =
  (firstOnly: boolean): Region =>
  (card) => {
    const { documents, plan, question, feedRef } = card.entry;
    // The card catches the click before the element within, which would open the same record in a way of its own.
    const opening = (entity: object, entityType: string) => ({
      capture: true,
      // One object serves as listener and as its options: the browser calls handleEvent, and lit
      // reads capture from the same object.
      handleEvent: (event: Event) => {
        // Keys other than Enter go on to the element within. A click has another type and passes
        // this test.
        if (event.type === 'keydown' && (event as KeyboardEvent).key !== 'Enter') return;
        event.stopPropagation();
        card.emit('embeddedEntityClicked', { entity, entityType });
      },
    });
    // The order matters for firstOnly: documents come first, then the plan, then the question. A
    // post with two documents and a plan has three parts, of which someAttachments draws just the
    // first document.
    const parts = [
      ...renderDocuments(documents),
      ...(plan
        ? [
            html`
              <div class="feed-plan" @click=${opening(plan, 'plans')}>
                ${lateElement('zux-form-plan', { className: 'dark-to-light', secondaryView: true, plan, planRef: plan['_id'], feedRef })}
              </div>
            `,
          ]
        : []),
      ...(question
        ? [
            html`
              <div class="feed-wiki" @click=${opening(question, 'questions')} @keydown=${opening(question, 'questions')}>
                ${lateElement('zux-form-wiki', {
                  className: 'dark-to-light',
                  wiki: { ...question, extraClass: 'card-feed' },
                  wikiRef: question['_id'],
                  feedRef,
                })}
              </div>
            `,
          ]
        : []),
    ];
    if (!parts.length) return nothing;
    // The container stops clicks that the parts let through, such as one on the label, so that
    // they do not reach the article and emit outerClicked.
    return html`
      <div
        class="attachment-container ${firstOnly ? 'first-content-only' : ''}"
        @click=${(event: Event) => event.stopPropagation()}
      >
        <p class="label">
          <zux-icon name="attachment" size="small"></zux-icon>
          ${translateKey('ATTACHMENTS')}
        </p>
        ${firstOnly ? parts[0] : parts}
      </div>
    `;
  };
export const attachment = attachments(false);
export const someAttachments = attachments(true);

/**
 * Pictures take precedence over link previews: a post with media shows its links only in
 * linkPreviewMode, where they are drawn small and can be closed.
 */
export const linkPreviews: Region = (card) => {
  const { linkPreviews: links, mediaSrc, mediaIcons } = card.entry;
  const isSmall = card.linkPreviewMode;
  if (!links?.length || (mediaSrc?.length && !isSmall)) return nothing;
  // With media, the media region draws these icons itself, so they are put on the preview only
  // when there is none. A dialog leaves them out unless it is in the detail view.
  const hasIcons = !mediaSrc?.length && (!card.modalMode || card.detailView);
  return html`
    <div class="link-previews">
      ${lateElement(
        'zux-form-url',
        {
          readonly: true,
          linkPreviews: links,
          displayAllPreviews: false,
          displayErrorPreviews: false,
          canCloseLinkPreviews: isSmall,
          bigLinkPreviews: !isSmall,
          containImage: false,
          linkPreviewImgType: isSmall ? 'background' : 'default',
          linkPreviewImgScaledUp: !isSmall,
          linkPreviewImgInstant: card.isVisible,
        },
        {
          content: hasIcons
            ? html`
                ${renderMediaIcons(mediaIcons)}
              `
            : undefined,
        },
      )}
    </div>
  `;
};

/** The post that this one shares is drawn within it: readers may not have seen the original. */
export const sharedFeed: Region = (card) => {
  const { sharedFeed: shared } = card.entry;
  // An undefined value means that the post shares nothing, while null means that the shared post
  // is gone. The two must stay apart, as the second one draws a notice.
  if (shared === undefined || card.detailView) return nothing;
  if (!shared) {
    return html`
      <div class="shared-container">${translateKey('SHAREDPOSTGONE')}</div>
    `;
  }
  // Takes the event of the inner card and emits one of the same name from this card, so that
  // listeners on the outer card get it. openTappedPart then finds the author through the
  // sharedFeed of the outer record.
  const handOn = (event: Event): void => {
    event.stopPropagation();
    card.emit(event.type, true);
  };
  // The class shared-feed is more than styling: it makes the inner card emit sharedUserClicked and
  // sharedMediaClicked instead of the plain names. The name of the user replaces the stored
  // heading unless it is empty.
  return html`
    <div class="shared-container">
      ${lateElement(
        'zux-card-feed',
        {
          className: 'shared-feed',
          previewMode: card.previewMode,
          modalMode: card.modalMode,
          entry: { ...shared, heading: userDisplayName(shared.user) || shared.heading },
        },
        { listeners: { sharedUserClicked: handOn, sharedMediaClicked: handOn } },
      )}
    </div>
  `;
};

/**
 * Called by the media region and by sharedEvent. Without eventConfigs it draws nothing, so callers
 * need not test for an event.
 */
export function renderEvent(card: FeedCard) {
  const configs = card.entry.eventConfigs as CalendarEventConfig | null | undefined;
  if (!configs) return nothing;
  const { documents, actions } = configs;
  return html`
    <div class="event-container">
      ${CardEvent({ configs })} ${renderDocuments(documents)}
      ${actions?.length ? EventActions({ actions, extraClasses: { 'single-row': true } }) : nothing}
    </div>
  `;
}

/**
 * Outside the detail view the media region has already drawn the event under the pictures. The
 * detail view has no media region, so there the event must come from here.
 */
export const sharedEvent: Region = (card) => (card.entry.mediaSrc?.length && !card.detailView ? nothing : renderEvent(card));
