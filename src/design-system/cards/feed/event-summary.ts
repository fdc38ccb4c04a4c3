/** An event within a post: when and where it is, who comes, and the reader's own answer. */
import { html, nothing } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { formatDate, formatPeriod } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { openLink, safeAddress } from '@helpers/open-link';
import { capitalizeFirst, translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import '../../widgets/zux-avatar';
import type { CardUser } from '../card-entry';
import type { CalendarEventConfig } from '../entries/feed-entry';

/**
 * How many faces stand before the attendance text; further guests are left to the number in the
 * text.
 */
const FACES = 2;

/**
 * Draws the day, the words and the attendance, and after them the description, hashtags and online
 * room where the event has them. The reader's answer buttons are drawn separately by
 * `EventActions`.
 */
export function CardEvent({ configs }: { configs: CalendarEventConfig }) {
  const { title, startDate, endDate, allDay, address, description, tags, virtualRoomUrl } = configs;
  // Both the button and its click depend on this result and not on the stored address: if
  // `safeAddress` gives nothing back, no button is drawn.
  const room = safeAddress(virtualRoomUrl);
  const enter = (event: Event): void => {
    // The event lies within a post that opens on a tap, so a tap on the room must not travel on to
    // the card.
    event.stopPropagation();
    if (room) openLink(room, '_blank');
  };
  // The day tile is hidden from screen readers because the period beside it tells the date in
  // words. Empty parts are dropped before joining, so an event without an address has no trailing
  // comma.
  return html`
    <div class="event">
      <span class="day" aria-hidden="true">
        <small>${formatDate(startDate, 'MMM')}</small>
        <b>${formatDate(startDate, 'D')}</b>
      </span>
      <div class="words">
        <h3 dir="auto">${translateStoredText(title)}</h3>
        <p>${[formatPeriod(startDate, endDate, allDay ?? false), address].filter(Boolean).join(', ')}</p>
      </div>
      ${EventAttendance({
        info: configs.eventInfo as Attendance | undefined,
        count: configs.totalUserCount ?? 0,
        handler: configs.eventHandler,
      })}
    </div>
    ${
      description
        ? html`
            <p class="event-text" dir="auto">${translateStoredText(description)}</p>
          `
        : nothing
    }
    ${
      tags?.length
        ? html`
            <p class="feed-hashtags">${tags.map((tag) => `#${tag.toLowerCase()} `)}</p>
          `
        : nothing
    }
    ${
      room
        ? html`
            <zux-button class="room" color="light" size="medium" @click=${enter}>
              <zux-icon slot="start" name="videocall" size="small"></zux-icon>
              ${translateKey('ONLINEROOM')}
            </zux-button>
          `
        : nothing
    }
  `;
}

interface ActionsOptions {
  actions: ButtonConfig[];
  extraClasses?: Record<string, boolean>;
}

/**
 * An action without `isVisible` is shown. The function is asked anew at each drawing, so a button
 * can come or go when the card is drawn again.
 */
export function EventActions({ actions, extraClasses = {} }: ActionsOptions) {
  return html`
    <div class=${classMap({ 'event-action-container': true, ...extraClasses })}>
      ${actions.filter(({ isVisible }) => !isVisible || isVisible()).map(renderAction)}
    </div>
  `;
}

function renderAction({ text, icon, iconSlot, iconSize, iconColor, color, type, size, cssClass, handler }: ButtonConfig) {
  const act = (event: Event): void => {
    event.stopPropagation();
    // The handler gets no event, as the tap has already been stopped here.
    handler?.();
  };
  return html`
    <zux-button class=${cssClass ?? ''} color=${color ?? 'light'} type=${type ?? 'button'} size=${size ?? 'medium'} @click=${act}>
      ${
        icon
          ? html`
              <zux-icon
                slot=${iconSlot ?? 'start'}
                name=${icon}
                size=${iconSize ?? 'small'}
                color=${iconColor ?? nothing}
              ></zux-icon>
            `
          : nothing
      }
      <span class="one-line">${text}</span>
    </zux-button>
  `;
}

interface Attendance {
  join?: CardUser[];
}

interface AttendanceOptions {
  info?: Attendance;
  /** How many people are invited. */
  count: number;
  handler?: (event?: Event) => unknown;
}

/**
 * With 0 invited and nobody coming nothing is drawn. With 0 invited and one guest, or 12 invited
 * and no guest, the line appears.
 */
export function EventAttendance({ info, count, handler }: AttendanceOptions) {
  const goers = info?.join ?? [];
  // How many are invited is not known of an event that was written without a network.
  if (!count && !goers.length) return nothing;
  const show = (event: Event): void => {
    event.stopPropagation();
    handler?.();
  };
  return html`
    <button type="button" class="attendance" @click=${show}>
      ${goers.slice(0, FACES).map(
        (user) => html`
          <zux-avatar size="extra-small" .user=${user}></zux-avatar>
        `,
      )}
      <span>${attendanceText(goers, count)}</span>
    </button>
  `;
}

/**
 * The order of the checks matters: no guest gives the number invited, several give their number,
 * and a single one is told apart as the reader or somebody else. For `bob`, `me` and `eve` the
 * text counts 3 and does not single out the reader.
 */
function attendanceText(goers: CardUser[], count: number): string {
  const [first] = goers;
  if (!first) return translateKey('ZUVEXAEVENTUSERSINVITE', { smart_count: count });
  if (goers.length > 1) return translateKey('ZUVEXAAREGOING', { count: goers.length });
  const isMe = first._id === readSession<{ userId?: string }>()?.userId;
  if (isMe) return translateKey('ZUVEXAYOUAREGOING');
  // The first name is preferred, and the display name stands in where there is none.
  return translateKey('ZUVEXAISGOING', { name: capitalizeFirst(first.firstName ?? userDisplayName(first)) });
}
