/** Draws tags that are described as data, with or without a tooltip. */
import { type TemplateResult, html, nothing } from 'lit';
import { userMarkup } from '../foundation/fields/user-markup';
import './zux-tag';
import './zux-tooltip';

export interface TagTooltip {
  content?: string | TemplateResult;
  /** Sent with the event of the closed tooltip, so that listeners know which one it was. */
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
  /** The text of the tag, as markup or as a template. What people typed must go through `asTyped` first. */
  innerHTML?: string | TemplateResult;
  color?: string;
  /** A colour as "#rrggbb", which goes before `color`. */
  customColor?: string;
  size?: string;
  closable?: boolean;
  noBackground?: boolean;
  /** A tag with an icon shows nothing but the icon. */
  icon?: string;
  iconOnlySize?: string;
  iconOnlyColor?: string;
  tooltip?: TagTooltip | null;
  /** The colour for progress bars of records in this state. */
  progressClass?: string;
  /** The tag is a date: rows show it as a line with a clock. */
  isDate?: boolean;
  /** How near the date is by which the work must be done. */
  due?: 'late' | 'soon' | 'later';
  /** The tag tells records apart, such as a number or a priority, and is no state: rows show it less prominently. */
  isSign?: boolean;
}

/** Makes a text that people typed fit where markup is expected: it is shown exactly as it was typed. */
export const asTyped = (text: string): string | TemplateResult =>
  /[<&]/.test(text)
    ? html`
        ${text}
      `
    : text;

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
      ${typeof tag.innerHTML === 'string' ? userMarkup(tag.innerHTML) : tag.innerHTML}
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
