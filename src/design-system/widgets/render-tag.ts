/** Draws tags that are described as data, alone or with a tip. */
import { type TemplateResult, html, nothing } from 'lit';
import { userMarkup } from '../foundation/fields/user-markup';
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
  /** What it says, as markup or as a template. What people typed goes through `asTyped` first. */
  innerHTML?: string | TemplateResult;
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
  /** The colour of the progress of what is in this state. */
  progressClass?: string;
  /** Says when something is: rows show it with a clock instead of as a tag. */
  isDate?: boolean;
  /** Of the date by which something has to be done. */
  due?: 'late' | 'soon' | 'later';
  /** Tells records apart rather than how far they are, such as a reference or a priority: quiet in rows. */
  isSign?: boolean;
}

/** A text that people typed where markup is expected: shown as it is, whatever it holds. */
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
