/** Draws buttons that are described as data. */
import { type TemplateResult, html, nothing } from 'lit';
import type { ButtonConfig } from '@helpers/actions';
import './zux-button';
import './zux-icon';

/** Draws the button that `config` describes, or nothing while the button is not visible. */
export function renderButtonFromConfig(config: ButtonConfig): TemplateResult | typeof nothing {
  if (config.isVisible?.() === false) return nothing;
  // A round button has no room for words: they become its label for screen readers.
  const isRound = config.shape === 'circular' && Boolean(config.icon);
  return html`
    <zux-button
      class=${config.cssClass ?? nothing}
      color=${config.color ?? 'light'}
      .type=${(config.type ?? 'button') as 'button'}
      size=${config.size ?? 'medium'}
      shape=${config.shape ?? 'rectangular'}
      fill=${config.fill ?? 'solid'}
      ripple-type=${config.rippleType ?? 'bounded'}
      ?disabled=${config.disabled ?? false}
      ?animated=${config.animated === true || config.animated === null}
      aria-label=${isRound ? (config.text ?? nothing) : nothing}
      @click=${(event: Event) => config.handler?.(event)}
    >
      ${isRound ? nothing : config.text}${config.icon ? renderIcon(config) : nothing}
    </zux-button>
  `;
}

const renderIcon = ({ icon, iconSlot, iconSize, iconColor }: ButtonConfig): TemplateResult => html`
  <zux-icon name=${icon ?? ''} slot=${iconSlot ?? nothing} size=${iconSize ?? 'medium'} color=${iconColor ?? nothing}></zux-icon>
`;
