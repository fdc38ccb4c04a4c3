/** Facts about the client: its name and version, its maker, and the device on which it runs. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { isAndroidDevice, isIOSDevice, isTablet, isWebHost } from '@helpers/device';
import { safeAddress } from '@helpers/open-link';
import type { SvgOptions } from '@helpers/svg-injector';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { readableOn } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../overlays/zux-copyright';
import '../zux-img';

/**
 * Start of the range in the rights line. The end is the current year, read anew at each render.
 */
const FIRST_YEAR = 2015;
/**
 * Shared by all renders. Lit compares property values by identity, so a literal inside the
 * template would set the property again each time.
 */
const WHOLE = { fit: true };
/**
 * Rewrites the SVG text after loading: each #ffffff, in capitals or not, becomes
 * var(--dark-to-light), so these parts take the colour of the theme. The short form #fff doesn't
 * match and stays as it is.
 */
const LOGO_COLORS: SvgOptions = { afterLoad: (_, text) => text.replace(/#ffffff/gi, 'var(--dark-to-light)') };

@customElement('zux-about')
export class ZuxAbout extends ZuxElement {
  /**
   * The logo gets its colours as custom properties, because these inherit into the shadow tree of
   * zux-img, where ordinary selectors from here don't reach.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        justify-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-32) var(--spacing-24);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        text-align: center;
      }
      .logo {
        --border-radius: 0;
        --logo-mark: var(--app-color);
        --logo-sign: ${readableOn('var(--app-color)')};
        width: min(16rem, 100%);
        height: var(--spacing-48);
        margin-bottom: var(--spacing-08);
      }
      h3 {
        margin: 0;
        color: var(--ink);
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
      }
      .links {
        display: flex;
        gap: var(--spacing-08);
      }
      a {
        display: flex;
        padding: var(--spacing-08);
        border-radius: var(--border-radius-08);
        color: var(--ink-soft);
      }
      a:hover {
        background: var(--sunken);
        color: var(--app-color);
      }
      small {
        font-size: var(--font-size-12);
      }
      zux-copyright {
        margin-top: var(--spacing-16);
      }
    `,
  ];

  @property() logo?: string;
  @property() app = '';
  /**
   * Empty by default, and then the version line is left out altogether.
   */
  @property() version = '';
  /** The maker's pages in social networks. */
  @property() twitter?: string;
  @property() linkedin?: string;

  protected override render() {
    const links = [this.renderLink('twitter', this.twitter), this.renderLink('linkedin', this.linkedin)];
    return html`
      ${
        this.logo
          ? html`
              <zux-img
                class="logo"
                src=${this.logo}
                contained
                instant
                .cloudinaryOptions=${WHOLE}
                .svgOptions=${LOGO_COLORS}
              ></zux-img>
            `
          : nothing
      }
      <h3>${this.app}</h3>
      ${
        this.version
          ? html`
              <span>${translateKey('VERSIONNUMBER', { version: this.version })}</span>
            `
          : nothing
      }
      <small>${translateKey('ALLRIGHTSRESERVED', { from: FIRST_YEAR, to: new Date().getFullYear() })}</small>
      <small>${this.deviceFacts()}</small>
      ${
        this.twitter || this.linkedin
          ? html`
              <div class="links">${links}</div>
            `
          : nothing
      }
      <zux-copyright color="ink-soft"></zux-copyright>
    `;
  }

  /**
   * The name chooses both the icon and the spoken label: 'twitter' is read out as X. The icon
   * carries no text, so the link depends on that label for its accessible name.
   */
  private renderLink(name: 'twitter' | 'linkedin', address?: string) {
    // Only the result of safeAddress gets into the href, never the address as given. Without a
    // usable result there is no link at all.
    const safe = safeAddress(address);
    if (!safe) return nothing;
    return html`
      <a href=${safe} target="_blank" rel="noopener" aria-label=${name === 'twitter' ? 'X' : 'LinkedIn'}>
        <zux-icon name=${name}></zux-icon>
      </a>
    `;
  }

  /** The kind of device, its system and the size of its screen, for which the support asks first. */
  private deviceFacts(): string {
    // The order matters. The tablet test comes first, so a tablet is named as such even where the
    // host also counts as web; a phone is what remains when both tests fail.
    const kind = isTablet() ? 'DEVICETABLET' : isWebHost(this) ? 'DEVICECOMPUTER' : 'DEVICEPHONE';
    // The browser is named only when the device is neither iOS nor Android.
    const system = isIOSDevice() ? 'iOS' : isAndroidDevice() ? 'Android' : browserName();
    // The screen is measured in CSS pixels, so a dense display gives smaller numbers than its
    // physical pixels. The end of the line may read "iOS · 390 × 844".
    return [translateKey(kind), system, `${screen.width} × ${screen.height}`].join(' · ');
  }
}

function browserName(): string {
  // The leftmost match wins: "Chrome/120.0 Safari/537.36" gives Chrome, although Safari stands
  // there too. When nothing matches, exec returns null, the empty array takes its place and the
  // name falls back to 'Web'.
  const [, name = 'Web'] = /(Firefox|Edg|Chrome|Safari)\//.exec(navigator.userAgent.replace(/Chrome(?=.*Edg)/, '')) ?? [];
  return name === 'Edg' ? 'Edge' : name;
}
