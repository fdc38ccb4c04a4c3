/** The last part of a row: states, hashtags, likes and comments, and buttons for actions. */
import { html, nothing } from 'lit';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type TagElement, renderTag } from '../../widgets/render-tag';
import '../../widgets/zux-tag';
import type { CardEntry, CardIcon } from '../card-entry';
import { run } from './run';

/**
 * The list is cut before empty tags are skipped, so an empty one uses up a place: with a, an empty
 * tag, c and d, only a and c are shown.
 */
const MAX_TAGS = 3;

/**
 * `isWeb` admits the menu of actions, `isQuestion` leaves out the date and the icons, and
 * `isSecondaryView` only changes the look of the menu button.
 */
interface TagView {
  isWeb: boolean;
  isQuestion: boolean;
  isSecondaryView: boolean;
}

/**
 * Null, undefined and an empty list all count as not filled.
 */
const isFilled = (list: readonly unknown[] | null | undefined): boolean => Boolean(list?.length);

/**
 * Actions count on the web only, so an entry with nothing but actions has this row there and none
 * on a phone. Tags marked `isDate` or `isSign` do not count, because `renderDates` and
 * `renderSigns` show them elsewhere.
 */
export const hasTagsRow = (entry: CardEntry, isWeb: boolean): boolean =>
  [entry.tags, entry.icons, entry.bottomActions, isWeb ? entry.actions : null].some(isFilled) ||
  Boolean(entry.tagElements?.some(({ isDate, isSign }) => !isDate && !isSign) || (entry.showDateAsTag && entry.date));

/**
 * Gives nothing at all when there is nothing to show, so no empty `.tags` element takes up space
 * or a gap in the row.
 */
export function renderTagsRow(entry: CardEntry, view: TagView) {
  const { isWeb, isQuestion } = view;
  if (!hasTagsRow(entry, isWeb)) return nothing;
  const { tagElements, tags, icons, actions, bottomActions, date, showDateAsTag } = entry;
  // This one flag sets the class and renders the button, so the two cannot disagree. It also
  // proves that `actions` is a filled list, on which the cast below relies.
  const hasMenu = isWeb && isFilled(actions);
  return html`
    <div class="tags ${hasMenu ? 'show-more' : ''}">
      ${
        showDateAsTag && date && !isQuestion
          ? html`
              <zux-tag color="stable-light-to-light-10">
                <zux-icon slot="start" name="calendar" size="extra-small" color="dark-to-light"></zux-icon>
                ${date}
              </zux-tag>
            `
          : nothing
      }
      ${renderStates(tagElements)}
      ${(tags ?? []).slice(0, MAX_TAGS).map((tag) => {
        const text = typeof tag === 'string' ? tag : tag?.tag;
        return text
          ? html`
              <span class="hashtag" dir="auto">#${translateStoredText(text)}</span>
            `
          : nothing;
      })}
      ${isQuestion ? nothing : (icons ?? []).map(renderIcon)}
      ${hasMenu ? renderMenu(actions as ButtonConfig[], view.isSecondaryView) : nothing}
      ${
        isFilled(bottomActions)
          ? html`
              <div class="bottom-actions">
                ${bottomActions?.map(
                  ({ icon, text, handler }) => html`
                    <button class="icon-text" @click=${run(handler)}>
                      ${
                        icon
                          ? html`
                              <zux-icon name=${icon} size="small" color="stable"></zux-icon>
                            `
                          : nothing
                      }
                      ${text}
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

/**
 * Takes the tags that are neither signs nor dates, so none of them appears twice in a row. Without
 * such tags the wrapping span is left out too.
 */
function renderStates(tags: TagElement[] | null | undefined) {
  const states = (tags ?? []).filter(({ isSign, isDate }) => !isSign && !isDate);
  return states.length
    ? html`
        <span class="states">${states.map(renderTag)}</span>
      `
    : nothing;
}

/** Tags that tell one record from another, such as a mission's number: they stand quietly beside the name. */
export function renderSigns(tags: TagElement[] | null | undefined) {
  // A sign with an icon is drawn as a normal tag. One without is plain text in a `bdi`, so that
  // its writing direction cannot reorder the words beside it.
  const signs = (tags ?? []).filter(({ isSign }) => isSign);
  return signs.map((sign) =>
    sign.icon
      ? renderTag(sign)
      : html`
          <bdi class="sign">${sign.innerHTML}</bdi>
        `,
  );
}

/**
 * Keys of translated texts by icon name. An icon that is not listed gets no `aria-label`.
 */
const ICON_TEXTS: Partial<Record<string, string>> = {
  heart: 'ZUVEXALIKES',
  comment: 'COMMENT',
  like: 'UPVOTE',
  verified: 'VERIFIED',
};

/** The label of an icon with its count, for screen readers. */
const labelOf = (icon: string, count: unknown) => {
  // `Object.hasOwn` keeps out inherited names: an icon called "constructor" would otherwise find a
  // function here. A heart with 3 is labelled with its translated word and "3"; without a count,
  // `trim` removes the space left over.
  const key = Object.hasOwn(ICON_TEXTS, icon) ? ICON_TEXTS[icon] : undefined;
  return key ? `${translateKey(key)} ${count ?? ''}`.trim() : nothing;
};

/**
 * The label falls back to `text` when there is no `value`, and a value of 0 is kept. The click
 * goes through `run`, so it does not open the row, even when the icon has no handler.
 */
function renderIcon({ icon, color, value, text, cssClass, handler }: CardIcon) {
  if (!icon) return nothing;
  // Only hearts may be animated, and a heart counts as liked when its colour is `danger`; there is
  // no separate flag in the entry.
  const isHeart = icon === 'heart';
  return html`
    <button class="icon-text ${cssClass ?? ''}" aria-label=${labelOf(icon, value ?? text)} @click=${run(handler)}>
      <zux-icon
        name=${icon}
        size="small"
        color=${color ?? nothing}
        .allowHeartAnimation=${isHeart}
        .isLiked=${isHeart && color === 'danger'}
      ></zux-icon>
      ${icon === 'verified' ? translateKey('VERIFIED') : value}
    </button>
  `;
}

/**
 * The menu code is loaded on the first click. Propagation is stopped and `currentTarget` is read
 * before the `await`, since the browser clears `currentTarget` once the event has been dispatched.
 */
const renderMenu = (actions: ButtonConfig[], isSecondaryView: boolean) => html`
  <button
    class="more ${isSecondaryView ? 'card-icon right' : ''}"
    aria-label=${translateKey('MORE')}
    aria-haspopup="true"
    @click=${async (event: Event) => {
      event.stopPropagation();
      const hostElement = event.currentTarget as HTMLElement;
      const { showContextMenu } = await import('../../foundation/overlays/presenters');
      await showContextMenu(null, { contentButtons: actions, hostElement });
    }}
  >
    <zux-icon name="more" color=${isSecondaryView ? 'stable-alt' : 'dark-to-light'}></zux-icon>
  </button>
`;
