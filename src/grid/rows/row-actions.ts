/** The actions for a row: as buttons on the row (on the desktop) or beside it (on the phone), or in a menu. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { type ButtonConfig, type EntityAction, buildActionButton } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { openActionSheet, showContextMenu } from '@design-system/foundation/overlays/presenters';
import type { GridProperties } from '../state/grid-properties';
import type { GridItem } from '../state/grid-types';

type Settings = Pick<
  GridProperties,
  'cardType' | 'secondaryActions' | 'secondaryActionsDropdown' | 'showActionsAsMore' | 'displayActionsOnCard'
>;

/** Cards without buttons of their own for these actions. */
const WITHOUT_OWN_ACTIONS = ['card-list', 'card-list-color', 'card-plan', 'card-notification'];
/** How many buttons stand on a row; all further actions are in its menu. */
const INLINE = 2;
const INLINE_ICONS = 3;

export function rowActions(list: Settings, item: GridItem): EntityAction[] {
  const isOnCard = list.cardType === 'card-list' && list.secondaryActionsDropdown;
  if (!list.secondaryActions?.length || isOnCard || !WITHOUT_OWN_ACTIONS.includes(list.cardType)) return [];
  return list.secondaryActions.filter(({ isVisible }) => !isVisible || isVisible(item));
}

/** Divides actions between the row and its menu. When one is forced into the menu, no other takes its place on the row. */
export function splitActions(actions: EntityAction[], item: GridItem, hasIcons: boolean): [EntityAction[], EntityAction[]] {
  const limit = hasIcons ? INLINE_ICONS : INLINE;
  const isInMenu = (action: EntityAction, index: number): boolean => index >= limit || action.forceInMoreMenu?.(item) === true;
  return [actions.filter((action, index) => !isInMenu(action, index)), actions.filter(isInMenu)];
}

const buttonOf = (action: EntityAction, item: GridItem): ButtonConfig => {
  const button = buildActionButton(action, item);
  return { ...button, text: translateKey(button.text ?? '') };
};

/** On the desktop, the buttons are visible while the row is under the pointer or has the focus. */
export function renderRowButtons(list: Settings, item: GridItem, actions: EntityAction[]) {
  if (!actions.length) return nothing;
  const [inline, menu] = splitActions(actions, item, list.displayActionsOnCard);
  // Several buttons with their texts would cover the row where it is narrow: there, a menu contains all actions instead.
  const isWide = inline.length > 1 && !list.displayActionsOnCard;
  return html`
    <div class="options ${isWide ? 'wide' : ''}" role="gridcell" @click=${stop}>
      ${inline.map((action) => {
        const { text, icon, iconColor, disabled, handler } = buttonOf(action, item);
        const isIcon = list.displayActionsOnCard && icon;
        return html`
          <button
            type="button"
            title=${isIcon && text ? text : nothing}
            aria-label=${isIcon && text ? text : nothing}
            ?disabled=${disabled ?? false}
            @click=${handler}
          >
            ${isIcon ? renderIcon(icon, iconColor) : text}
          </button>
        `;
      })}
      ${menu.length ? renderMenuButton(menu, item) : nothing}
      ${
        isWide
          ? html`
              <span class="all">${renderMenuButton(actions, item)}</span>
            `
          : nothing
      }
    </div>
  `;
}

/** A menu button that is always visible, for lists with all actions in one menu. */
export function renderMenuButton(actions: EntityAction[], item: GridItem) {
  const open = (event: MouseEvent): void => {
    event.stopPropagation();
    const host = event.currentTarget as HTMLElement;
    const row = host.closest('.row');
    // The colours of these actions are meant for the buttons beside a row.
    const buttons = actions.map((action) => ({ ...buttonOf(action, item), cssClass: null, iconColor: null }));
    if (row && isWebHost(host)) {
      void showContextMenu(event, {
        hostElement: host,
        contentButtons: buttons,
        contextMenuOpened: { emit: () => row.classList.add('hovered') },
        contextMenuClosed: { emit: () => row.classList.remove('hovered') },
      });
    } else void openActionSheet(buttons, '', {}, host, event);
  };
  return html`
    <button type="button" class="more" aria-label=${translateKey('MORE')} aria-haspopup="menu" @click=${open}>
      <zux-icon name="more"></zux-icon>
    </button>
  `;
}

/** On a phone, the buttons lie beside the row until it is pushed aside. */
export const renderSwipeButtons = (item: GridItem, actions: EntityAction[], done: () => void) =>
  actions.map((action) => {
    const { text, icon, iconColor, cssClass, handler } = buttonOf(action, item);
    const run = (event: Event): void => {
      event.stopPropagation();
      handler?.();
      done();
    };
    return html`
      <button type="button" class=${cssClass ?? ''} aria-label=${text || nothing} @click=${run}>
        ${icon ? renderIcon(icon, iconColor ?? 'light') : nothing}
        ${
          text
            ? html`
                <span class="text-action">${text}</span>
              `
            : nothing
        }
      </button>
    `;
  });

const renderIcon = (name: string, color?: string | null) => html`
  <zux-icon name=${name} size="small" color=${color ?? nothing}></zux-icon>
`;

const stop = (event: Event): void => event.stopPropagation();
