/** How a battle ended. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import type { BattleListEntry } from '@models/battle.model';
import { type BattleOutcome, battleOutcome } from '@helpers/battle-outcome';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-avatar';
import type { AvatarUser } from '../../widgets/zux-avatar';
import { ZuxCard } from '../zux-card';

/**
 * Holds no entry for an outcome besides won and drawn: render falls back to 'DEFEAT' there. The
 * colours follow the same plan, as the plain .outcome rule is the red one and .won and .drawn
 * override it, so a new outcome needs a title here and a rule in the styles.
 */
const TITLES: Partial<Record<BattleOutcome, string>> = { won: 'VICTORY', drawn: 'BATTLEDRAWNTITLE' };

/**
 * In this card isGridCell only reaches the avatars, as their `instant` flag. The layout depends on
 * the host class grid-cell instead.
 */
type Entry = BattleListEntry & { isGridCell?: boolean };

@customElement('zux-card-battle-history')
export class ZuxCardBattleHistoryComponent extends ZuxCard<Entry> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        justify-content: space-between;
        gap: var(--spacing-08);
      }
      :host(:not(.grid-cell)) {
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      :host(.grid-cell) {
        min-width: 250px;
      }
      .participant {
        display: grid;
        justify-items: center;
        gap: var(--spacing-04);
        width: 4rem;
      }
      .name {
        max-width: 100%;
        overflow: hidden;
        color: var(--ink);
        font-size: var(--font-size-12);
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .score {
        flex: 1;
        text-align: center;
      }
      .outcome {
        color: var(--danger-ink);
      }
      .outcome.won {
        color: var(--success-ink);
      }
      .outcome.drawn {
        color: var(--ink-soft);
      }
      .result {
        color: var(--ink);
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
      }
    `,
  ];

  /**
   * Takes the first name that is not empty and does not join them: an empty firstName with
   * lastName 'Berg' gives 'Berg'. The `?? {}` lets the destructuring work before an entry or an
   * opponent is there, and the result is then an empty string.
   */
  getOpponentUserName(): string {
    const { firstName, lastName, username } = this.entry?.opponent ?? {};
    return firstName || lastName || username || '';
  }

  /**
   * A missing score counts as 0, so an entry with score 4 and no opponentScore reads "4 - 0". The
   * user's side gets a translated text as its name, while the opponent's side gets the name from
   * the record.
   */
  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    const outcome = battleOutcome(entry);
    return html`
      ${this.renderParticipant(entry.user, translateKey('ZUVEXAME'))}
      <div class="score">
        <div class="outcome ${outcome}">${translateKey(TITLES[outcome] ?? 'DEFEAT')}</div>
        <div class="result">${entry.score ?? 0} - ${entry.opponentScore ?? 0}</div>
      </div>
      ${this.renderParticipant(entry.opponent, this.getOpponentUserName())}
    `;
  }

  /**
   * Takes the name apart from the user because the two sides find it differently. `dir="auto"`
   * lets a name in a right-to-left script run its own way, whatever the direction of the page.
   */
  private renderParticipant(user: AvatarUser | undefined, name: string) {
    return html`
      <div class="participant">
        <zux-avatar ?instant=${this.entry?.isGridCell} .user=${user}></zux-avatar>
        <span class="name" dir="auto">${name}</span>
      </div>
    `;
  }
}
