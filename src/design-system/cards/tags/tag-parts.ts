/** Makes the two kinds of tags that show states: with a text, or with an icon. */
import { html } from 'lit';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import type { TagElement } from '../../widgets/render-tag';

export const stateTag = (key: string, color: string, progressClass?: string): TagElement => ({
  innerHTML: translateKey(key),
  color,
  ...(progressClass && { progressClass }),
});

/** An icon alone, or before a text. */
export function iconTag(icon: string, color?: string, text?: string, iconColor?: string): TagElement {
  if (text === undefined) return { icon, color };
  const innerHTML = html`
    <zux-icon name=${icon} size="extra-small" .color=${iconColor}></zux-icon>
    ${text}
  `;
  return { innerHTML, color };
}
