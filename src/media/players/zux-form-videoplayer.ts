/**
 * A video within a form or lesson. The user can go on once he has played it.
 *
 * @fires inputChanged
 * @fires validityChanged
 */
import { type PropertyValues, html } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { missingContent } from '@design-system/foundation/fields/missing-content';
import { isIOSDevice, isNativeShell, isTablet } from '@helpers/device';
import { isAppOffline } from '@helpers/host-bridge';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { wholeAddress } from '@helpers/whole-address';
import type { VideoModalOptions, VideoPlayerCoreParameters, VideoSubtitle } from './player-state';
import { playerTypeOf } from './video-sources';
import './zux-videoplayer-core';
import type { ZuxVideoPlayerCoreComponent } from './zux-videoplayer-core';

interface StoredFile {
  _downloadURL?: string | null;
  _filename?: string | null;
  mimeType?: string | null;
  /** The code of the subtitles' language. */
  language?: string | null;
}

interface VideoField {
  url?: string | null;
  videoData?: StoredFile | string | null;
  subtitles?: (StoredFile | string)[] | StoredFile | string | null;
}

@customElement('zux-form-videoplayer')
export class ZuxFormVideoplayerComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
    `,
  ];
  static override follows = [];

  @property({ attribute: false }) field?: VideoField;
  @property({ attribute: false }) modalOptions?: VideoModalOptions;
  /** Whether the page with the video is visible. */
  @property({ attribute: false }) isVisible = true;
  @query('zux-videoplayer-core') private core?: ZuxVideoPlayerCoreComponent | null;
  private parameters?: VideoPlayerCoreParameters;

  override connectedCallback(): void {
    super.connectedCallback();
    // Without a network the video may not play, so the user can go on. Later failures are reported by the player.
    if (isAppOffline() || !this.parametersOf(this.field)) this.emit('contentMissing', true);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    if (changed.has('field')) this.parameters = this.parametersOf(this.field);
    if (changed.has('isVisible') && !this.isVisible) void this.core?.pauseVideo();
  }

  private parametersOf(field: VideoField | undefined): VideoPlayerCoreParameters | undefined {
    const source = wholeAddress(field?.url) || addressOf(field?.videoData);
    if (!source) return undefined;
    return { source, controls: !this.blocksControls(source), subtitles: subtitlesOf(field) };
  }

  /** On iPhones, videos from YouTube play only with the platform's own controls. */
  private blocksControls(source: string): boolean {
    return !(playerTypeOf(source) === 'youtube' && isNativeShell() && isIOSDevice() && !isTablet());
  }

  private tell(): void {
    this.emit('inputChanged', true);
    this.emit('validityChanged', true);
  }

  protected override render() {
    const { parameters } = this;
    if (!parameters) return missingContent();
    return html`
      <zux-videoplayer-core
        class="round"
        type=${playerTypeOf(parameters.source)}
        preventAutoResume
        ?blockControlAndAutoPlayOnTap=${!parameters.controls}
        .videoPlayerCoreParameters=${parameters}
        .modalOptions=${this.modalOptions}
        @played=${(event: Event) => {
          event.stopPropagation();
          this.tell();
        }}
      ></zux-videoplayer-core>
    `;
  }
}

const addressOf = (file: StoredFile | string | null | undefined): string =>
  (typeof file === 'string' ? file : file?._downloadURL) ?? '';

/** The language is a field of the record, or else it stands at the end of the file's name: "shelf.fr.vtt". */
function subtitlesOf(field: VideoField | undefined): VideoSubtitle[] {
  return [field?.subtitles ?? []].flat().map((file) => {
    const { _filename, language, mimeType } = typeof file === 'string' ? {} : file;
    const src = addressOf(file);
    const srclang = language ?? /[._-]([a-z]{2})\.\w+$/i.exec(_filename ?? src)?.[1].toLowerCase();
    return { src, srclang, label: srclang ? languageName(srclang) : undefined, mimeType: mimeType ?? undefined };
  });
}

function languageName(code: string): string {
  return new Intl.DisplayNames([code], { type: 'language' }).of(code) ?? code;
}
