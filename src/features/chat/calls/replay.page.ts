/*
 * Plays the recording of one conference, which may consist of several parts. The addresses are
 * fetched when the page opens, and the player gets the one at the current position; each ended
 * part moves that position on. After the last part a button takes the player's place and starts
 * again with a new fetch. A failed fetch and a failed player take the same way out: a message,
 * then the page closes.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { VideoCallService } from '@core/ui/video-call.service';
import type { CallParticipant } from '@design-system/chat/call-participant';
import '@design-system/chat/zux-call-participant';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-loader';
import { TranslatePipe } from '@core/services/translate.pipe';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/** The recording of a call, played part after part. */
@Component({
  selector: 'app-replay-videocall-page',
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="onCloseModal()">{{ 'CALLRECORDING' | translate }}</app-page-header>
    <section>
      @if (showReplay()) {
        <zux-icon-button icon="play" size="large" color="app-color" text="PLAYAGAIN" (click)="onReplayRecording()" fill="solid" />
      } @else if (participant(); as shown) {
        <zux-call-participant [participant]="shown" (ended)="onReplayEnded()" (errored)="onFailed()" />
      }
      @if (isLoading()) {
        <zux-loader class="absolute" size="large" />
      }
    </section>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 0;
      background: var(--page);
    }
    section {
      position: relative;
      display: grid;
      place-items: center;
      flex: 1;
      min-height: 18.75rem;
    }
    zux-call-participant {
      width: 100%;
      height: 100%;
      border-radius: 0;
    }
  `,
})
export class AppReplayVideocallPageComponent extends BasePage {
  readonly conferenceId = input.required<string>();

  protected readonly showReplay = signal(false);
  private readonly addresses = signal<readonly string[]>([]);
  private readonly part = signal(0);
  /**
   * Follows both signals, so a new list or position changes the player's source by itself. Until
   * the list has arrived there is no address, and the template shows no player.
   */
  protected readonly participant = computed((): CallParticipant | undefined => {
    const address = this.addresses()[this.part()];
    return address ? { userInfo: { userId: '', name: '' }, address } : undefined;
  });

  private readonly videoCall = inject(VideoCallService);

  override ngOnInit(): void {
    super.ngOnInit();
    // Not awaited, so the page can show its loader meanwhile. It starts here and not in the
    // constructor, because a required input has no value there yet.
    void this.onReplayRecording();
  }

  async onReplayRecording(): Promise<void> {
    this.showReplay.set(false);
    this.isLoading.set(true);
    try {
      this.addresses.set(await this.videoCall.replayRecording(this.conferenceId()));
      // After a complete replay the position still points at the last part, so it has to go back
      // to the first.
      this.part.set(0);
    } catch (error) {
      this.log.error('The recording of a call does not play.', error);
      await this.onFailed();
    } finally {
      this.isLoading.set(false);
    }
  }

  protected onReplayEnded(): void {
    // With three parts the position goes from 0 to 1 to 2; then 2 + 1 is no longer below 3, and
    // the button appears.
    if (this.part() + 1 < this.addresses().length) this.part.update((part) => part + 1);
    else this.showReplay.set(true);
  }

  protected async onFailed(): Promise<void> {
    await this.videoCall.say('RECORDINGLOST', 'RECORDINGLOSTTEXT');
    await this.onCloseModal();
  }

  async onCloseModal(): Promise<void> {
    await this.modalElement?.dismiss();
  }
}
