/** While a user is signed in who may chat, his unread messages are counted, and the web has the small chat window in its corner. */
import { ApplicationRef, EnvironmentInjector, Injectable, createComponent, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { abovePage } from '@helpers/dom';
import { UtilsService } from '@shell/utils/utils.service';
import { ChatCounts } from './chat-counts';

@Injectable({ providedIn: 'root' })
export class ShellChatFlows {
  private readonly utils = inject(UtilsService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly counts = inject(ChatCounts);
  private readonly appRef = inject(ApplicationRef);
  private readonly environmentInjector = inject(EnvironmentInjector);
  private removeBox?: () => void;

  async initChatLive(): Promise<void> {
    if (!this.utils.getPermissions().canChat) return;
    this.counts.start();
    if (this.coreConfig.isWeb() && !this.removeBox) await this.showBox();
  }

  endChatLive(): void {
    this.counts.stop();
    this.removeBox?.();
    this.removeBox = undefined;
  }

  private async showBox(): Promise<void> {
    let isWanted = true;
    this.removeBox = () => (isWanted = false);
    const { AppChatsPopupComponent } = await import('./chats-popup.component').catch((error: unknown) => {
      // The frame connects again, and with it comes the window.
      if (isWanted) this.removeBox = undefined;
      throw error;
    });
    // The user may have signed out meanwhile.
    if (!isWanted || !document.querySelector('menu-page')) return;
    const box = createComponent(AppChatsPopupComponent, { environmentInjector: this.environmentInjector });
    this.appRef.attachView(box.hostView);
    abovePage().append(box.location.nativeElement as HTMLElement);
    this.removeBox = () => box.destroy();
  }
}
