/** A field for the order of items. They can also be moved between the active group and those that could be added. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isWebHost } from '@helpers/device';
import { generateUniqueId } from '@helpers/ids';
import { type SortMove, makeSortable } from '@helpers/sortable';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type GroupName, type Groups, type ReorderItem, type ReorderValue, groupsOf, moved, valueOf } from './reorder-groups';
import { reorderStyles } from './zux-form-reorder.styles';

@customElement('zux-form-reorder')
export class ZuxFormReorder extends ZuxField<ReorderValue> {
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, reorderStyles];

  @property({ attribute: false }) definition?: ReorderValue;
  /** Further items that can be added. */
  @property({ attribute: false }) defaultValues?: ReorderItem[];
  /** The name of the item that shows its button to remove it. */
  @state() private opened?: string;
  /**
   * Both lists of this field share the id, which is what lets items be dragged from one to the
   * other. Being unique, it keeps them out of other fields.
   */
  private readonly group = generateUniqueId();
  private sortables: { destroy(): void }[] = [];

  /**
   * Worked out at each access from the definition, the current value and the further items. No
   * copy is kept, so each move starts from the latest state.
   */
  private get groups(): Groups {
    return groupsOf(this.definition, this.localValue as ReorderValue | null, this.defaultValues);
  }

  private get hasAvailable(): boolean {
    // An available group in the definition counts even when it is empty, so that items can be
    // moved there; `defaultValues` counts only with at least one item.
    return Boolean(this.definition?.available || this.defaultValues?.length);
  }

  /** Adds an item to the end of the active group. */
  moveToActive({ name, locked }: ReorderItem): Promise<void> | undefined {
    // With three active items the new one gets index 3, behind the last. A locked item is left
    // where it is, and there is no promise to wait for.
    return locked ? undefined : this.changeOutput(moved(this.groups, name, 'active', this.groups.active.length));
  }

  /**
   * The class also switches off the grab cursor in the styles.
   */
  protected override hostClasses() {
    return { readonly: this.isFixed };
  }

  /**
   * The same groups are drawn as for editing; `renderItem` then shows locks in place of the
   * buttons.
   */
  protected override renderReadonly() {
    return this.renderGroups();
  }

  protected override renderEditable() {
    return inputGroup(this, this.renderGroups());
  }

  private renderGroups() {
    const { definition, groups } = this;
    return [
      this.renderGroup('active', definition?.active?.title ?? '', groups.active),
      this.hasAvailable ? this.renderGroup('available', definition?.available?.title ?? 'AVAILABLE', groups.available) : nothing,
    ];
  }

  /**
   * `data-group` is more than a hook for styles: `onDrop` reads from it in which group an item has
   * landed.
   */
  private renderGroup(group: GroupName, title: string, items: ReorderItem[]) {
    return html`
      <h3>${translateKey(title)}</h3>
      <ul class=${group} data-group=${group}>
        ${repeat(
          items,
          ({ name }) => name,
          (item) => this.renderItem(item, group),
        )}
      </ul>
    `;
  }

  private renderItem(item: ReorderItem, group: GroupName) {
    const { name, title, icon, locked } = item;
    const text = translateKey(title ?? name);
    // Wider than the property of the same name, because a disabled field offers no buttons either.
    const isFixed = this.isFixed || this.disabled;
    const isActive = group === 'active';
    // Only one name is kept, so opening an item closes the one that was open before.
    const isOpen = this.opened === name;
    // Removing takes two steps: the minus button only slides the content aside, and the button
    // behind it removes the item. Until then that button is inert, so it cannot be reached with
    // the keyboard. Adding takes one step.
    return html`
      <li class=${`list-item ${group} ${locked ? 'always-active' : ''} ${isOpen ? 'open' : ''}`} data-name=${name}>
        <button type="button" class="remove" ?inert=${!isOpen} @click=${() => this.onRemove(item)}>
          ${translateKey('REMOVE')}
        </button>
        <div class="content">
          ${
            locked || isFixed
              ? html`
                  <zux-icon name="lock" size="small" color="stable"></zux-icon>
                `
              : iconButton({
                  icon: isActive ? 'circle-minor' : 'circle-plus',
                  label: `${translateKey(isActive ? 'REMOVE' : 'ZUVEXAADD')} ${text}`,
                  cssClass: isActive ? 'minus' : 'plus',
                  pressed: isActive ? isOpen : undefined,
                  action: () => (isActive ? (this.opened = isOpen ? undefined : name) : void this.moveToActive(item)),
                })
          }
          ${
            icon
              ? html`
                  <zux-icon name=${icon} size="small"></zux-icon>
                `
              : nothing
          }
          <span class="title">${text}</span>
          ${
            isActive && !isFixed && !locked
              ? iconButton({ icon: 'ranking-toggle', label: `${translateKey('MOVEITEM')} ${text}`, cssClass: 'grip' })
              : nothing
          }
        </div>
      </li>
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const lists = this.renderRoot.querySelectorAll<HTMLElement>('ul');
    const isSorted = !this.isFixed && !this.disabled;
    // Compares the number of sortables with the number that is needed. With two lists and two
    // sortables nothing is done; once the field is disabled none is needed, so both are destroyed.
    // If the available group appears later, one no longer equals two and both are made anew.
    if (this.sortables.length === (isSorted ? lists.length : 0)) return;
    // The old ones must go first, or a list that is still there would be sorted twice.
    this.stopSorting();
    if (!isSorted) return;
    // On the phone an item can only be dragged by its grip, because a finger on the item itself scrolls the page.
    const handle = isWebHost(this) ? '.list-item:not(.always-active) .title, .grip' : '.grip';
    // Starting to drag closes the open item, so its remove button does not stay uncovered.
    const options = { draggable: '.list-item', handle, group: this.group, onStart: () => (this.opened = undefined) };
    this.sortables = Array.from(lists, (list) => makeSortable(list, { ...options, onDrop: (move) => this.onDrop(move) }));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopSorting();
  }

  private stopSorting(): void {
    this.sortables.forEach((sortable) => sortable.destroy());
    // The emptied list lets `updated` see that sortables are needed again after the element
    // returns.
    this.sortables = [];
  }

  /**
   * The item is known by its `data-name` and the group by the list it was dropped on, so sorting
   * within a group and moving between groups take the same path.
   */
  private onDrop({ element, to, indexTo }: SortMove): void {
    const { name = '' } = element.dataset;
    void this.changeOutput(moved(this.groups, name, to.dataset['group'] as GroupName, indexTo));
  }

  /** Makes an item available again. If the field does not have this group, the item is gone. */
  private async onRemove({ name }: ReorderItem): Promise<void> {
    // Closed first, or the item would still be open if it came back to a list.
    this.opened = undefined;
    await this.changeOutput(moved(this.groups, name, 'available', this.groups.available.length));
  }

  /**
   * Dragging, adding and removing all end here, where the groups are turned back into a value with
   * the help of the definition.
   */
  private changeOutput(groups: Groups): Promise<void> {
    return this.setValue(valueOf(groups, this.definition));
  }
}
