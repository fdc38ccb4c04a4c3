/** The bar above a conversation, with the people in it and buttons for actions. */
import { html, nothing } from 'lit';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon-button';
import '../foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '../foundation/overlays/presenters';
import '../widgets/lists/zux-avatars';
import '../widgets/zux-avatar';
import '../widgets/zux-header';
import '../widgets/zux-navbar';
import type { ChatUser } from './chat-message-display';
import type { ZuxChat } from './zux-chat';

/**
 * A button that stands between the video call and the menu button. Only its icon is seen; `text`
 * becomes the label for screen readers.
 */
export interface HeaderExtraAction {
  text: string;
  icon: string;
  color?: string;
  cssClass?: string;
  handler(event: Event): unknown;
}

/**
 * A `heading` that isn't empty switches to the other header, which reads only `heading`,
 * `subheading`, `user` and `canClose`. The remaining options then have no effect on the header.
 */
export interface ChatAdvancedOptions {
  /** For the compact chat in a corner of the page. */
  popupMode?: boolean;
  /** With a heading, the header shows `user` and, with `canClose`, a button that closes the chat. */
  heading?: string;
  subheading?: string;
  user?: ChatUser | null;
  canClose?: boolean;
  /**
   * Runs on a click anywhere in the header that nothing inside it has stopped. The round buttons
   * stop theirs, and so does the name in a conversation with one person.
   */
  headerFn?: () => unknown;
  extraEndActions?: HeaderExtraAction[];
  /** The visit of a customer, who has only this one conversation. */
  waitlist?: unknown;
}

interface RoundButton {
  icon: string;
  label: string;
  act(event: Event): unknown;
  size: string;
  color?: string;
  cssClass?: string;
}

/**
 * Draws an icon button for either end of the bar. The click is stopped before `act` runs, because
 * it would otherwise bubble up to the header and run `headerFn` too. `act` runs while the event is
 * still being dispatched, so it can read `currentTarget`, as the menu button does to name its
 * host.
 */
const round = ({ icon, label, act, size, color = 'ink', cssClass = '' }: RoundButton, slot = 'end') => html`
  <zux-icon-button
    icon=${icon}
    slot=${slot}
    class=${cssClass}
    size=${size}
    color=${color}
    aria-label=${label}
    @click=${(event: Event) => {
      event.stopPropagation();
      act(event);
    }}
  ></zux-icon-button>
`;

/**
 * Draws the header for normal reading, with everything taken from the chat at each render. Presses
 * go back to the chat as events or calls, so nothing is stored here.
 */
export function renderReadOnlyHeader(chat: ZuxChat) {
  const { advancedOptions = {}, closeIcon, heading = '', isOnline, isMultiple, isOver } = chat;
  if (advancedOptions.heading) return renderAdvancedHeader(chat, advancedOptions);
  const { popupMode = false, headerFn, waitlist, extraEndActions = [] } = advancedOptions;
  const size = popupMode ? 'small' : 'medium';
  // Exactly one user and no background picture. With a background or several users, there is no
  // single person to show.
  const isDirect = !chat.background && chat.users.length === 1;
  // In a direct conversation a press on the name opens the person, and stops there. Otherwise the
  // event is left alone, so that it reaches `headerFn` on the header.
  const showPerson = (event: Event): void => {
    if (!isDirect) return;
    event.stopPropagation();
    chat.showUser(chat.users[0]);
  };
  // On a web host the close button appears only if `closeIcon` is set; elsewhere it is there in
  // any case, with `left` as its fallback. The line below the name needs a conversation that is
  // neither multiple nor a waitlist. A popup shows it only once `isOver` is set, so it tells of a
  // deactivated user but not of who is online.
  return html`
    <zux-header @click=${() => headerFn?.()}>
      <zux-navbar .centerTitle=${false} class=${popupMode ? 'app-color chat no-shadow' : ''}>
        ${
          closeIcon || !isWebHost(chat)
            ? round(
                {
                  icon: closeIcon || 'left',
                  label: translateKey('CLOSE'),
                  act: () => chat.emit('closePage', true),
                  size,
                  color: popupMode ? 'light' : 'ink',
                },
                'start',
              )
            : nothing
        }
        <div class="heading ${popupMode ? 'light small' : ''} ${isDirect ? 'tappable' : ''}" @click=${showPerson}>
          ${renderAvatars(chat)}
          <div>
            <bdi class="title">${heading}</bdi>
            ${
              !isMultiple && !waitlist && (isOver || !popupMode)
                ? html`
                    <span class="subheading">${translateKey(isOver ? 'USERDEACTIVATED' : isOnline ? 'ONLINE' : 'OFFLINE')}</span>
                  `
                : nothing
            }
          </div>
        </div>
        ${
          chat.canVideoCall && !popupMode
            ? round({
                icon: 'videocamera',
                label: translateKey('VIDEOCALL'),
                act: () => chat.emit('startVideocall', true),
                size,
                color: 'app-color',
              })
            : nothing
        }
        ${extraEndActions.map(({ text, icon, color, cssClass, handler }) =>
          round({ icon, label: text, act: handler, size, color, cssClass }),
        )}
        ${
          popupMode || waitlist
            ? nothing
            : round({
                icon: 'more',
                label: translateKey('MORE'),
                size,
                cssClass: 'show-more',
                act: (event) => chat.emit('showMore', { host: event.currentTarget, ev: event }),
              })
        }
      </zux-navbar>
    </zux-header>
  `;
}

/**
 * Picks one picture or a grid. A background wins over the users: it is drawn square, without a
 * user and without the online sign.
 */
function renderAvatars(chat: ZuxChat) {
  const { background, users, isOnline, advancedOptions } = chat;
  const isPopup = advancedOptions?.popupMode;
  const size = isPopup ? 'extra-small' : isWebHost(chat) ? 'medium' : 'small';
  if (background || users.length === 1) {
    return html`
      <zux-avatar
        aria-hidden="true"
        size=${size}
        .imgSrc=${background}
        .user=${background ? undefined : users[0]}
        .frame=${background ? 'square' : 'circle'}
        .isOnline=${!background && isOnline}
      ></zux-avatar>
    `;
  }
  // A popup has no room for the grid, so with no user or several it shows the heading alone. The
  // copy is a new array at each render, so Lit sets the property again even if `users` was changed
  // in place.
  return isPopup
    ? nothing
    : html`
        <zux-avatars size="extra-small" layout="grid" .users=${[...users]}></zux-avatars>
      `;
}

/** The header of a customer's conversation with a store. */
function renderAdvancedHeader(chat: ZuxChat, { heading, subheading, user, canClose }: ChatAdvancedOptions) {
  // The header itself has no click handler here, so `headerFn` isn't called. The close button
  // dismisses the top modal instead of emitting `closePage`, and a missing `subheading` leaves its
  // span empty.
  return html`
    <zux-header>
      <zux-navbar .centerTitle=${false}>
        <div class="heading">
          <zux-avatar size="small" aria-hidden="true" .user=${user}></zux-avatar>
          <div>
            <bdi class="title">${heading}</bdi>
            <span class="subheading">${subheading ?? nothing}</span>
          </div>
        </div>
        ${
          canClose
            ? round({ icon: 'close', label: translateKey('CLOSE'), act: () => dismissTopModal(undefined, chat), size: 'medium' })
            : nothing
        }
      </zux-navbar>
    </zux-header>
  `;
}

/** The header while the user chooses messages. */
export const renderEditableHeader = (chat: ZuxChat) => html`
  <zux-header class="delete-mode-header">
    <zux-navbar>
      <zux-button slot="start" fill="transparent" color="app-color" @click=${() => chat.selectAll()}>
        ${translateKey('SELECTALL')}
      </zux-button>
      <zux-button slot="end" fill="transparent" color="app-color" @click=${() => chat.emit('closeDeleteMode')}>
        ${translateKey('CANCEL')}
      </zux-button>
    </zux-navbar>
  </zux-header>
`;

/**
 * The event carries no messages, so whoever handles it must know which ones are chosen. A count of
 * 0 disables the button and, like 1, takes the singular text; from 2 on it is the plural, with the
 * number filled in.
 */
export const renderDeleteModeFooter = (chat: ZuxChat, count: number) => html`
  <button
    type="button"
    class="delete-mode-footer ${count ? 'app-color' : 'disabled'}"
    ?disabled=${!count}
    @click=${() => chat.emit('deleteMessages')}
  >
    <zux-icon name="delete"></zux-icon>
    ${translateKey(count > 1 ? 'DELETE_MESSAGES' : 'DELETE_MESSAGE', { number: count })}
  </button>
`;
