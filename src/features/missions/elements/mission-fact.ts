/** A fact about a mission: icon, name and value. Pressing it may open something, and there may be buttons beside it. */
import { type TemplateResult, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { css } from '@design-system/foundation/theme/css';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';

/**
 * What the avatar needs, with an id for handlers that have to know whom they act on.
 */
type Person = AvatarUser & { _id?: string };

/** A button beside a person, to call him or to write to him. */
export interface DetailAction {
  /** The translation key of the text. */
  text: string;
  /**
   * Icon and colour are functions, called at each rendering, so they can follow a state that
   * changes.
   */
  icon(): string;
  iconColor(): string;
  /**
   * If it is left out, the button is shown for everybody.
   */
  isVisible?(user: Person): boolean;
  handler(user: Person): unknown;
}

/**
 * The sign spans both rows of the grid, with the name and the content stacked beside it. `.row` is
 * the positioned box that `.open::after` fills, which is how a press anywhere on the fact reaches
 * its button. `.action` needs its `z-index` to stay above that layer; as a flex item it needs no
 * `position` for this. Without it, a press on a call button would open the fact instead.
 */
export const factStyles = css`
  .row {
    position: relative;
    display: grid;
    grid-template-columns: auto minmax(0, 1fr);
    align-content: start;
    column-gap: var(--spacing-16);
    border-radius: var(--border-radius-08);
  }
  .sign {
    display: flex;
    align-items: center;
    justify-content: center;
    grid-row: span 2;
    width: var(--spacing-32);
    height: var(--spacing-32);
    border-radius: 50%;
    background: color-mix(in srgb, var(--app-color) 12%, transparent);
  }
  .name {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
  }
  .content {
    grid-column: 2;
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
    min-width: 0;
    overflow-wrap: anywhere;
    unicode-bidi: plaintext;
    text-align: match-parent;
    text-align: -webkit-match-parent;
  }
  .content > :not(button) {
    min-width: 0;
  }
  /* The paragraphs of a text begin and end with their row. */
  .content > div > :first-child {
    margin-top: 0;
  }
  .content > div > :last-child {
    margin-bottom: 0;
  }
  /* Buttons stay beside the name. */
  .content:has(> .action) {
    flex-wrap: nowrap;
  }
  .content > :has(zux-form-dynamic) {
    flex: 1;
  }
  .content > button {
    all: unset;
    cursor: pointer;
  }
  /* The whole fact can be pressed. */
  .open::after {
    content: '';
    position: absolute;
    inset: 0;
    border-radius: inherit;
  }
  .content > button:focus-visible,
  .open:focus-visible::after {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .content > .open:focus-visible {
    outline: none;
  }
  .content > .action {
    z-index: 1;
    display: inline-flex;
    padding: var(--spacing-04);
    border-radius: 50%;
  }
  .typed {
    white-space: pre-line;
  }
  .who {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-24);
  }
  /* Long names take two lines beside the picture. */
  .who > zux-avatar + * {
    max-width: calc(100% - 2.5rem);
  }
`;

/**
 * With `open` the content becomes a button whose area covers the row, otherwise a plain block
 * whose direction follows its text. `actions` are placed after it, not within, because buttons
 * must not be nested. Left out, they render nothing. `title` is a translation key, taken in the
 * singular.
 */
export const renderFact = (
  title: string,
  icon: string,
  content: unknown,
  open?: () => unknown,
  actions?: unknown,
): TemplateResult => html`
  <div class="row">
    <span class="sign"><zux-icon name=${icon} size="small" color="app-color"></zux-icon></span>
    <span class="name">${translateKey(title, { smart_count: 1 })}</span>
    <div class="content">
      ${
        open
          ? html`
              <button class="open" type="button" @click=${open}>${content}</button>
            `
          : html`
              <div dir="auto">${content}</div>
            `
      }
      ${actions}
    </div>
  </div>
`;

/** Shows a text that a user has typed. It contains no markup. */
export const renderTyped = (text: string): TemplateResult => html`
  <span class="typed">${translateStoredText(text)}</span>
`;

/**
 * Both fields may be missing or null, as long as nobody has judged.
 */
interface Judged {
  /**
   * Only an explicit false makes the text a reason for refusal. With true, null or undefined the
   * same text is headed as a comment.
   */
  validated?: boolean | null;
  /**
   * Typed by a user, so it is rendered as text. If it is empty, no fact is shown at all.
   */
  unvalidatedReason?: string | null;
}
/** What whoever has judged the mission says about it. */
export const renderReason = ({ validated, unvalidatedReason }: Judged) =>
  unvalidatedReason
    ? renderFact(validated === false ? 'REASON' : 'COMMENTNOUN', 'reason', renderTyped(unvalidatedReason))
    : nothing;

/**
 * Gives an empty list without a user or without actions, so the result can go straight into
 * `renderFact`. Each button holds just an icon, which is why its text is set as `aria-label`. What
 * a handler returns is ignored, so it has to deal with its own errors.
 */
export const renderPersonActions = (actions: DetailAction[] | null | undefined, user?: Person | null) =>
  (user ? (actions ?? []) : [])
    .filter(({ isVisible }) => isVisible?.(user as Person) ?? true)
    .map(
      (action) => html`
        <button
          class="action"
          type="button"
          aria-label=${translateKey(action.text)}
          @click=${() => void action.handler(user as Person)}
        >
          <zux-icon name=${action.icon()} color=${action.iconColor()}></zux-icon>
        </button>
      `,
    );
