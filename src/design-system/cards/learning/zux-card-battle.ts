/**
 * A battle that waits: for the user, who accepts or plays it from here, or for the opponent. A table shows the opponent
 * alone.
 *
 * @fires changeStatus
 * @fires play
 */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import type { BattleListEntry } from '@models/battle.model';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { formatDuration } from '@helpers/dates';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-avatar';
import { shownEmail } from '../entries/people-entry';
import { ZuxCard } from '../zux-card';

/**
 * isGridCell is one of two ways into the short table form; the host class grid-cell is the other.
 */
type Entry = BattleListEntry & { isGridCell?: boolean };

/**
 * The code here never alters the entry. A tap on a button emits an event, and the card keeps its
 * buttons until whoever listens hands it an entry with another status.
 */
@customElement('zux-card-battle')
export class ZuxCardBattleComponent extends ZuxCard<Entry> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      :host(:not(.grid-cell)) {
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        cursor: default;
      }
      .top {
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
      }
      .who {
        flex: 1;
        min-width: 0;
      }
      .name,
      .course {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .name {
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
      .course {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .course zux-icon {
        vertical-align: -0.15em;
      }
      .points {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        padding: var(--spacing-04) var(--spacing-12-deprecated);
        border-radius: 2rem;
        background: color-mix(in srgb, var(--light-orange) 18%, var(--surface));
        color: var(--ink);
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
      }
      .points zux-icon {
        color: var(--light-orange);
      }
      .score {
        margin-top: var(--spacing-08);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .buttons {
        display: grid;
        grid-auto-flow: column;
        grid-auto-columns: minmax(0, 1fr);
        gap: var(--spacing-08);
        margin-top: var(--spacing-16);
      }
    `,
  ];

  /**
   * Has two forms: a short one for tables with avatar, name and email, and the full card with
   * course, points, own result and buttons. Without an entry it draws nothing.
   */
  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    const { opponent, courseName, points } = entry;
    // Either sign is enough. Returning here leaves out the buttons too, so a card in a table emits
    // neither changeStatus nor play.
    if (entry.isGridCell || this.has('grid-cell')) {
      return html`
        <div class="top">
          <zux-avatar instant .user=${opponent}></zux-avatar>
          <div class="who">
            <div class="name" dir="auto">${userDisplayName(opponent)}</div>
            <div class="course">${shownEmail(opponent)}</div>
          </div>
        </div>
      `;
    }
    // Points fall back to 0 in the label as well as in the visible number, so that both tell the
    // same. The score and the buttons decide for themselves, by battleStatus, whether they appear.
    return html`
      <div class="top">
        <zux-avatar .user=${opponent}></zux-avatar>
        <div class="who">
          <div class="name" dir="auto">${userDisplayName(opponent)}</div>
          <div class="course" dir="auto">
            <zux-icon name="lesson" size="small"></zux-icon>
            ${translateStoredText(courseName)}
          </div>
        </div>
        <div class="points" aria-label=${translateKey('BATTLESTAKEOF', { smart_count: points ?? 0 })}>
          <zux-icon name="star" size="small"></zux-icon>
          ${points ?? 0}
        </div>
      </div>
      ${this.renderScore(entry)} ${this.renderButtons(entry)}
    `;
  }

  /**
   * Shows the user's own result while the opponent has still to play. The defaults stand in for
   * undefined fields but not for null: an entry with score 4 and no questions passes 4 and 0 to
   * the text.
   */
  private renderScore({ battleStatus, score = 0, questions = 0, userDuration = 0 }: Entry) {
    if (battleStatus !== 'waiting') return nothing;
    const text = translateKey('BATTLEOWNRESULT', { score, questions, duration: formatDuration(userDuration) });
    return html`
      <div class="score">${text}</div>
    `;
  }

  /**
   * Picks the buttons by status: pending offers declining and accepting, accepted offers
   * withdrawing and playing, toplay offers playing alone. Any other status, or none, gives an
   * empty list.
   */
  private renderButtons({ battleStatus, hasOpponentPlayed }: Entry) {
    // This local `change` builds a button, while `this.change` emits the event when that button is
    // tapped. The status is the one asked for, not the current one: accepting a pending battle
    // asks for 'toplay'.
    const change = (text: string, status: string, isMain = false) => this.renderButton(text, isMain, () => this.change(status));
    // The play event carries the entry itself, whereas changeStatus carries an object with item
    // and status, so listeners have to read the two differently.
    const play = () => this.renderButton('ZUVEXAPLAY', true, () => this.emit('play', this.entry));
    // Once the opponent has played, an accepted battle can no longer be withdrawn from here.
    // `nothing` then takes the place of that button and adds no element, so the play button fills
    // the whole row of the grid.
    const buttons =
      battleStatus === 'pending'
        ? [change('BATTLEREJECT', 'declined'), change('BATTLEACCEPT', 'toplay', true)]
        : battleStatus === 'accepted'
          ? [hasOpponentPlayed ? nothing : change('DELETEREQUEST', 'deleted'), play()]
          : battleStatus === 'toplay'
            ? [play()]
            : [];
    // The wrapper has a top margin, so it is left out when there are no buttons; otherwise an
    // empty gap would stay below the card's text.
    return buttons.length
      ? html`
          <div class="buttons">${buttons}</div>
        `
      : nothing;
  }

  /**
   * The main button is solid in the app colour and the others are outlined. The text is a
   * translation key, not the finished words.
   */
  private renderButton(text: string, isMain: boolean, handler: () => void) {
    const onClick = (event: Event): void => {
      // The row around must not take the click for one of its own.
      event.stopPropagation();
      // Runs after the click has been stopped, so the surrounding row stays out of it even if the
      // handler throws.
      handler();
    };
    return html`
      <zux-button color=${isMain ? 'app-color' : 'light'} fill=${isMain ? 'solid' : 'outline'} @click=${onClick}>
        ${translateKey(text)}
      </zux-button>
    `;
  }

  /**
   * Sends the wish together with the entry it concerns; the entry's own battleStatus stays as it
   * was.
   */
  private change(status: string): void {
    this.emit('changeStatus', { item: this.entry, status });
  }
}
