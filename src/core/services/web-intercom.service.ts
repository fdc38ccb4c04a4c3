/** The widget of the support chat on the page. Its script loads with the first `boot`; earlier commands wait for it. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigConstants } from './core-config.service';
import { ScriptService } from './script.service';

interface WidgetConfig {
  appId?: string;
  [option: string]: unknown;
}
interface Widget {
  (command: string, ...details: unknown[]): unknown;
  /** Commands that wait until the widget's script has loaded. */
  q?: unknown[][];
}
const page = globalThis as { Intercom?: Widget };

@Injectable({ providedIn: 'root' })
export class WebIntercomService {
  private readonly constants = inject(CoreConfigConstants);
  private readonly scripts = inject(ScriptService);
  private config: WidgetConfig = { appId: '' };

  init(config: WidgetConfig = { appId: '' }): void {
    this.config = config;
  }

  /** Starts the chat for a user. Without a key there is no chat, and no script is loaded. */
  async boot({ appId, ...options }: WidgetConfig): Promise<void> {
    if (appId && appId !== this.config.appId) {
      this.config = { ...this.config, appId };
      this.shutdown();
    }
    if (!this.config.appId) return;
    await this.load(this.config.appId);
    this.send('boot', { ...options, app_id: this.config.appId });
  }

  shutdown(): void {
    this.send('shutdown');
  }

  update(data?: object): void {
    this.send('update', data);
  }

  hide(): void {
    this.send('hide');
  }

  /** Opens a new message. */
  show(): void {
    this.showNewMessage();
  }

  showMessages(): void {
    this.send('showMessages');
  }

  showNewMessage(message?: string): void {
    this.send('showNewMessage', message);
  }

  trackEvent(name: string, metadata?: object): void {
    this.send('trackEvent', name, metadata);
  }

  getVisitorId(): string | undefined {
    return this.send('getVisitorId') as string | undefined;
  }

  get visitorId(): string | undefined {
    return this.getVisitorId();
  }

  onShow(handler: () => void): void {
    this.send('onShow', handler);
  }

  onHide(handler: () => void): void {
    this.send('onHide', handler);
  }

  onUnreadCountChange(handler: (count: number) => void): void {
    this.send('onUnreadCountChange', handler);
  }

  private send(command: string, ...details: unknown[]): unknown {
    return page.Intercom?.(command, ...details);
  }

  private async load(appId: string): Promise<void> {
    if (page.Intercom) this.send('reattach_activator');
    else {
      const standIn: Widget = (...command) => void standIn.q?.push(command);
      standIn.q = [];
      page.Intercom = standIn;
    }
    this.send('update', this.config);
    try {
      await this.scripts.loadScript(this.constants.supportChatUrl + encodeURIComponent(appId));
    } catch (error) {
      page.Intercom = undefined;
      throw error;
    }
  }
}
