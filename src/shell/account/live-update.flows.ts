/** Updates the client on the device without the app store. */
import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import { UtilsService } from '../utils/utils.service';

/**
 * The channel for everybody who is not an administrator; they are not asked.
 */
const USUAL = 'Production';
/**
 * Stands for a channel that is not in the list. Choosing it makes askChannel ask for the name.
 */
const CUSTOM = 'Custom';
const CHANNELS = [USUAL, 'Master', 'Hotfix', CUSTOM, 'dev-1', 'dev-2', 'dev-3', 'dev-4', 'dev-5'];

/**
 * The steps are choosing a channel, checking it, asking the user, then installing. Progress goes
 * out through the emitters of UtilsService.
 */
@Injectable({ providedIn: 'root' })
export class LiveUpdateFlows {
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);

  /** Looks for an update. Administrators can choose the channel from which it comes. */
  async liveUpdate(host?: HTMLElement): Promise<void> {
    return this.afterLiveUpdate(this.authentication.isAdmin() ? await this.askChannel(host) : USUAL);
  }

  /**
   * Ends quietly outside the native app and without a channel, which covers a cancelled selection
   * as well as a blank name.
   */
  async afterLiveUpdate(channel?: string | null): Promise<void> {
    if (!this.coreConfig.isNativeMobile() || !channel) return;
    const plugin = await nativeBridge().liveUpdates();
    // Must come before the check, which looks in the configured channel. Declining the update
    // afterwards does not set the channel back.
    await plugin.configure({ channel });
    const { available, build } = await plugin.checkForUpdate();
    if (!available) return void (await this.dialog.alert('NEWVERSION', 'NONEWVERSIONAVAILABLE', 'rejected', 'danger'));
    const message = this.translate.get('NEWVERSIONAVAILABLE', { version: build });
    const isWanted = await this.dialog.confirm({ header: 'NEWVERSION', message, icon: 'check', cssClass: 'app-color' });
    // The install ends by reloading the app, so it starts only when the open dialogs could be
    // closed.
    if (!isWanted || !(await this.dialog.modalCloseAll())) return;
    // Taken back only on failure, since success ends with the reload.
    this.utils.updatingApp$.emit(true);
    try {
      await this.performManualUpdate();
    } catch (error) {
      this.log.error('The update is not installed.', error);
      this.utils.updatingApp$.emit(false);
      await this.dialog.alert('NEWVERSION', 'UPDATEFAILED', 'rejected', 'danger');
    }
  }

  /**
   * Downloads, extracts and reloads, in this order, as each step needs the one before. Errors pass
   * to the caller; afterLiveUpdate logs them and tells the user. The progress starts at 0 so that
   * no value from an earlier attempt remains.
   */
  async performManualUpdate(): Promise<void> {
    const plugin = await nativeBridge().liveUpdates();
    this.utils.loadingProgress$.emit(0);
    await plugin.downloadUpdate((percentage) => this.utils.loadingProgress$.emit(percentage));
    await plugin.extractUpdate();
    await plugin.reloadApp();
  }

  private async askChannel(host?: HTMLElement): Promise<string | null | undefined> {
    const isNative = this.coreConfig.isNativeMobile();
    // Outside the native app the channel is undefined, so nothing is preselected. The same happens
    // when the current channel was typed in and is not in the list.
    const { channel } = isNative ? await (await nativeBridge().liveUpdates()).getConfiguration() : {};
    const items = CHANNELS.map((_id) => ({ _id, title: _id === CUSTOM ? this.translate.get('CUSTOM') : _id }));
    const chosen = await this.utils.showEntityGrid({
      items,
      initialSelection: items.find(({ _id }) => _id === channel),
      displayType: 'card-list',
      title: 'CHANNEL',
      saveText: 'ZUVEXAOK',
      multiple: false,
      required: true,
      keepSelection: true,
      forceLocal: true,
      host,
      closeIcon: this.coreConfig.isWeb() ? 'close' : 'left',
      ...modalAnimations('X', true),
    });
    const id = (chosen?.data as { _id?: string } | undefined)?._id;
    // 'Master' is returned as it is. For the custom entry, a typed ' test-7 ' becomes 'test-7',
    // and blanks alone become an empty name, which afterLiveUpdate ignores.
    return id === CUSTOM ? (await this.dialog.rename('CHANNEL', null, ''))?.trim() : id;
  }
}
