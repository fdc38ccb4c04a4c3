/** Draws tags that are described as data, alone or with a tip. */
import { type TemplateResult, html, nothing } from 'lit';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { sanitizeMarkup } from '../foundation/helpers/markup';
import './zux-tag';
import './zux-tooltip';

export interface TagTooltip {
  content?: string | TemplateResult;
  /** Tells whose tip was closed. */
  name?: string;
  placement?: string;
  theme?: string;
  size?: string;
  color?: string;
  hoverable?: boolean;
  clickable?: boolean;
  showOnCreate?: boolean;
  extraButtons?: unknown[];
}

export interface TagElement {
  /** What it says, as markup. */
  innerHTML?: string;
  color?: string;
  /** "#rrggbb", before `color`. */
  customColor?: string;
  size?: string;
  closable?: boolean;
  noBackground?: boolean;
  /** A tag with an icon shows nothing else. */
  icon?: string;
  iconOnlySize?: string;
  iconOnlyColor?: string;
  tooltip?: TagTooltip | null;
}

export function renderTag(tag: TagElement): TemplateResult {
  const drawn = html`
    <zux-tag
      color=${tag.color ?? nothing}
      size=${tag.size ?? 'small'}
      .customColor=${tag.customColor}
      .icon=${tag.icon}
      .iconOnlySize=${tag.iconOnlySize}
      .iconOnlyColor=${tag.iconOnlyColor}
      .noBackground=${tag.noBackground ?? false}
      .closable=${tag.closable ?? false}
    >
      ${unsafeHTML(sanitizeMarkup(tag.innerHTML))}
    </zux-tag>
  `;
  const { tooltip } = tag;
  if (!tooltip) return drawn;
  return html`
    <zux-tooltip
      .content=${tooltip.content}
      name=${tooltip.name ?? ''}
      placement=${tooltip.placement ?? 'right'}
      theme=${tooltip.theme ?? ''}
      size=${tooltip.size ?? 'small'}
      .color=${tooltip.color}
      .extraButtons=${tooltip.extraButtons}
      ?hoverable=${tooltip.hoverable ?? !tooltip.clickable}
      ?clickable=${tooltip.clickable ?? false}
      ?showOnCreate=${tooltip.showOnCreate ?? false}
    >
      ${drawn}
    </zux-tooltip>
  `;
}
