/** Shown instead of rows: there is nothing to show, nothing was found, or the records could not be loaded. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isAppOffline } from '@helpers/host-bridge';
import { hasText, translateKey } from '@helpers/texts';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-failure';
import type { ZuxGridComponent } from '../zux-grid';

/**
 * One button of the suggestions in an empty list; renderEmptyState takes these from
 * grid.emptyStateActions and renderSteps draws them in the given order.
 */
export interface FirstStep {
  /** A text key. */
  text: string;
  /**
   * Without a name the button gets the 'plus' icon.
   */
  icon?: string;
  /**
   * Called on a click with no arguments and apart from its object, so it must not rely on `this`.
   * Its result is ignored.
   */
  handler(): unknown;
}

/** The text key for a certain kind of empty list, if there is one: "EMPTYMISSIONS". */
const keyFor = (prefix: string, type: string): string | undefined => {
  // For example, 'FIRST' with 'missions' gives 'FIRSTMISSIONS'. The type is put in upper case
  // because the text keys are.
  const key = `${prefix}${type.toUpperCase()}`;
  // A key without a text becomes undefined, so that the `??` chains in renderEmptyState go on to
  // their next choice instead of showing a raw key.
  return hasText(key) ? key : undefined;
};

export function renderEmptyState(grid: ZuxGridComponent) {
  const { emptyStateHeader, emptyStateDescription, emptyStateButtonText, emptyStateHandler, entityType } = grid;
  // With `||`, an empty string also falls through to the next choice. The result picks both the
  // text keys and the picture.
  const type = grid.emptyState || entityType || 'error';
  // Leaves out everything: the words, the picture and also the buttons.
  if (type === 'none') return nothing;
  // Steps are left out while offline and for a narrowed list. The description below depends on
  // this too, as its 'FIRST' text is tried only if steps remain.
  const steps = isAppOffline() || grid.isNarrowed ? [] : (grid.emptyStateActions ?? []);
  // The page's own texts are for a list without records, and would be wrong for a search without results.
  const header = grid.isNarrowed ? undefined : (emptyStateHeader ?? keyFor('EMPTYHEADER', type));
  // The first choice that is not null or undefined wins. For the type 'missions' with one step, no
  // text from the page and no custom tags, 'FIRSTMISSIONS' is tried, then 'EMPTYMISSIONS', and
  // 'LISTEMPTY' is the last resort. An empty string from the page ends the chain, as `??` does not
  // skip it.
  const description = grid.isNarrowed
    ? 'NORESULTS'
    : (emptyStateDescription ??
      (grid.allowCustomTag ? 'TYPETOADD' : undefined) ??
      (steps.length ? keyFor('FIRST', type) : undefined) ??
      keyFor('EMPTY', type) ??
      'LISTEMPTY');
  // Decides two things: whether the words stand above the picture, and whether they are shown as
  // plain text or pass through userMarkup.
  const isTop = grid.emptyStateTextPosition === 'top';
  const isSmall = grid.isFramed || grid.isAutoComplete;
  // Built once and placed below on one side of the picture or the other. The heading is left out
  // if there is neither a page text nor a key for the type.
  const words = html`
    ${
      header
        ? html`
            <h4>${isTop ? translateKey(header) : userMarkup(translateKey(header))}</h4>
          `
        : nothing
    }
    <p>${isTop ? translateKey(description) : userMarkup(translateKey(description))}</p>
  `;
  return html`
    <div class="empty-state-container" role="status">
      <div class="empty-state ${entityType === 'feeds' ? 'padding' : ''}">
        ${isTop ? words : nothing} ${renderPicture(grid, type)} ${isTop ? nothing : words}
        ${
          emptyStateButtonText && emptyStateHandler && !isAppOffline()
            ? html`
                <zux-button
                  class="empty-button ${entityType === 'feeds' ? 'expanded' : ''}"
                  size=${isSmall ? 'medium' : 'large'}
                  fill=${isSmall ? 'outline' : 'solid'}
                  color="app-color"
                  @click=${() => emptyStateHandler()}
                >
                  ${translateKey(emptyStateButtonText)}
                </zux-button>
              `
            : nothing
        }
        ${steps.length ? renderSteps(steps) : nothing}
      </div>
    </div>
  `;
}

/**
 * The last step stands out as the solid button: of three, those at 0 and 1 are outlined and the
 * one at 2 is solid. A single step is therefore solid.
 */
const renderSteps = (steps: readonly FirstStep[]) => html`
  <div class="first-steps">
    ${steps.map(
      ({ text, icon = 'plus', handler }, at) => html`
        <zux-button fill=${at < steps.length - 1 ? 'outline' : 'solid'} color="app-color" @click=${() => handler()}>
          <zux-icon slot="start" name=${icon} size="small"></zux-icon>
          ${translateKey(text)}
        </zux-button>
      `,
    )}
  </div>
`;

function renderPicture({ emptyStateAnimated, displayType, isAutoComplete, classList }: ZuxGridComponent, type: string) {
  if (emptyStateAnimated) return lateElement('zux-lottie', { type, loop: true, autoplay: true });
  // Unlike in renderEmptyState, a frame alone does not make the picture small, and the class
  // 'expanding-grid' keeps the full height even for an autocomplete.
  const isSmall = isAutoComplete && !classList.contains('expanding-grid');
  return html`
    <zux-empty-state class=${displayType} type=${type} style=${isSmall ? 'height:5rem' : nothing}></zux-empty-state>
  `;
}

/** A failure below existing rows takes one line. "Try again" continues where loading has stopped. */
export function renderFailure(grid: ZuxGridComponent) {
  // Every other value of grid.failure is shown as a general error.
  const isOffline = grid.failure === 'offline';
  // Without rows the failure takes their place. A calendar gets the single line even then.
  if (!grid.shown.length && grid.displayType !== 'calendar') {
    // The retry event carries a boolean. Loading goes on if it is true; a false one counts only
    // for an autocomplete and is otherwise ignored.
    return html`
      <zux-failure
        size=${grid.isFramed || grid.hideEmptyState ? 'small' : nothing}
        picture=${isOffline ? 'offline' : 'error'}
        text=${isOffline ? 'LISTNEEDSNETWORK' : 'ERROR'}
        @retry=${({ detail: isAsked }: CustomEvent<boolean>) => (isAsked || grid.isAutoComplete) && grid.paging.again()}
      ></zux-failure>
    `;
  }
  return html`
    <div class="failure" role="alert">
      <p>${translateKey(isOffline ? 'LISTISOLD' : 'ERROR')}</p>
      <zux-button color="light" @click=${() => grid.paging.again()}>${translateKey('TRYAGAIN')}</zux-button>
    </div>
  `;
}
