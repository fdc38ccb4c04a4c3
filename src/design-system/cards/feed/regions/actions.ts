/** What can be done with a post: its icons with their counts, and rows of words and buttons. */
import { html, nothing } from 'lit';
import '../../../foundation/components/zux-button';
import '../../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { CardAction, CardIcon } from '../../card-entry';
import type { FeedCard, Region } from '../region';

/** What each icon does, for screen readers. */
const LABELS: Partial<Record<string, string>> = {
  heart: 'LIKEPOST',
  comment: 'COMMENTS',
  share: 'SHARE',
  read: 'READRECEIPTS',
  eye: 'VIEWS',
  flag: 'ZUVEXAFLAG',
  tag: 'ZUVEXATAG',
  pen: 'ANNOTATE',
  like: 'UPVOTE',
  bookmark: 'BOOKMARK',
  verified: 'HASRIGHTANSWER',
};

/**
 * Wraps a handler for controls inside the card, which itself opens on a tap.
 */
const stopped =
  (act: (event: Event) => unknown) =>
  (event: Event): void => {
    // Stopped before acting, so the tap stays here even when the action returns early, as icons do
    // in a preview.
    event.stopPropagation();
    act(event);
  };

/**
 * Looks for the letters anywhere in the class text, so a longer class name that contains `right`
 * also moves the icon to the end.
 */
const isAtEnd = ({ cssClass }: CardIcon): boolean => (cssClass ?? '').includes('right');

/** The number of likes stands right behind the heart. */
export function renderIcons(card: FeedCard, slot?: string) {
  // The likes are placed once, after the first icon at the start, whichever it is. With heart and
  // comment the order is heart, likes, comment. If all icons stand at the end, the likes stand
  // alone before the gap.
  const icons = compactList(card.entry.icons);
  const start = icons.filter((icon) => !isAtEnd(icon));
  const likes = renderTopActions(card);
  return html`
    <div class="feed-icons" slot=${slot ?? nothing}>
      ${start.map((icon, index) => [renderIcon(card, icon), index ? nothing : likes])} ${start.length ? nothing : likes}
      <span class="gap"></span>
      ${icons.filter(isAtEnd).map((icon) => renderIcon(card, icon))}
    </div>
  `;
}

/**
 * An icon with sub-icons opens a menu and its own handler is not called. In a preview neither
 * happens.
 */
function renderIcon(card: FeedCard, { icon, color, text, handler, subIcons }: CardIcon) {
  if (!icon) return nothing;
  const isHeart = icon === 'heart';
  const isLiked = card.entry.isLikedByMe === true;
  const choices = compactList(subIcons) as ButtonConfig[];
  const act = (event: Event): void => {
    if (card.previewMode) return;
    if (choices.length) void showChoices(card, choices, event);
    else handler?.();
  };
  // An own-property check keeps an icon name from matching something every object inherits. An
  // icon missing from the table is announced by its own name, and the count follows: a heart with
  // the text 3 gives its label and then 3.
  const label = Object.hasOwn(LABELS, icon) ? translateKey(LABELS[icon] ?? '') : icon;
  return html`
    <button
      type="button"
      class="icon"
      aria-label=${`${label} ${text ?? ''}`.trim()}
      aria-pressed=${isHeart ? isLiked : nothing}
      aria-haspopup=${choices.length ? 'menu' : nothing}
      @click=${stopped(act)}
    >
      <zux-icon
        name=${icon}
        color=${color ?? 'stable-alt'}
        .allowHeartAnimation=${isHeart}
        .isLiked=${isHeart && isLiked}
      ></zux-icon>
      ${text}
    </button>
  `;
}

async function showChoices(card: FeedCard, contentButtons: ButtonConfig[], event: Event): Promise<void> {
  // Must be read before the first `await`: the browser clears `currentTarget` once the event has
  // been dispatched, and the menu would have no element to belong to.
  const hostElement = event.currentTarget as HTMLElement;
  const { openActionSheet, showContextMenu } = await import('../../../foundation/overlays/presenters');
  // The web host gets a menu at the icon, other hosts an action sheet.
  if (isWebHost(card)) await showContextMenu(null, { contentButtons, hostElement });
  else await openActionSheet(contentButtons, undefined, undefined, hostElement, event);
}

function renderTopActions({ entry }: FeedCard) {
  return compactList(entry.topActions).map(
    ({ text, handler }) => html`
      <button type="button" class="info" @click=${stopped(() => handler?.())}>${text}</button>
    `,
  );
}

export const feedIcons: Region = (card) => {
  // A post with media shows no icons through this region, except in the detail view.
  const { icons, mediaSrc } = card.entry;
  return icons?.length && (!mediaSrc?.length || card.detailView) ? renderIcons(card) : nothing;
};

/** Only for posts without icons: `renderIcons` draws these actions beside the icons. */
export const topActions: Region = (card) =>
  card.entry.topActions?.length && !card.entry.icons?.length
    ? html`
        <div class="info-feed">${renderTopActions(card)}</div>
      `
    : nothing;

/**
 * Actions lacking a text or a handler are dropped first, so a row without usable ones leaves no
 * empty box behind. `name` becomes a class of the row.
 */
export function renderActions(card: FeedCard, actions: CardAction[] | null | undefined, name: string, slot?: string) {
  const shown = compactList(actions).filter(({ text, handler }) => text && handler);
  if (!shown.length) return nothing;
  return html`
    <div class="feed-actions ${name}" slot=${slot ?? nothing}>${shown.map((action) => renderAction(card, action))}</div>
  `;
}

function renderAction(card: FeedCard, action: CardAction & Pick<ButtonConfig, 'cssClass' | 'color' | 'size' | 'fill'>) {
  // The default covers a missing class but not `null`, which is why `cssClass ?? ''` is repeated
  // below.
  const { text, handler, cssClass = '', color, size, fill, icon } = action;
  const act = stopped(() => {
    // Told to the card before the handler runs, for each row that is drawn here and not just the
    // bottom one.
    card.emit('bottomActionClicked', true);
    return handler?.();
  });
  // Compares whole class names: `button wide` gives a real button, while `buttons` gives plain
  // text to tap.
  if ((cssClass ?? '').split(' ').includes('button')) {
    return html`
      <zux-button
        class=${cssClass ?? ''}
        color=${color ?? 'app-color'}
        size=${size ?? 'medium'}
        fill=${fill ?? 'solid'}
        @click=${act}
      >
        ${
          icon
            ? html`
                <zux-icon slot="start" name=${icon} size="small"></zux-icon>
              `
            : nothing
        }
        ${text}
      </zux-button>
    `;
  }
  return html`
    <button type="button" class="feed-bottom-action ${cssClass ?? ''}" @click=${act}>${text}</button>
  `;
}

export const bottomActions: Region = (card) => renderActions(card, card.entry.bottomActions, 'bottom');
export const footerActions: Region = (card) => renderActions(card, card.entry.footerActions, 'footer');
/**
 * Follows the same condition as `feedIcons`, so the icons and the middle row are left out together
 * when a post has media outside the detail view.
 */
export const middleActions: Region = (card) =>
  !card.entry.mediaSrc?.length || card.detailView ? renderActions(card, card.entry.middleActions, 'middle') : nothing;
