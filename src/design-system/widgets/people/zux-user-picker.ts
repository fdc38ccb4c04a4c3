/** A row of people to choose from, beginning with the signed-in user, and a button to add others. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon-button';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import type { AvatarUser } from '../zux-avatar';
import { stripStyles } from './strip.styles';

@customElement('zux-user-picker')
export class ZuxUserPicker extends ZuxElement {
  /**
   * Without iconOnly the strip grows to fill the row. With it the strip is only as wide as its
   * people, so the plus button follows directly after the last one.
   */
  static override styles = [
    baseStyles,
    stripStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
      }
      :host(:not(.iconOnly)) .strip {
        flex: 1;
      }
      /* Room for the ring around the chosen person. */
      .strip button {
        padding: var(--spacing-04);
      }
    `,
  ];

  @property({ attribute: false }) currentUser?: AvatarUser | null;
  /**
   * The element may replace this with its own longer list, so reading it back can give a different
   * array from the one the page set.
   */
  @property({ attribute: false }) usersList: AvatarUser[] = [];
  @property({ type: Boolean }) usePlusIcon = false;
  /**
   * Compared by _id, so a fresh object for the same person keeps the choice.
   */
  @state() private selectedUser?: AvatarUser;

  /**
   * Lets the page move the choice from outside. Unlike select(), it emits no event, so a page that
   * answers userSelected by calling this doesn't start a loop.
   */
  updateSelectedUser(user: AvatarUser): void {
    this.selectedUser = user;
  }

  protected override hostClasses() {
    return { iconOnly: this.usePlusIcon };
  }

  protected override componentWillLoad(): void {
    // The signed-in user is the first choice. Null becomes undefined, which is how this state says
    // that nobody is chosen.
    this.selectedUser = this.currentUser ?? undefined;
    if (this.currentUser) this.usersList = [this.currentUser, ...this.usersList];
  }

  /**
   * Looks after lists that the page assigns later. With user 1 and a new list 2, 3, 4 the row
   * becomes 1, 2, 3, 4; a list that already holds user 1 keeps its order. Lit starts no further
   * update for a property set in willUpdate, so this assignment doesn't repeat itself.
   */
  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    const { currentUser, usersList } = this;
    // Makes a new list, as this one belongs to the page.
    if (currentUser && !usersList.some(({ _id }) => _id === currentUser._id)) this.usersList = [currentUser, ...usersList];
  }

  protected override render() {
    const people = html`
      <div class="strip">${this.usersList.map((user) => this.renderUser(user))}</div>
    `;
    // The order in the array is the order on screen: the plus button ends the row, the filter
    // button begins it.
    return this.usePlusIcon ? [people, this.renderPlus()] : [this.renderFilter(), people];
  }

  private renderUser(user: AvatarUser) {
    // Here hasStoryToView of the avatar marks the chosen person and says nothing about stories.
    // The same value goes into aria-pressed, so the choice isn't told by looks alone.
    const isSelected = user._id === this.selectedUser?._id;
    return html`
      <button type="button" aria-pressed=${isSelected} @click=${() => this.select(user)}>
        <zux-avatar size=${this.usePlusIcon ? 'small' : 'medium'} .user=${user} .hasStoryToView=${isSelected}></zux-avatar>
      </button>
    `;
  }

  private renderFilter() {
    return html`
      <zux-button color="stable-light-to-light-10" aria-label=${translateKey('CHOOSEPEOPLE')} @click=${this.askForMore}>
        <zux-icon name="filter" size="small"></zux-icon>
      </zux-button>
    `;
  }

  private renderPlus() {
    return html`
      <zux-icon-button
        icon="plus"
        icon-size="small"
        size="extra-small"
        color="text-color"
        text="CHOOSEPEOPLE"
        @click=${this.askForMore}
        fill="solid"
      ></zux-icon-button>
    `;
  }

  /**
   * The choice moves at once, without waiting for an answer from the page. Pressing the chosen
   * person again emits the event again.
   */
  private select(user: AvatarUser): void {
    this.selectedUser = user;
    this.emit('userSelected', user);
  }

  /**
   * Handed to the templates unbound, which works because Lit calls a listener with the host
   * element as this. It only reports the wish; the element opens no chooser itself.
   */
  private askForMore(): void {
    this.emit('filterClicked', true);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-user-picker': Raising<ZuxUserPicker, { userSelected: Given }>;
  }
}
