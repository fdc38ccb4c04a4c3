/**
 * A field for web addresses. They are typed in a text box, and shown as small previews of their pages when they are read.
 *
 * @fires linkPreviewChanged
 */
import type { Watchers } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { extractLinks } from '@helpers/links';
import { safeAddress } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { wholeAddress } from '@helpers/whole-address';
import '@design-system/widgets/overlays/zux-mention-tag';
import '@design-system/widgets/zux-img';
import { type LinkPreview, fetchPreview, pendingPreview } from './link-preview';
import './zux-form-text-area';
import { urlStyles } from './zux-form-url.styles';

/**
 * The key by which previews are matched, loaded and remembered as removed. With originalURL "a"
 * and url "b" it is "a"; with neither it is an empty string, which buildLinkPreviews drops.
 */
const addressOf = ({ originalURL, url }: LinkPreview): string => originalURL ?? url ?? '';

/**
 * Data runs one way: linkPreviews, or else the links found in the text, go through
 * buildLinkPreviews into retrievedLinkPreviews, and renderReadonly draws only from there. Changes
 * reach the outside through linkPreviewChanged.
 */
@customElement('zux-form-url')
export class ZuxFormUrlComponent extends ZuxCompositeField<string> {
  static override styles = [baseStyles, fieldStyles, urlStyles];
  /**
   * An entry here replaces one of the same name from the spread, so the spread has to come first.
   */
  static override watchers: Watchers<ZuxFormUrlComponent> = {
    ...ZuxCompositeField.watchers,
    linkPreviews: (url) => url.showPreviews(),
    readonly: (url) => url.showPreviews(),
    // The previews come after onValueSet, because without linkPreviews they are built from
    // localValue.
    value: (url, value) => {
      url.onValueSet(value);
      url.showPreviews();
    },
  };

  @property() placeholder?: string;
  /** The previews to show. Some may only have an address; the rest is then loaded. */
  @property({ attribute: false }) linkPreviews: LinkPreview[] = [];
  /**
   * The options that start as true are set as properties only: a boolean attribute means true by
   * being there, so it could not switch them off.
   */
  @property({ attribute: false }) displayAllPreviews = true;
  @property({ attribute: false }) displayErrorPreviews = true;
  @property({ type: Boolean }) canCloseLinkPreviews = false;
  @property({ type: Boolean }) bigLinkPreviews = false;
  /** Opens links in a window of the app, not in the device's browser. */
  @property({ type: Boolean }) displayLinkInApp = false;
  @property({ attribute: false }) containImage = true;
  @property({ attribute: false }) showUrlLabel = true;
  /**
   * Has an effect only together with showUrlLabel, as the link is drawn inside the label.
   */
  @property({ attribute: false }) showUrlLink = true;
  @property() linkPreviewImgType: 'default' | 'background' = 'background';
  @property({ type: Boolean }) linkPreviewImgScaledUp = false;
  @property({ attribute: false }) linkPreviewImgInstant = true;

  /**
   * Replaced by a new array on each change, not altered in place, since Lit compares by identity
   * to decide whether to render.
   */
  @state() private retrievedLinkPreviews: LinkPreview[] = [];
  /**
   * Addresses are added and not taken out again, so later builds leave out a removed page even
   * when a new value names it. Changing the set does not cause a render by itself.
   */
  private readonly removedLinkPreviews = new Set<string>();
  /**
   * The number of the latest build. A build that finds another number here after waiting is
   * outdated and must not show or report its results.
   */
  private round = 0;

  protected override componentWillLoad(): void {
    void super.componentWillLoad();
    this.showPreviews();
  }

  /**
   * Builds only while isFixed holds. A direct call of buildLinkPreviews goes past this check.
   */
  protected showPreviews(): void {
    if (this.isFixed) void this.buildLinkPreviews();
  }

  /**
   * Shows what is known at once, loads the rest side by side and reports when all of it has
   * arrived. Given "a" with a title, "b" with only an address and "a" again, it shows "a" and a
   * pending "b", loads "b" alone and then emits one event.
   */
  async buildLinkPreviews(): Promise<void> {
    const round = ++this.round;
    const given = this.linkPreviews ?? [];
    // The text is searched for links only if no previews were given.
    const addresses = given.length ? given.map(addressOf) : extractLinks(wholeAddress(this.localValue as string)).links;
    const shown = [...new Set(addresses)].filter((address) => address && !this.removedLinkPreviews.has(address));
    // Later entries win, so a finished preview that was given replaces one retrieved before under
    // the same address. Those retrieved before are kept to avoid loading them again, also when
    // they hold an error.
    const known = new Map([...this.retrievedLinkPreviews, ...given].filter(isFinished).map((one) => [addressOf(one), one]));
    const missing = shown.filter((address) => !known.has(address));
    // Goes through the addresses, not the results, so the order stays the same whichever page
    // loads first.
    const show = (): void => {
      this.retrievedLinkPreviews = shown.map((address) => known.get(address) ?? pendingPreview(address));
    };
    show();
    await Promise.all(
      missing.map(async (address) => {
        known.set(address, await fetchPreview(address));
        // Shows each preview as soon as it has been loaded.
        if (round === this.round) show();
      }),
    );
    // Reports only if something was loaded, or if previews were given and every one was dropped. A
    // listener that hands the finished list back as linkPreviews therefore does not set off
    // another event.
    if (round !== this.round || (!missing.length && (shown.length || !given.length))) return;
    this.tellPreviews();
  }

  private tellPreviews(): void {
    this.emit('linkPreviewChanged', { linkPreviews: this.retrievedLinkPreviews });
  }

  private onLinkPreviewClicked(event: Event, { originalURL }: LinkPreview): void {
    // Without a usable address the click is left to the elements around the card; otherwise it
    // stops here.
    const address = safeAddress(originalURL);
    if (!address) return;
    event.stopPropagation();
    nativeBridge().browser.open(address, this.displayLinkInApp ? '_blank' : '_system', 'location=no,toolbar=yes');
  }

  private onRemoveLink(event: Event, preview: LinkPreview): void {
    // The button lies within the card, whose own click handler would open the page.
    event.stopPropagation();
    // Compares by identity, so it needs the very object that was rendered. The list is shortened
    // before tellPreviews, which sends it as it then stands.
    this.retrievedLinkPreviews = this.retrievedLinkPreviews.filter((one) => one !== preview);
    this.removedLinkPreviews.add(addressOf(preview));
    this.tellPreviews();
  }

  protected override renderEditable() {
    return html`
      <zux-form-text-area
        class="input-container"
        .value=${this.localValue as string}
        placeholder=${this.placeholder ?? nothing}
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<string>) => this.setValue(detail)}
      ></zux-form-text-area>
    `;
  }

  protected override renderReadonly() {
    const { displayAllPreviews, displayErrorPreviews, bigLinkPreviews } = this;
    // A text without an address that begins with "http" is shown as the user has typed it.
    if (!this.retrievedLinkPreviews.length) {
      // Once previews were given or removed, the raw text stays hidden. Otherwise closing the only
      // preview of a text would bring its address back as plain text.
      const text = this.linkPreviews?.length || this.removedLinkPreviews.size ? '' : String(this.localValue ?? '');
      return text.trim()
        ? html`
            <p dir="auto">${text}</p>
          `
        : nothing;
    }
    // Errors are filtered out before the list is cut to one: with displayErrorPreviews off, a
    // failed first page gives way to the second.
    const shown = this.retrievedLinkPreviews.filter(({ error }) => displayErrorPreviews || !error);
    const previews = displayAllPreviews ? shown : shown.slice(0, 1);
    // The class no-previews takes away the margin that the styles give the container in a chat
    // preview.
    const classes = [
      'link-previews-container',
      bigLinkPreviews && 'big-link-previews',
      displayAllPreviews && previews.length && 'multi-link-previews',
      !previews.length && 'no-previews',
    ];
    return html`
      <div class=${classes.filter(Boolean).join(' ')}>${previews.map((preview) => this.renderPreview(preview))}</div>
    `;
  }

  private renderPreview(preview: LinkPreview) {
    const { isLoading, title, url, originalURL } = preview;
    // Prefers url, the other way round from addressOf: this one is for display, not for matching.
    const address = url ?? originalURL ?? '';
    return html`
      <div
        class="link-preview-container"
        role="link"
        tabindex="0"
        aria-busy=${Boolean(isLoading)}
        @click=${(event: Event) => this.onLinkPreviewClicked(event, preview)}
        @keydown=${(event: KeyboardEvent) =>
          // The button that closes the preview lies within.
          event.key === 'Enter' && event.target === event.currentTarget && this.onLinkPreviewClicked(event, preview)}
      >
        <div class="picture">
          ${this.renderPicture(preview)}
          <slot></slot>
        </div>
        ${
          this.showUrlLabel
            ? html`
                <div class="words">
                  <div class="title" dir="auto">${title || address}</div>
                  ${
                    this.showUrlLink
                      ? html`
                          <zux-mention-tag data-url=${address} ?displayLinkInApp=${this.displayLinkInApp}>
                            ${address}
                          </zux-mention-tag>
                        `
                      : nothing
                  }
                </div>
              `
            : nothing
        }
        ${
          this.canCloseLinkPreviews
            ? html`
                <button
                  type="button"
                  class="close"
                  aria-label=${translateKey('REMOVELINKPREVIEW')}
                  @click=${(event: Event) => this.onRemoveLink(event, preview)}
                >
                  <zux-icon
                    name="cross"
                    size="small"
                    color=${this.classList.contains('chat-preview') ? 'app-color' : 'dark'}
                  ></zux-icon>
                </button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderPicture({ image, isLoading }: LinkPreview) {
    // Comes before the check for a picture, or a page still loading without one would show the
    // offline icon.
    if (isLoading) {
      return html`
        <zux-loader></zux-loader>
      `;
    }
    if (!image) {
      return html`
        <zux-icon name="image-offline" size="large" color="stable"></zux-icon>
      `;
    }
    return html`
      <zux-img
        .src=${image}
        type=${this.linkPreviewImgType}
        ?contained=${this.containImage}
        ?scaled-up=${this.linkPreviewImgScaledUp}
        ?instant=${this.linkPreviewImgInstant}
      ></zux-img>
    `;
  }
}

/** Whether more than the address of the page is known. */
const isFinished = ({ isLoading, title, image, error }: LinkPreview): boolean => !isLoading && Boolean(title || image || error);
