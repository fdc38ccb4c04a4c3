/** The people with the best results in a lesson. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../cards/zux-entity';

@customElement('zux-lesson-highscores')
export class ZuxLessonHighscoresComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .entry {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr);
        gap: var(--spacing-16);
      }
      .line {
        display: flex;
        flex-direction: column;
        align-items: center;
        gap: var(--spacing-08);
      }
      .line::after {
        flex: 1;
        width: 2px;
        background: var(--line);
        content: '';
      }
      h3 {
        margin: 0 0 var(--spacing-08);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-900);
      }
    `,
  ];

  /**
   * The entries are shown in the order in which they arrive: nothing here sorts, shortens or
   * checks the list. Each one is handed on untouched to a zux-entity, which draws it as a rank of
   * a user.
   */
  @property({ attribute: false }) ranks?: object[] | null;

  protected override render() {
    // Missing, null and empty lists are treated alike, so the title and the medal never stand
    // above nothing.
    if (!this.ranks?.length) return nothing;
    // The left column holds the medal and, below it, the line from the styles. That line takes the
    // remaining height of the column, and the grid makes the column as tall as the list, so it
    // grows with the number of entries.
    return html`
      <div class="entry">
        <div class="line"><zux-icon name="medal" color="app-color"></zux-icon></div>
        <div>
          <h3>${translateKey('HIGHSCORES')}</h3>
          ${this.ranks.map(
            (rank) => html`
              <zux-entity .item=${rank} displayType="card-list" entityType="userranks"></zux-entity>
            `,
          )}
        </div>
      </div>
    `;
  }
}
