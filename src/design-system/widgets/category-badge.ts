/** The icon of a form field in the colour of its category, with the field's number. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { css } from '@design-system/foundation/theme/css';

/**
 * A missing `icon` becomes the icon named 'field'. `category` goes in as a class name, so one
 * without a rule in `categoryBadgeStyles` keeps the default colour. Only an undefined `number` is
 * left out; a 0 still shows.
 */
export const categoryBadge = (icon: string | null | undefined, category = '', number?: number | string) => html`
  <span class="badge ${category}">
    <zux-icon name=${icon ?? 'field'} size="small"></zux-icon>
    ${number === undefined ? nothing : number}
  </span>
`;

/**
 * A category sets only `--category`, from which both background and text colour are mixed. Its
 * rules have two classes and so win over the default in `.badge`. Styles do not reach into a
 * shadow root, so an element that renders `categoryBadge` must list these among its own.
 */
export const categoryBadgeStyles = css`
  .badge {
    --category: var(--app-color);
    flex: none;
    display: inline-flex;
    align-items: center;
    justify-content: center;
    gap: var(--spacing-04);
    min-width: 1.75rem;
    height: 1.5rem;
    padding: 0 0.3rem;
    border-radius: var(--border-radius-04);
    background: color-mix(in srgb, var(--category) var(--tint), transparent);
    color: color-mix(in srgb, var(--category) 72%, var(--ink));
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
  }
  .badge.information {
    --category: var(--text-color);
  }
  .badge.lists,
  .badge.selectcategory {
    --category: var(--accent);
  }
  .badge.goods,
  .badge.multimedia {
    --category: var(--info);
  }
  .badge.content,
  .badge.textcategory {
    --category: var(--light-orange);
  }
  .badge.widgets,
  .badge.data,
  .badge.actioncategory {
    --category: var(--success);
  }
  .badge.catalogandbarcode {
    --category: var(--warning);
  }
  .badge.quiz,
  .badge.quelmquiz {
    --category: var(--danger);
  }
`;
