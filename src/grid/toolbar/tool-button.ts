/** An icon above a list, with a tooltip that says what it does. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/zux-tooltip';

interface Tool {
  icon: string;
  /** A text key. */
  label: string;
  /** Something is set there, so the icon is coloured. */
  isOn?: boolean;
  /**
   * A missing value counts as enabled.
   */
  disabled?: boolean;
  cssClass?: string;
  /**
   * Left out for the tool of a menu, where the surrounding element holds the entries. Lit accepts
   * undefined as a listener and then calls nothing.
   */
  action?: (event: Event) => unknown;
}

/**
 * A missing isOn differs from false: without it the button has no aria-pressed and is announced as
 * a plain button, while false announces a toggle that is off. The colour is set for true alone.
 */
export const renderTool = ({ icon, label, isOn, disabled, cssClass, action }: Tool) => html`
  <zux-tooltip content=${translateKey(label)} placement="bottom" hoverable>
    <zux-button
      class="tool ${cssClass ?? ''}"
      shape="circular"
      fill="transparent"
      color="ink-soft"
      aria-label=${translateKey(label)}
      aria-pressed=${isOn ?? nothing}
      ?disabled=${disabled ?? false}
      @click=${action}
    >
      <zux-icon name=${icon} color=${isOn ? 'app-color' : nothing}></zux-icon>
    </zux-button>
  </zux-tooltip>
`;

/**
 * The tool is placed inside the menu element as its content, and the entries go in as a property
 * because they contain functions.
 */
export const renderToolMenu = (tool: Tool, buttons: ContextMenuButton[]) => html`
  <zux-context-menu class="width-unset" .contentButtons=${buttons}>${renderTool(tool)}</zux-context-menu>
`;
