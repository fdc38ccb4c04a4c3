/**
 * The root around everything that elements draw. The application sets its callbacks on this element; through them, elements
 * read the application's state and ask it for data. Dialogs and menus are attached here. Given a language, the element
 * loads the texts before it shows its content.
 */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { isAndroidDevice, isIpadProModel, isNativeShell, isTablet } from '@helpers/device';
import type { HostBridge, HostRequest } from '@helpers/host-bridge';
import { loadAhead } from '@helpers/load-ahead';
import { guardSecondClicks } from '@helpers/second-click';
import { Texts, setCurrentLanguage, setTranslations } from '@helpers/texts';
import { getTimelineFactory } from '@helpers/timelines';
import { notifyUi } from '@helpers/ui-state';
import { baseStyles } from '../theme/base-styles';
import { css } from '../theme/css';
import { ZuxElement, type Watchers } from '../zux-element';

@customElement('zux-app')
export class ZuxApp extends ZuxElement implements HostBridge {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        height: 100%;
      }
    `,
  ];
  static override watchers: Watchers<ZuxApp> = {
    language: (app) => app.onLanguageChange(),
    isOffline: (app) => app.onOfflineChange(),
  };
  static override follows = [];

  @property({ attribute: false }) getSession?: () => unknown;
  @property({ attribute: false }) getAuthentication?: () => unknown;
  @property({ attribute: false }) getAppType?: () => string;
  @property({ attribute: false }) getPermissions?: () => Record<string, boolean>;
  @property({ attribute: false }) getAsyncExtraData?: (request: HostRequest) => Promise<unknown>;
  @property({ attribute: false }) getConfig?: () => unknown;
  @property({ attribute: false }) setKeyboardResizeMode?: (mode: string) => void;
  @property({ attribute: false }) isKeyboardResizeModeInactive?: () => boolean;
  /** Not read from the browser: the application sets it whenever the network changes. */
  @property({ type: Boolean }) isOffline = false;
  @property() version?: string;
  @property() language?: string;

  /** Loads the texts of the language. Rejects when they can't be loaded; the earlier texts stay then. */
  async onLanguageChange(): Promise<void> {
    const { language } = this;
    if (!language) return;
    const answer = await fetch(`./assets/i18n/${encodeURIComponent(language)}.json`);
    if (!answer.ok) throw new Error(`HTTP error ${answer.status}`);
    const texts = (await answer.json()) as Texts;
    // An answer that arrives late must not replace the texts of a language chosen since.
    if (language !== this.language) return;
    setCurrentLanguage(language);
    setTranslations(texts);
  }

  onOfflineChange(): void {
    notifyUi('offline');
  }

  protected override componentWillLoad(): void | Promise<void> {
    if (this.language) return this.onLanguageChange();
  }

  protected override componentDidLoad(): void {
    guardSecondClicks();
    loadAhead(getTimelineFactory);
    if (isNativeShell()) void this.keepOrientation().catch((error: unknown) => reportError(error));
  }

  /** Phones stay upright, tablets turn freely. */
  private async keepOrientation(): Promise<void> {
    const { nativeBridge } = await import('@core/platform/native-bridge');
    const { orientation } = nativeBridge();
    if (isIpadProModel() || isTablet()) await orientation.unlock();
    else await orientation.lock(isAndroidDevice() ? 'portrait-primary' : 'portrait');
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }
}
