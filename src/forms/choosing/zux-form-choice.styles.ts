/*
 * Builds the one stylesheet that gives the options of a choice question their looks as buttons,
 * cards, pictures or chat replies, and the answer its look when it can only be read. ZuxFormChoice
 * puts it last in its `styles`, so at equal specificity these rules win over the base, field and
 * option list styles. The classes `pdf`, `history` and `animated` on the host come from its
 * `hostClasses`, while `size` and `invalid` are matched as host attributes. Chosen options take
 * their colour from `--chosen`, so a graded answer only redefines that variable and its borders,
 * tints and outlines follow.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * Order and specificity matter here. `.chat .option` stands twice, and the second block must stay
 * below the first, because it replaces the background and squares off one corner of the
 * `border-radius` shorthand. The `invalid` rule stands early but is more specific than
 * `.option.selected`, so a chosen button or card still gets the danger border. In `.zoom`, `all:
 * unset` has to come first or it would wipe the declarations before it. Replies enter one after
 * another: with `--motion` at 1, index 3 waits 0.18s, and `backwards` keeps it invisible until
 * then.
 */
export const choiceStyles = css`
  .input-container {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-08);
    min-height: 0;
    padding: 0;
    border: 0;
    background: none !important;
    box-shadow: none !important;
  }
  :host([invalid]) .options.list,
  :host([invalid]) :is(.buttons, .card) .option {
    border-color: var(--danger);
  }
  .option.selected .title {
    font-weight: var(--font-weight-700);
  }

  /* Side by side, as many as fit. */
  .options.buttons {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
    font-size: var(--font-size-14);
  }
  .buttons .option {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: 2.5rem;
    max-width: 100%;
    padding: var(--spacing-04) var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    line-height: 1.3;
  }
  :host([size='small']) .buttons .option {
    min-height: var(--spacing-32);
    padding-inline: 0.75rem;
  }
  .buttons .option.selected {
    border-color: var(--chosen);
    background: color-mix(in srgb, var(--chosen) var(--tint), var(--surface));
  }
  .buttons .option.selected::before {
    content: '';
    flex: none;
    width: 0.3125rem;
    height: 0.625rem;
    margin: -0.1875rem 0.1875rem 0;
    border: solid currentColor;
    border-width: 0 2px 2px 0;
    rotate: 45deg;
  }

  .options.card {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(min(9rem, 100%), 1fr));
    gap: var(--spacing-08);
  }
  .card .group {
    grid-column: 1 / -1;
    margin-top: var(--spacing-16);
    font-weight: var(--font-weight-700);
  }
  .card .group:first-child {
    margin-top: 0;
  }
  .card .option {
    display: flex;
    flex-direction: column;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-08);
    min-height: 7rem;
    padding: var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    text-align: center;
  }
  .card .option.selected {
    border-color: var(--chosen);
    background: color-mix(in srgb, var(--chosen) var(--tint), var(--surface));
  }
  .card .title {
    font-weight: var(--font-weight-700);
  }
  .card .picture {
    width: 100%;
    height: 5rem;
    color: var(--stable);
  }
  .card .selected .picture {
    color: var(--chosen);
  }
  .emoji {
    font-size: 2rem;
    line-height: 1.2;
  }
  .card .description {
    font-size: var(--font-size-14);
    color: var(--ink-soft);
  }
  .card .selected .description {
    color: var(--ink);
  }

  .options.image {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(min(8.5rem, 45%), 1fr));
    gap: var(--spacing-16) var(--spacing-08);
  }
  .image .option {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--spacing-04);
    background: none;
    font-size: var(--font-size-14);
  }
  .image .picture {
    --border-radius: var(--border-radius-08);
    aspect-ratio: 1;
    height: auto;
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
  }
  .image .selected .picture {
    outline: 2px solid var(--chosen);
    outline-offset: -1px;
  }
  .image .title {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .image .mark {
    position: absolute;
    top: var(--spacing-08);
    inset-inline-start: var(--spacing-08);
  }
  .zoom {
    all: unset;
    position: absolute;
    top: 0;
    inset-inline-end: 0;
    display: grid;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    color: var(--light);
    cursor: pointer;
  }
  .zoom::before {
    content: '';
    position: absolute;
    inset: 0.375rem;
    border-radius: var(--border-radius-04);
    background: var(--dark-60);
  }
  .zoom zux-icon {
    position: relative;
  }
  .zoom:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: -4px;
  }
  :host(.pdf) .options.image {
    grid-template-columns: minmax(0, 1fr);
  }

  /* A conversation: client on one side, replies on the other. */
  .heading {
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .chat .option {
    width: fit-content;
    max-width: 85%;
    padding: var(--spacing-08) var(--spacing-16);
    border-radius: var(--border-radius-16);
    background: var(--sunken);
    overflow-wrap: anywhere;
  }
  zux-chat-message {
    margin-bottom: var(--spacing-16);
  }
  .options.chat {
    display: grid;
    justify-items: end;
    gap: var(--spacing-08);
  }
  .chat .option {
    border: var(--border-width-01) solid var(--line);
    border-end-end-radius: var(--border-radius-04);
    background: var(--surface);
  }
  .chat .option.selected {
    border-color: var(--chosen);
    background: color-mix(in srgb, var(--chosen) var(--tint), var(--surface));
  }
  .chat .option .mark {
    display: none;
  }

  /* Readonly. */
  .answer p {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .answer p[style] {
    color: ${legible('var(--chosen)')};
  }
  p.correct-answer,
  .option.correct-answer {
    --chosen: var(--success);
    color: var(--success-ink);
  }
  p.wrong-answer,
  .option.wrong-answer {
    --chosen: var(--danger);
    color: var(--danger-ink);
  }
  .option:is(.correct-answer, .wrong-answer) .picture {
    outline: 2px solid var(--chosen);
    outline-offset: -1px;
  }
  :host(.history) .options.image {
    grid-template-columns: repeat(auto-fill, 5rem);
  }

  :host(.animated) :is(zux-chat-message, .chat .option, .image .option) {
    animation: come calc(var(--motion) * 0.3s) var(--ease-out-cubic) backwards;
    animation-delay: calc(var(--motion) * var(--choice-index, 0) * 0.06s);
  }
  @keyframes come {
    from {
      transform: translateY(0.5rem);
      opacity: 0;
    }
  }
`;
