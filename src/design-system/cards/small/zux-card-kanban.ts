/** A mission or task on a board. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-avatar';
import type { CardEntry } from '../card-entry';
import { ZuxCard } from '../zux-card';

/**
 * Holds only the two priorities that are not shown as danger.
 */
const PRIORITY_COLORS = new Map([
  ['low', 'success'],
  ['medium', 'warning'],
]);
/**
 * "low" gives success and "medium" gives warning. Any other text gives danger: "high", but also an
 * unknown word or "Low" with a capital.
 */
const priorityColor = (priority: string): string => PRIORITY_COLORS.get(priority) ?? 'danger';

@customElement('zux-card-kanban')
export class ZuxCardKanbanComponent extends ZuxCard {
  /**
   * The title is cut after two lines. The automatic margin on .right pushes the priority and
   * avatar to the end of their line, also when nothing stands before them.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        color: var(--ink-soft);
        font-size: var(--font-size-12);
      }
      .title {
        display: -webkit-box;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 2;
        overflow: hidden;
        color: var(--ink);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
        line-height: 1.4;
        overflow-wrap: anywhere;
      }
      .line,
      .infos,
      .info,
      .right {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
      }
      .line:not(:empty) {
        min-height: var(--spacing-24);
        margin-top: var(--spacing-08);
      }
      .infos {
        flex-wrap: wrap;
        min-width: 0;
      }
      .info {
        gap: var(--spacing-04);
      }
      .reference {
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
        font-weight: var(--font-weight-700);
      }
      .right {
        flex: none;
        margin-inline-start: auto;
      }
    `,
  ];

  /**
   * Places the priority and avatar on the last line of the card. With reference "WIN-12" they
   * stand beside it, and infos keep a line of their own; without a reference they share the line
   * of the infos, or have it to themselves. A card with only a title gets no line below it.
   */
  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    const { title, reference } = entry;
    // Drops gaps in the list and infos with neither icon nor text, so that the length tested below
    // counts only what will be seen and no empty line is drawn.
    const infos = (entry.infos ?? []).filter((info) => info?.icon || info?.text);
    // Made once and placed in one of two spots. The test below compares it with nothing, so
    // renderRight has to return exactly that when it is empty; an empty template would count as
    // content.
    const right = renderRight(entry);
    return html`
      <div class="outer-container">
        <div class="title"><bdi>${title}</bdi></div>
        ${
          infos.length || (!reference && right !== nothing)
            ? html`
                <div class="line">
                  ${
                    infos.length
                      ? html`
                          <div class="infos">${infos.map(renderInfo)}</div>
                        `
                      : nothing
                  }
                  ${reference ? nothing : right}
                </div>
              `
            : nothing
        }
        ${
          reference
            ? html`
                <div class="line">
                  <bdi class="reference">${reference}</bdi>
                  ${right}
                </div>
              `
            : nothing
        }
      </div>
    `;
  }
}

const renderInfo = ({ icon, text }: NonNullable<CardEntry['infos']>[number]) => html`
  <span class="info">
    ${
      icon
        ? html`
            <zux-icon name=${icon} size="small"></zux-icon>
          `
        : nothing
    }
    ${text}
  </span>
`;

/**
 * Either part may be missing: a priority alone draws the arrow, a user alone the avatar.
 */
function renderRight({ priority, user }: CardEntry) {
  if (!priority && !user) return nothing;
  return html`
    <span class="right">
      ${
        priority
          ? html`
              <zux-icon name="big-arrow-up" size="small" color=${priorityColor(priority)}></zux-icon>
            `
          : nothing
      }
      ${
        user
          ? html`
              <zux-avatar size="extra-small" .user=${user}></zux-avatar>
            `
          : nothing
      }
    </span>
  `;
}
