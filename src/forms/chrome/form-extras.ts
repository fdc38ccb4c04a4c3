/**
 * What only some forms show beside their questions: fields that open with an icon or in a dialog, buttons, a side panel for
 * the cards of boards, more about the record, and earlier answers.
 */
import { html, nothing } from 'lit';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import { titleOf } from '@design-system/foundation/fields/field-titles';
import { isNativeShell } from '@helpers/device';
import { getAtPath, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/zux-tooltip';
import { UNKNOWN_TAG, drawableTag, loadInputs } from '../engine/element-code';
import { type FormExtras, isButton } from '../engine/form-chrome';
import type { FormExtraButton, FormPage, FormQuestion } from '../engine/form-options';
import { inputElement } from '../engine/input-element';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { showAdvancedFields } from './advanced-fields';
import { runOnce } from './form-actions';
import { extrasStyles } from './form-extras.styles';
import { renderFolds } from './form-folds';
import { renderRightSide } from './recurrence-preview';
import { getSecondaryFieldState, onToggleSecondaryField, secondaryGroups } from './secondary-fields';

/** Whether the optional fields are shown in a panel beside the form: for the cards of boards on the desktop. */
const hasPanel = (form: ZuxFormDynamic): boolean => form.isKanban && form.isWeb && !form.isLivePreview && !form.forceReadonly;

/**
 * A form without slides yields an empty list, so callers can go through the result without a check
 * of their own.
 */
const shownPages = (form: ZuxFormDynamic): FormPage[] => form.slides?.filter((page) => form.isPageShown(page)) ?? [];

function renderToolbar(form: ZuxFormDynamic) {
  if (form.classList.contains('no-slide-bottom-toolbar') || form.hideToolbar) return nothing;
  const pages = shownPages(form);
  // Toggles change which fields are shown, so a read-only form has none. With the side panel they
  // are left out as well, because renderPanel offers the optional fields there.
  const toggles = form.forceReadonly || hasPanel(form) ? [] : pages.flatMap((page) => renderToggles(form, page));
  // Inline buttons are not collected here, and a button field without a handler has nothing to
  // run.
  const buttons = pages.flatMap(({ items }) => items).filter((field) => isButton(field) && !field.inline && field.handler);
  // Each extra button is drawn in one place: in the panel if there is one, else here.
  const extra = hasPanel(form) ? nothing : renderExtraButtons(form);
  // Only the first shown page with an available advanced field is taken, and the button opens the
  // fields of that page.
  const advanced = pages.find(({ items }) => items.some((field) => field.advanced && form.answers.stateOf(field)?.available));
  if (!toggles.length && !buttons.length && extra === nothing && !advanced) return nothing;
  return html`
    <div class="toolbar">
      ${toggles} ${buttons.map((field) => renderButton(form, field))}
      <span class="spacer"></span>
      ${extra}
      ${
        advanced
          ? html`
              <zux-button
                fill="transparent"
                color="ink"
                aria-label=${translateKey('ADVANCED')}
                @click=${() => runOnce(form, () => showAdvancedFields(form, advanced))}
              >
                <zux-icon slot="start" name="settings" size="small"></zux-icon>
                ${translateKey('ADVANCED')}
              </zux-button>
            `
          : nothing
      }
    </div>
  `;
}

/**
 * Only a leading yo- is removed: 'yo-calendar' becomes 'calendar', while 'my-yo-icon' stays as it
 * is. A field without an icon gets 'campaign'.
 */
const iconOf = ({ icon = 'campaign' }: FormQuestion): string => icon.replace(/^yo-/, '');

function renderToggles(form: ZuxFormDynamic, page: FormPage): unknown[] {
  return secondaryGroups(page).flatMap((field) => {
    // The last argument is true for the toolbar, both for reading the state and for toggling;
    // renderPanel passes false to the same toggle function. Keep the two calls here alike, so that
    // the icon shows the state that a tap changes.
    const { hidden, visible } = getSecondaryFieldState(form, page, field, true);
    const toggle = (): void => void onToggleSecondaryField(form, page, field, true);
    return hidden ? [] : [renderTool(iconOf(field), titleOf(field), toggle, visible)];
  });
}

/** An icon that opens fields. Its name is shown in a tooltip, as some icons are rare. */
const renderTool = (icon: string, label: string, toggle: () => unknown, isOn?: boolean) => html`
  <zux-tooltip class="no-pointer" placement="top" hoverable .content=${label}>
    <span class="tool" @click=${toggle}>
      <zux-icon-button
        icon=${icon}
        color=${isOn ? 'app-color' : 'ink'}
        aria-label=${label}
        aria-pressed=${isOn === undefined ? nothing : String(isOn)}
      ></zux-icon-button>
      <small aria-hidden="true">${label}</small>
    </span>
  </zux-tooltip>
`;

/** The button of a field. It ignores further taps until its handler is done. */
function renderButton(form: ZuxFormDynamic, field: FormQuestion) {
  const { currentData: data, slides } = form;
  // Availability is checked at drawing time, so the button appears or goes with the next draw
  // after the answers change.
  if (!form.answers.stateOf(field)?.available) return nothing;
  const run = () =>
    runOnce(form, async () => {
      // The order matters: pending input is finished before the handler runs, and the form is
      // refreshed after it to show what the handler changed. If the handler throws, the refresh is
      // skipped, but runOnce still frees the form for the next tap.
      await form.finishInputs();
      await field.handler?.(data, field, slides, form);
      await form.refresh();
    });
  const button = html`
    <zux-button
      color=${field.color ?? 'light'}
      size=${form.isWeb && !form.isLivePreview ? 'medium' : 'large'}
      ?disabled=${field.disabledHandler?.(data) ?? false}
      @click=${run}
    >
      ${titleOf(field)}
    </zux-button>
  `;
  // The tooltip wraps the button only when there is a help text, so no empty tooltip can open.
  return field.help
    ? html`
        <zux-tooltip class="no-pointer" placement="bottom" hoverable .content=${translateKey(field.help)}>${button}</zux-tooltip>
      `
    : button;
}

/**
 * The default classes are those of the toolbar; renderPanel passes its own. Without buttons the
 * result is exactly nothing, and both callers compare with that value to decide whether their
 * container is needed at all.
 */
function renderExtraButtons(form: ZuxFormDynamic, containerClass = 'extra-button-container', buttonClass = '') {
  if (!form.extraButtons?.length) return nothing;
  return html`
    <div class=${containerClass}>${form.extraButtons.map((button) => renderExtraButton(form, button, buttonClass))}</div>
  `;
}

function renderExtraButton(form: ZuxFormDynamic, button: FormExtraButton, buttonClass: string) {
  const { currentData: data } = form;
  const { handler, actionType, contextMenuActions: menu } = button;
  // Text, icon, colour and the disabled state are functions of the current data, so they are
  // worked out anew on each draw.
  const text = button.text?.(data);
  const icon = button.icon?.(data);
  // A handler goes before the actionType. It gets null where the handler of a field button gets
  // its field, and it runs through runOnce, while toggleEditMode is emitted directly. With neither
  // of them a tap does nothing.
  const press = (): unknown => {
    if (handler) return runOnce(form, () => handler(data, null, form));
    return actionType === 'toggleEditMode' ? form.emit('toggleEditMode') : undefined;
  };
  // A button with a menu gets no click handler of its own, so its handler and actionType are not
  // used.
  const drawn = html`
    <zux-button
      class=${`${isNativeShell() ? '' : 'swiper-no-swiping'} ${buttonClass}`}
      color=${button.color?.(data) ?? 'stable-light'}
      ?disabled=${Boolean(button.isDisabled?.(data))}
      @click=${menu ? nothing : press}
    >
      ${
        icon
          ? html`
              <zux-icon name=${icon} slot=${text ? 'start' : nothing} size="small"></zux-icon>
            `
          : nothing
      }
      ${text}
    </zux-button>
  `;
  if (!menu?.contentButtons?.length) return drawn;
  // Loading is not awaited: the tag is drawn at once and the browser upgrades it when the element
  // is defined.
  void loadElement('zux-context-menu');
  return html`
    <zux-context-menu .contentButtons=${menu.contentButtons} .dialogTitle=${menu.dialogTitle}>${drawn}</zux-context-menu>
  `;
}

function renderPanel(form: ZuxFormDynamic) {
  if (!hasPanel(form)) return nothing;
  // Each field is kept together with its page, because toggling it needs both.
  const rows = shownPages(form).flatMap((page) =>
    page.items.filter(({ secondary }) => secondary).map((field) => ({ page, field })),
  );
  // Available decides whether a field is offered in the panel; visible only decides whether its
  // button looks pressed. A field that is switched off therefore stays in the list and can be
  // switched on again.
  const offered = rows.filter(({ field }) => form.answers.stateOf(field)?.available);
  const buttons = renderExtraButtons(form, 'secondary-actions', 'icon-align-left');
  if (!offered.length && buttons === nothing) return nothing;
  return html`
    <aside class="left-panel-secondary">
      ${offered.length ? heading('ADDTOCARD') : nothing}
      ${offered.map(({ page, field }) => {
        const isVisible = Boolean(form.answers.stateOf(field)?.visible);
        return html`
          <button type="button" aria-pressed=${isVisible} @click=${() => onToggleSecondaryField(form, page, field, false)}>
            <zux-icon name=${iconOf(field)} color=${isVisible ? 'app-color' : 'stable'}></zux-icon>
            ${titleOf(field)}
          </button>
        `;
      })}
      ${buttons === nothing ? nothing : [heading('SECONDARYACTIONS'), buttons]}
    </aside>
  `;
}

const heading = (key: string) => html`
  <h3>${translateKey(key)}</h3>
`;

/** Draws the detail beside the form if it is an element. Angular components are drawn by `app-form-dynamic`. */
function renderDetail(form: ZuxFormDynamic) {
  const { detailComponent: detail, forceReadonly, currentData: data, validity, formExtraOptions } = form;
  if (!detail || detail.isAppComponent) return nothing;
  const tag = drawableTag(detail.tagName);
  // The two flags have opposite defaults: when both are left out, the detail is shown in a
  // read-only form but not while editing.
  const isShown = forceReadonly ? detail.showInReadonly !== false : detail.showInEdit;
  if (!tag || tag === UNKNOWN_TAG || !isShown) return nothing;
  const shown = detail.dataMap ? detail.dataMap(data, validity, formExtraOptions) : data;
  // With spreadData each key of the data becomes a property; else the data is passed whole under
  // one name, 'item' by default. The attributes come last, so they win over data with the same
  // name.
  const properties = {
    ...(detail.spreadData ? (shown as object) : { [detail.dataAttribute ?? 'item']: shown }),
    ...detail.attributes,
  };
  return inputElement(tag, properties, { class: `detail-component ${detail.class ?? ''}` }, () => undefined);
}

/** The earlier answers to a question, if there are any. */
function renderHistory(form: ZuxFormDynamic, field: FormQuestion) {
  // The suffix is joined to the name before the lookup: the name 'mood' with the suffix '_2' reads
  // 'mood_2' from each entry. Entries where this question was left empty are dropped.
  const entries = form.history?.filter((entry) => !isEmptyValue(getAtPath(entry, field.name + form.suffix))) ?? [];
  if (!entries.length) return nothing;
  // Not awaited, as drawing cannot wait; it runs only once there is something to show.
  void import('./zux-form-history');
  return inputElement('zux-form-history', { form, field, entries }, {}, () => undefined);
}

export const formExtras: FormExtras = {
  async load(form) {
    const { adoptedStyleSheets } = form.renderRoot as ShadowRoot;
    const { styleSheet } = extrasStyles;
    // The sheet is added once per root, however often load is called.
    if (styleSheet && !adoptedStyleSheets.includes(styleSheet)) adoptedStyleSheets.push(styleSheet);
    const { detailComponent: detail } = form;
    // Awaited, so load ends only after loadInputs is done with the tag that renderDetail draws.
    // App components are skipped in both places.
    if (detail && !detail.isAppComponent) await loadInputs([detail.tagName]);
  },
  renderToolbar,
  renderFolds,
  renderButton,
  renderPanel,
  renderDetail,
  renderHistory,
  renderRightSide,
};
