/** Cells that contain more than a text: a record's card, a list, the answers of a mission, or buttons. */
import { html, nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { type ButtonConfig, type EntityAction, buildActionButton } from '@helpers/actions';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/overlays/zux-context-menu';
import type { GridItem } from '../state/grid-types';
import type { Cell } from './cell-renderers';

/** Handles a click on a button, which must not count as a click on the row. */
const alone = (act?: (() => unknown) | null) => (event: Event) => {
  event.stopPropagation();
  act?.();
};

export function entityCell({ value, record, params }: Cell) {
  const { entityType, collectionName, displayType = 'card-list', customModel, useValue } = params;
  const { mission, missiondescription } = record ?? {};
  // For answers of a mission with a workflow, the card of the mission is shown.
  const isMission = entityType === 'missiondatas' && mission?.hasWorkflow;
  return lateElement('zux-entity', {
    className: 'block no-border',
    isGridCell: true,
    displayType,
    customModel,
    entityType: isMission ? 'missions' : (entityType ?? collectionName),
    item: isMission ? { ...mission, description: missiondescription } : useValue ? value : record,
  });
}

export function gridCell({ value: items, params: { displayType = 'card-list', collectionName, customModel } }: Cell) {
  const look = { displayType, customModel, hideToolbar: true, hideTotal: true, infiniteScrollDisabled: true };
  return lateElement('zux-grid', { ...look, collectionName, entityType: collectionName, isLocal: true, items: items ?? [] });
}

export function missionResultsCell({ record, params }: Cell) {
  const items = (params.slides ?? []).flatMap((page) => page.items ?? []);
  const form = {
    className: 'grid-cell',
    forceReadonly: true,
    formType: 'mission',
    suffix: '.value',
    showTabs: false,
    showRecap: false,
    slides: [{ title: translateKey('GENERAL'), items }],
    data: record,
    scrollable: false,
    animated: false,
  };
  const content = lateElement('zux-mission-results', { className: 'inline', mission: record });
  return lateElement('zux-form-dynamic', form, { content });
}

export const buttonCell = ({ params: { icon = 'eye', color = 'dark', text } }: Cell) => html`
  <zux-button size="small" fill="transparent" color=${color} aria-label=${text ?? translateKey('ZUVEXAVIEW')}>
    <zux-icon name=${icon} size="small"></zux-icon>
    ${text ?? nothing}
  </zux-button>
`;

/** A single action is shown as a button. Of several, only those with `forceInCard` are; the others stand in a menu. */
export function actionsCell({ record, params: { items = [] } }: Pick<Cell, 'value' | 'record' | 'params'>) {
  const visible = items.filter(({ isVisible }) => isVisible?.(record) ?? true);
  const buttonOf = (action: EntityAction): ButtonConfig => buildActionButton(action, record);
  if (visible.length === 1 && buttonOf(visible[0]).icon) return actionButton(buttonOf(visible[0]));
  const isInCard = (action: EntityAction): boolean => action.forceInCard?.(record) === true;
  const menu = visible
    .filter((action) => !isInCard(action))
    .map((action) => buildActionButton(action, record, true))
    .map((button) => ({ ...button, text: translateKey(button.text ?? ''), cssClass: null, iconColor: null }));
  return html`
    ${visible
      .filter(isInCard)
      .map(buttonOf)
      .filter(({ icon }) => icon)
      .map(actionButton)}
    ${menu.length ? actionsMenu(menu) : nothing}
  `;
}

const actionButton = ({ text, icon, color, iconColor, cssClass, disabled, handler }: ButtonConfig) => {
  const label = text ? translateKey(text) : nothing;
  // The colour is meant for a button with a coloured ground, which cells don't have.
  const shown = cssClass?.includes('bg-') ? undefined : (iconColor ?? color);
  return html`
    <button type="button" class="icon" title=${label} aria-label=${label} ?disabled=${!!disabled} @click=${alone(handler)}>
      <zux-icon name=${icon ?? ''} size="small" color=${shown ?? nothing}></zux-icon>
    </button>
  `;
};

const actionsMenu = (buttons: GridItem[]) => html`
  <zux-context-menu .contentButtons=${buttons} @click=${alone()}>
    <button type="button" class="icon" aria-label=${translateKey('MORE')} aria-haspopup="menu">
      <zux-icon name="more" size="small"></zux-icon>
    </button>
  </zux-context-menu>
`;
