/*
 * Drives the recorder dialog in a browser as a user would, from the opening call to the answer
 * that it closes with. Each test first replaces getUserMedia, with a generated tone or a refusal,
 * and then opens the dialog and presses its buttons. The helpers wait for elements to appear,
 * since the dialog renders between the steps. The streams handed out are kept, so that tests can
 * check that the microphone was closed.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { openAudioRecorder } from '@design-system/foundation/overlays/device-media';
import { modals } from '@design-system/foundation/overlays/controllers';
import { mount, unmountAll } from '@design-system/testing/mount';
import './zux-audio-recorder-dialog';

/** Imitates a microphone that hears a tone; the returned list contains the streams that were given out. */
function playMicrophone(): MediaStream[] {
  const given: MediaStream[] = [];
  // Each call makes a new stream, because a stopped track can't be started again and a second
  // recording needs a live one.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const context = new AudioContext();
    const tone = new OscillatorNode(context);
    const { stream } = tone.connect(context.createMediaStreamDestination()) as MediaStreamAudioDestinationNode;
    tone.start();
    given.push(stream);
    return stream;
  });
  return given;
}
/**
 * Gives undefined, not false, for a missing stream, so toBe(false) also proves that one was handed
 * out.
 */
const isOpen = (stream?: MediaStream) => stream?.getTracks().some(({ readyState }) => readyState === 'live');

describe('the sound recorder', () => {
  afterEach(async () => {
    await modals.dismiss();
    unmountAll();
    vi.restoreAllMocks();
  });

  // The answer settles when the dialog closes. It is returned inside an object because an async
  // function that returned it directly would wait for it.
  async function open(duration?: number) {
    await mount(html`
      <zux-ion-modal-controller></zux-ion-modal-controller>
      <zux-ion-alert-controller></zux-ion-alert-controller>
    `);
    const answer = openAudioRecorder(duration);
    const dialog = await vi.waitUntil(() => document.querySelector('zux-ion-modal.open zux-audio-recorder-dialog.hydrated'));
    const find = (selector: string) => vi.waitUntil(() => dialog.shadowRoot!.querySelector(selector));
    const press = async (selector: string) => userEvent.click(await find(selector));
    return { answer, find, press };
  }

  it('records, again when asked, and keeps what is saved', async () => {
    const given = playMicrophone();
    const { answer, find, press } = await open();
    // The first round discards the recording with the retry button; the second saves it with the
    // third element of the header.
    for (const next of ['main > zux-button', 'header > :nth-child(3)']) {
      await press('.record');
      await press('.record.running');
      await find('zux-audio-player');
      // The recorder stops its tracks before it delivers the file, so they have ended by the time
      // the player appears.
      expect(given.some(isOpen)).toBe(false);
      await press(next);
    }
    const sound = (await answer).data as File;
    expect(sound.type).toContain('audio/');
    expect(sound.size).toBeGreaterThan(0);
  });

  it('ends by itself after the time that it has', async () => {
    playMicrophone();
    // 0.2 seconds become a timer of 200 ms; nothing presses the button a second time.
    const { find, press } = await open(0.2);
    await press('.record');
    await find('zux-audio-player');
  });

  it('closes the microphone when it is left, also before it was allowed', async () => {
    const given = playMicrophone();
    const { answer, find, press } = await open();
    await press('.record');
    await find('.running');
    await press('header zux-icon-button');
    const question = await vi.waitUntil(() => document.querySelector('zux-alert'));
    await userEvent.click(await vi.waitUntil(() => question.shadowRoot!.querySelector('zux-button:last-of-type')));
    expect((await answer).data).toBeUndefined();
    await vi.waitFor(() => expect(isOpen(given[0])).toBe(false));
  });

  it('says so when the microphone is refused', async () => {
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotAllowedError'));
    const { find, press } = await open();
    await press('.record');
    // The hint is there from the start with another text, so finding it isn't enough.
    await vi.waitFor(async () => expect((await find('.hint')).textContent).toContain('MICROPHONEREFUSED'));
  });
});
