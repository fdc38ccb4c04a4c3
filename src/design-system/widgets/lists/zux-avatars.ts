/** Several people in a small place: as overlapping avatars in a row, as a square for a group, or in a list with names. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { escapeMarkup } from '@helpers/markup';
import { userDisplayName } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';
import '../zux-tooltip';

/**
 * Splits the people into those who get an avatar and those counted in one last face. Both kinds go
 * through renderFace, so tooltips and names work alike for them.
 */
@customElement('zux-avatars')
export class ZuxAvatars extends ZuxElement {
  /**
   * The ring in the surface colour sets overlapping faces apart. In a list, min-width 0 lets a
   * face become narrower than its name, without which the ellipsis would not appear.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-flex;
        align-items: center;
        max-width: 100%;
        vertical-align: middle;
      }
      .stack .face {
        border-radius: 50%;
        background: var(--surface);
        box-shadow: 0 0 0 2px var(--surface);
      }
      .stack .face:not(:first-child) {
        margin-inline-start: calc(var(--spacing-04) * -1);
      }
      .stack,
      .face {
        display: flex;
      }
      .grid {
        display: grid;
        grid-template-columns: repeat(2, auto);
        gap: var(--spacing-02);
      }
      .list {
        display: grid;
        gap: var(--spacing-08);
        min-width: 0;
      }
      .list .face {
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
      }
      .name {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    `,
  ];
  static override follows = [];

  @property({ attribute: false }) users: readonly (AvatarUser | null | undefined)[] = [];
  @property() size = 'small';
  @property() layout: 'stack' | 'grid' | 'list' = 'stack';
  /** How many avatars are shown; a number stands for the others. */
  @property({ type: Number }) maxDisplay?: number;
  /** Shows names under the pointer. */
  @property({ type: Boolean }) tooltips = false;

  /**
   * Missing people are dropped before counting, so they neither take a place nor raise the number
   * of others. With six people in a stack, three are shown and the last face reads +3.
   */
  protected override render() {
    const users = (this.users ?? []).filter((user) => !!user);
    const shown = users.slice(0, this.placesFor(users.length));
    const others = users.slice(shown.length);
    return html`
      <div class=${this.layout}>
        ${shown.map((user) =>
          this.renderFace(
            [user],
            html`
              <zux-avatar .user=${user} size=${this.size}></zux-avatar>
            `,
          ),
        )}
        ${
          others.length
            ? this.renderFace(
                others,
                html`
                  <zux-avatar iconText="+${others.length}" size=${this.size}></zux-avatar>
                `,
              )
            : nothing
        }
      </div>
    `;
  }

  /**
   * A given maxDisplay comes before the layout, so it also shortens a list, which otherwise shows
   * everybody. In a grid, four people get four places, but five get three and a +2.
   */
  private placesFor(count: number): number {
    if (this.maxDisplay !== undefined) return this.maxDisplay;
    if (this.layout === 'list') return count;
    // The square of a group has four places. With more than four people, the last one shows how many others there are.
    return this.layout === 'grid' && count === 4 ? 4 : 3;
  }

  /**
   * The names are escaped only for the tooltip's content attribute. The visible name is inserted
   * by lit as text, where escaping would show up as entities. A face that stands for several
   * people has their names, joined by commas, only in its tooltip.
   */
  private renderFace(people: AvatarUser[], face: unknown) {
    const names = people.map((user) => userDisplayName(user)).join(', ');
    return html`
      <span class="face">
        ${
          this.tooltips
            ? html`
                <zux-tooltip hoverable content=${escapeMarkup(names)}>${face}</zux-tooltip>
              `
            : face
        }
        ${
          this.layout === 'list' && people.length === 1
            ? html`
                <span class="name">${names}</span>
              `
            : nothing
        }
      </span>
    `;
  }
}
