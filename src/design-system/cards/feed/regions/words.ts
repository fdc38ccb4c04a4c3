/** The texts of a post. */
import { html, nothing } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { userMarkdown } from '../../../foundation/fields/user-markup';
import { isMediaMessage } from '@helpers/chat-media';
import { isDisplayOnlyField, type TypedField } from '@helpers/conditions/field-kinds';
import { fixRichTextVideos, linkifyUrls } from '@helpers/markup';

import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import '../../../foundation/components/zux-icon';
import '../../../widgets/overlays/zux-mention-tag';
import '../../../widgets/zux-avatar';
import '../../../widgets/zux-tag';
import '../../../widgets/zux-truncate';
import { lateElement } from '../../late-element';
import '../../zux-card-translation';
import type { OpenedParts } from '../opened-parts';
import type { Region } from '../region';

/** How many words of a long text a list shows. */
const SHOWN_WORDS = 20;

export const scheduledDate: Region = ({ entry: { scheduledDate: date } }) =>
  date
    ? html`
        <zux-tag class="scheduled-date" color="energized">
          <zux-icon slot="start" name="calendar" size="small"></zux-icon>
          ${date}
        </zux-tag>
      `
    : nothing;

/**
 * The card also calls this one directly: in blockMode the overlay stands in place of the whole
 * content, and the list of regions is not consulted.
 */
export const blockOverlay: Region = ({ entry }) =>
  entry.blockMode
    ? html`
        <div class="block-overlay"><zux-icon name="lock" color="stable"></zux-icon></div>
      `
    : nothing;

export const title: Region = ({ entry }) =>
  entry.title
    ? html`
        <h3 dir="auto">${entry.title}</h3>
      `
    : nothing;

/**
 * Dialogs and the detail view get the whole text as markup, lists a shortened one that can be
 * unfolded. An empty description draws nothing, not even the line about its source.
 */
export const description: Region = (card) => {
  const { description: text = '', fieldTitle, extraClass = '' } = card.entry;
  if (!text) return nothing;
  const { opened, modalMode } = card;
  const isWhole = modalMode || card.detailView;
  // The two flags are opposites: the event of zux-truncate carries true when the text is
  // collapsed, so it is negated for isExpanded, while viewMoreToggled passes it on unchanged.
  // Keeping the state in opened lets a later drawing show the text as the reader left it. The
  // class is compared as a whole word, so only a class of exactly "blog" hides the button.
  return html`
    <div class="description" dir="auto">
      ${
        fieldTitle
          ? html`
              <p class="source">
                ${translateKey('DERIVEDFROM')}
                <b>"${translateStoredText(fieldTitle)}"</b>
                ${translateKey('ZUVEXAIN')}
              </p>
            `
          : nothing
      }
      ${
        isWhole
          ? userMarkdown(fixRichTextVideos(text))
          : html`
              <zux-truncate
                class="card-feeds"
                .content=${linkifyUrls(fixRichTextVideos(text))}
                .maxLength=${SHOWN_WORDS}
                .collapsed=${!opened.isExpanded}
                byWords
                ?showEllipsisButton=${!extraClass.split(' ').includes('blog')}
                @contentToggled=${({ detail }: CustomEvent<boolean>) => {
                  opened.isExpanded = !detail;
                  card.emit('viewMoreToggled', detail);
                }}
              ></zux-truncate>
            `
      }
    </div>
  `;
};

export const hashtags: Region = ({ entry: { tags } }) => {
  // Entries that are not strings, and empty ones, are dropped before the length is tested, so a
  // list of nothing but such entries leaves no empty paragraph. Within this region the name hides
  // the imported words function.
  const words = (tags ?? []).filter((tag): tag is string => typeof tag === 'string' && tag !== '');
  return words.length
    ? html`
        <p class="feed-hashtags" dir="auto">${words.map((tag) => `#${translateStoredText(tag).toLowerCase()} `)}</p>
      `
    : nothing;
};

export const translation: Region = ({ entry, opened }) => {
  // A remembered translation counts only while the description is the one it was made from. When
  // the text changes, the empty object takes its place, and the old translation is neither shown
  // nor passed on. A descriptionTranslated on the entry wins over the remembered text.
  const { translatedText, isTranslationShown }: OpenedParts = opened.translatedFrom === entry.description ? opened : {};
  return entry.translationCallback
    ? html`
        <zux-card-translation
          formatted
          .source=${entry.description}
          .load=${entry.translationCallback}
          .translatedText=${entry.descriptionTranslated ?? translatedText}
          ?shown=${isTranslationShown}
          @translationToggled=${({ detail }: CustomEvent<{ text?: string; isShown: boolean }>) => {
            opened.translatedFrom = entry.description as string | undefined;
            opened.translatedText = detail.text;
            opened.isTranslationShown = detail.isShown;
          }}
        ></zux-card-translation>
      `
    : nothing;
};

/** Answers of a form, where there are any. */
export const uiFields: Region = ({ entry, classList }) => {
  const { fields, data } = entry.uiFields ?? {};
  // The class list of the host tells where the card stands; in these two places the answers are
  // left out even when there are some.
  const isPlaceless = classList.contains('map') || classList.contains('grid-cell');
  // Only null and undefined count as unanswered, so 0, false and an empty string still bring up
  // the form. A single field that is for display only is enough as well, whatever the data holds.
  const isAnswered = fields?.some(
    (field) => isDisplayOnlyField(field as TypedField) || (data?.[(field as { name: string }).name] ?? null) !== null,
  );
  if (!isAnswered || isPlaceless) return nothing;
  // The guard compares fields and data by identity and builds the form again only when one of them
  // is another object. Changing either in place therefore does not redraw it; pass a new array or
  // object.
  return html`
    <div class="uifield-container">
      ${guard([fields, data], () =>
        lateElement('zux-form-dynamic', {
          className: 'inline in-card secondary',
          scrollable: false,
          forceReadonly: true,
          formInputSize: 'medium',
          slides: [{ title: '', items: fields }],
          data,
          suffix: entry.uiFieldsSuffix ?? '',
          showTabs: false,
          showRecap: false,
        }),
      )}
    </div>
  `;
};

/** The questions of a poll that cannot be answered here. */
export const poll: Region = ({ entry: { pollTitle, pollAnswers, pollIsLong } }) =>
  pollTitle
    ? html`
        <dl class="poll-container">
          <dt>${translateKey(pollIsLong ? 'POLLLINKEXISTING' : 'POLLTITLE')}</dt>
          <dd dir="auto">${translateStoredText(pollTitle)}</dd>
          ${(pollAnswers ?? []).filter(Boolean).map(
            (answer) => html`
              <dt>${translateKey('ANSWER')}</dt>
              <dd dir="auto">${translateStoredText(answer)}</dd>
            `,
          )}
        </dl>
      `
    : nothing;

interface Comment {
  text?: string;
  user?: object | null;
  mediaSrc?: unknown[];
}

/**
 * Lists and the detail view show the comment; a plain dialog does not. The whole line is a button
 * that calls firstCommentHandler, if the entry has one.
 */
export const firstComment: Region = ({ entry, modalMode, detailView }) => {
  const comment = entry.firstComment as Comment | null | undefined;
  if (!comment || (modalMode && !detailView)) return nothing;
  const { user, text = '' } = comment;
  // Line breaks are removed before the test, so that a media message is recognised even with a
  // <br> around it. Attached media decide the matter without looking at the text.
  const isMedia = Boolean(comment.mediaSrc?.length) || isMediaMessage({ message: text.replace(/<br\s*\/?>/gi, '') });
  // Without this stop the click would also reach the article and emit outerClicked.
  const open = (event: Event): void => {
    event.stopPropagation();
    entry.firstCommentHandler?.();
  };
  return html`
    <button type="button" class="first-comment" @click=${open}>
      ${
        user
          ? html`
              <zux-avatar size="extra-small" .user=${user}></zux-avatar>
            `
          : nothing
      }
      ${
        isMedia
          ? html`
              <span class="view-media">${translateKey('VIEWMEDIA')}</span>
            `
          : html`
              <span class="words" dir="auto">${words(text)}</span>
            `
      }
    </button>
  `;
};
