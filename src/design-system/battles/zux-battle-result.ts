/** Shows who has won a battle, and the results of both players. Before the opponent has played, only the user's result is there. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import type { BattleListEntry } from '@models/battle.model';
import { assetUrl } from '../foundation/asset-url';
import '../foundation/components/zux-icon';
import { battleOutcome } from '@helpers/battle-outcome';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-empty-state';
import '../widgets/zux-avatar';

/**
 * `render` asks `battleOutcome` for one word and derives the band, the picture and the texts from
 * it. `renderRow` then adds one line of figures at a time, with the user on the left and the
 * opponent on the right.
 */
@customElement('zux-battle-result')
export class ZuxBattleResultComponent extends ZuxElement {
  /**
   * `.bottom` is a grid of two columns, and its negative top margin pulls the avatars up over the
   * edge of the band. An `h2` spans both columns, so the two pills after it always fall side by
   * side. `--band` is not set here: `render` puts it on `.top` as an inline style, since the
   * picture depends on the outcome.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
        text-align: center;
      }
      .top {
        display: grid;
        justify-items: center;
        gap: var(--spacing-08);
        padding: 4.5rem var(--spacing-24) 3.5rem;
        /* The band is light in both themes. */
        color: var(--anthracite);
        background: var(--band) center / auto 100% repeat-x;
      }
      .picture {
        position: relative;
        width: min(15rem, 60vw);
        height: 12rem;
      }
      .picture::after {
        position: absolute;
        inset: auto 15% -0.25rem;
        z-index: 0;
        height: 0.75rem;
        border-radius: 50%;
        background: rgb(0 0 0 / 12%);
        content: '';
      }
      .lost .picture::after,
      .drawn .picture::after {
        inset-inline: 10% 20%;
      }
      :is(.waiting, .givenup) .picture::after {
        content: none;
      }
      img,
      zux-empty-state {
        position: relative;
        z-index: 1;
        width: 100%;
        height: 100%;
        object-fit: contain;
      }
      h1 {
        margin: var(--spacing-16) 0 0;
        font-size: var(--font-size-32);
        font-weight: var(--font-weight-900);
        line-height: 1.2;
        text-wrap: balance;
      }
      .message {
        display: -webkit-box;
        min-height: 1.4em;
        margin: 0;
        overflow: hidden;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 2;
      }
      .bottom {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        gap: var(--spacing-08);
        max-width: 32rem;
        margin: -1.75rem auto 0;
        padding: 0 var(--spacing-16) var(--spacing-32);
      }
      .player {
        display: grid;
        justify-items: center;
        gap: var(--spacing-08);
        font-weight: var(--font-weight-700);
      }
      .player zux-avatar {
        border: 3px solid var(--surface);
        border-radius: 50%;
      }
      .player span {
        max-width: 100%;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      h2 {
        grid-column: 1 / -1;
        margin: var(--spacing-16) 0 0;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-400);
      }
      .pill {
        display: flex;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-08);
        min-height: 2.5rem;
        border-radius: 2rem;
        background: oklch(from var(--app-color) min(l, 0.53) c h);
        color: var(--light);
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
      }
      .pill.theirs {
        background: var(--anthracite);
      }
      .pill.missing {
        background: var(--line);
      }
    `,
  ];

  @property({ attribute: false }) entry?: BattleListEntry | null;

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    // The outcome serves as a CSS class, as part of the text keys and as the choice of pictures.
    // "won" has the yellow band and the trophy, "waiting" and "givenup" have the empty state on
    // grey, and any other outcome has the defeat trophy on grey. A new outcome therefore needs its
    // own two texts, and a look at the styles above.
    const outcome = battleOutcome(entry);
    // The defaults stand in for undefined only; a null would pass through to the texts.
    const { questions = 0, opponent, user, points = 0 } = entry;
    const asset = (name: string): string => assetUrl(`./assets/battle-result/${name}.svg`);
    // With `||` an empty first name also falls back to the display name, which `??` would not do.
    const name = opponent?.firstName || userDisplayName(opponent);
    // "drawn" becomes BATTLEDRAWN, from which the template makes the keys BATTLEDRAWNTITLE and
    // BATTLEDRAWNTEXT.
    const key = `BATTLE${outcome.toUpperCase()}`;
    // A score of 7 in a battle of 10 questions passes amount 7 and all 10. A missing score counts
    // as 0.
    const right = (score = 0): string => translateKey('AMOUNTOF', { amount: score, all: questions });
    return html`
      <div class="top ${outcome}" style='--band:url("${asset(outcome === 'won' ? 'yellow_background' : 'grey_background')}")'>
        <div class="picture">
          ${
            outcome === 'waiting' || outcome === 'givenup'
              ? html`
                  <zux-empty-state type="battle"></zux-empty-state>
                `
              : html`
                  <img alt="" src=${asset(outcome === 'won' ? 'trophy' : 'trophy_defeat')} />
                `
          }
        </div>
        <h1>${translateKey(`${key}TITLE`)}</h1>
        <p class="message">${translateKey(`${key}TEXT`, { name, smart_count: points })}</p>
      </div>
      <div class="bottom">
        <div class="player">
          <zux-avatar size="large" .user=${user}></zux-avatar>
          <span>${translateKey('BATTLEYOU')}</span>
        </div>
        <div class="player">
          <zux-avatar size="large" .user=${opponent}></zux-avatar>
          <span dir="auto">${userDisplayName(opponent)}</span>
        </div>
        ${this.renderRow('BATTLERIGHTANSWERS', 'check', right(entry.score), right(entry.opponentScore))}
        ${this.renderRow('BATTLETIME', 'stop-watch', timeOf(entry.userDuration), timeOf(entry.opponentDuration))}
      </div>
    `;
  }

  /**
   * Returns three siblings without a wrapper, because each has to be a cell of the `.bottom` grid
   * itself. The caller works out `theirs` even when the opponent has not played, and missing
   * values then give 0 or "0:00". `hasOpponentPlayed` decides whether that text is shown, so such
   * a zero does not pass for a real result. The empty pill has a label instead, as it holds no
   * text that a screen reader could read.
   */
  private renderRow(caption: string, icon: string, mine: string, theirs: string) {
    // A function, so that both pills get the same icon, each with its own text.
    const value = (text: string) => html`
      <zux-icon name=${icon} size="small"></zux-icon>
      ${text}
    `;
    return html`
      <h2>${translateKey(caption)}</h2>
      <div class="pill">${value(mine)}</div>
      ${
        this.entry?.hasOpponentPlayed
          ? html`
              <div class="pill theirs">${value(theirs)}</div>
            `
          : html`
              <div class="pill missing" role="img" aria-label=${translateKey('BATTLENOTPLAYED')}></div>
            `
      }
    `;
  }
}

/** 65 seconds as "1:05". */
function timeOf(seconds = 0): string {
  // Rounds before splitting into minutes and seconds: 119.6 becomes 120 and gives "2:00". Rounding
  // only the rest would turn 59.6 into 60 and give "1:60".
  const whole = Math.round(seconds);
  // The seconds have two digits, so 5 gives "0:05". There are no hours: 3600 gives "60:00".
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
