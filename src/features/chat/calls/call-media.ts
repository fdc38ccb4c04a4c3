/** What the user sends in a call: his camera, microphone and screen, and the recording. Tells him when something does not work. */
import { computed, signal } from '@angular/core';
import type { LogService } from '@core/services/log.service';
import type { VideoCallService } from '@core/ui/video-call.service';
import type { CallParticipant } from '@design-system/chat/call-participant';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { deviceEntries, nextCamera } from './devices';

export interface MediaPage {
  localParticipant(): CallParticipant | undefined;
  /** The person whose screen is shown. */
  sharer(): CallParticipant | undefined;
}

/**
 * Passes the user's wishes to `videoCall` and reads the outcome from the page. The toggles for
 * camera, microphone and screen set no state themselves: the computed signals change once
 * `localParticipant()` does.
 */
export class CallMedia {
  /**
   * Comparing with `true` makes a missing participant count as camera off.
   */
  readonly videoEnabled = computed(() => this.page.localParticipant()?.hasPicture === true);
  /**
   * Comparing with `false` matters: before there is a participant, `isMuted` is undefined, and
   * `!isMuted` would wrongly report an open microphone.
   */
  readonly audioEnabled = computed(() => this.page.localParticipant()?.isMuted === false);
  readonly isSharing = computed(() => this.page.localParticipant()?.isScreen === true);
  /**
   * No method of this class writes it; `onToggleRecording` reads it to choose between start and
   * stop.
   */
  readonly isRecording = signal(false);

  constructor(
    private readonly page: MediaPage,
    private readonly videoCall: VideoCallService,
    private readonly log: Pick<LogService, 'error'>,
  ) {}

  async onToggleVideo(): Promise<void> {
    // Kept from before the request, because the state can change while waiting and the `catch`
    // must know which of the two failed.
    const isOn = this.videoEnabled();
    try {
      await (isOn ? this.videoCall.stopVideo() : this.videoCall.startVideo());
    } catch (error) {
      this.log.error(isOn ? 'stopVideo error' : 'startVideo error', error);
      // Only a failed start brings up the alert; a failed stop is just logged.
      if (!isOn) await this.videoCall.showNoWebCamAlert();
    }
  }

  async onToggleAudio(): Promise<void> {
    const isOn = this.audioEnabled();
    try {
      await (isOn ? this.videoCall.stopAudio() : this.videoCall.startAudio());
    } catch (error) {
      this.log.error(isOn ? 'stopAudio error' : 'startAudio error', error);
      if (!isOn) await this.videoCall.showNoMicAlert();
    }
  }

  /** Starts or stops sharing the screen. Only one person can share at a time. */
  async onToggleSharescreen(): Promise<void> {
    // Three cases: nobody shares, so start; the user shares, so stop; somebody else shares, so
    // only say so and leave that screen alone.
    const sharer = this.page.sharer();
    const isOwn = sharer?.userInfo.userId === this.videoCall.getUserId();
    if (sharer && !isOwn) return void this.videoCall.say(null, 'OTHERSCREENSHARED');
    try {
      await (sharer ? this.videoCall.stopScreenShare() : this.videoCall.startScreenShare());
    } catch (error) {
      // In most cases, the user has cancelled the browser's question.
      this.log.error(sharer ? 'stopScreenShareError' : 'startScreenShare', error);
    }
  }

  async onToggleRecording(): Promise<void> {
    // Not awaited, so that a user who has pressed the button by mistake can stop the recording before its first picture.
    void (this.isRecording() ? this.endRecording() : this.beginRecording());
  }

  private async beginRecording(): Promise<void> {
    try {
      await this.videoCall.startRecording();
    } catch (error) {
      this.log.error('startRecordingError', error);
      await this.videoCall.showRecordFailedAlert();
    }
  }

  private async endRecording(): Promise<void> {
    // A failed stop becomes `false`, so it ends in the same alert as a recording that was not
    // kept.
    const isKept = await this.videoCall.stopRecording().catch((error: unknown) => {
      this.log.error('stopRecordingError', error);
      return false;
    });
    await (isKept ? this.videoCall.showRecordCompleteAlert() : this.videoCall.showRecordFailedAlert());
  }

  async onRotateCamera(): Promise<void> {
    // With the camera off there is nothing to rotate, and choosing a device is skipped.
    if (!this.videoEnabled()) return;
    try {
      // The current camera is identified by the label of its track, which is undefined if there is
      // no stream or track.
      const current = this.page.localParticipant()?.stream?.getVideoTracks()[0]?.label;
      const next = nextCamera(await this.videoCall.getEnumerateVideoDevices(), current);
      // Without a next camera, the present one stays in use.
      if (next) await this.videoCall.selectVideoInput(next.deviceId);
    } catch (error) {
      this.log.error('startVideo error', error);
      await this.videoCall.showNoWebCamAlert();
    }
  }

  /**
   * Fetches the devices anew at each call, so a newly connected one can appear. On failure the
   * user gets a message and the caller an empty list instead of an error.
   */
  async getDevicesList(isAudio: boolean): Promise<ContextMenuButton[]> {
    const { videoCall } = this;
    try {
      const devices = await (isAudio ? videoCall.getEnumerateAudioDevices() : videoCall.getEnumerateVideoDevices());
      return deviceEntries(devices, isAudio).map(({ text, device: { deviceId } }) => ({
        text,
        // `void` drops the promise; a rejected selection has already been turned into an alert by
        // the two methods below.
        handler: () => void (isAudio ? this.selectMicrophone(deviceId) : this.selectCamera(deviceId)),
      }));
    } catch {
      await videoCall.say(isAudio ? 'GETAUDIODEVICESERROR' : 'GETVIDEODEVICESERROR', '');
      return [];
    }
  }

  private selectMicrophone(deviceId: string): Promise<unknown> {
    return this.videoCall.selectAudioInput(deviceId).catch(() => this.videoCall.showNoMicAlert());
  }

  private selectCamera(deviceId: string): Promise<unknown> {
    return this.videoCall.selectVideoInput(deviceId).catch(() => this.videoCall.showNoWebCamAlert());
  }
}
