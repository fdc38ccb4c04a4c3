/*
 * Tests the slider, the player built on it and the writing of times, in a real browser. Slider
 * cases set properties on a mounted element, then click or swipe its track and compare the values.
 * Player cases use generated sounds and watch the audio element that `getAudio` hands out. Loading
 * and playing take their time, so these wait for a state instead of expecting it at once.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { disableAnimations } from '@helpers/timelines';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { sampleSound } from '@design-system/testing/sample-sound';
import { swipe } from '@design-system/testing/swipe';
import { formateTime } from './sound';
import './zux-audio-player';
import type { ZuxAudioPlayer } from './zux-audio-player';
import './zux-slider';
import type { ZuxSlider } from './zux-slider';

// The End key takes the slider to its maximum, which is 100 unless set otherwise.
holdsFieldContract('zux-slider', { value: 100, enter: () => userEvent.keyboard('{End}') });

const inside = <Found extends HTMLElement>(element: Element, selector: string): Found =>
  element.shadowRoot!.querySelector<Found>(selector)!;

/** Clicks the track at a fraction of its length. */
function clickAt(slider: ZuxSlider, share: number): void {
  const { left, top, width, height } = inside(slider, '.slider-wrapper').getBoundingClientRect();
  // The centre of the knob can't reach the edges of the track; it travels the width less one knob.
  // With a width of 320 and a knob of 20, a share of 0.25 lies at 10 + 0.25 × 300 = 85.
  const knob = slider.inputElement!.offsetWidth;
  const clientX = left + knob / 2 + share * (width - knob);
  inside(slider, '.slider-wrapper').dispatchEvent(
    new MouseEvent('click', { clientX, clientY: top + height / 2, bubbles: true, composed: true }),
  );
}

describe('slider', () => {
  beforeEach(() => disableAnimations(true));
  afterEach(() => {
    unmountAll();
    disableAnimations(false);
  });

  const draw = async (properties: Partial<ZuxSlider>) => {
    const slider = await mount<ZuxSlider>(html`
      <zux-slider orientation="horizontal" style="width:20rem"></zux-slider>
    `);
    Object.assign(slider, properties);
    await settled(slider);
    return slider;
  };

  // Values snap to the nearest step: 0.33 between 10 and 50 is 23.2 and becomes 25. The result for
  // step 0.1 must be exactly 0.3, not 0.30000000000000004 as 3 × 0.1 gives. At 40, both knobs of
  // [20, 60] are equally far, and the first one moves. A range given as [60, 20] keeps its order.
  it.each<[Partial<ZuxSlider>, number, number[]]>([
    [{}, 0.434, [43]],
    [{ minValue: 10, maxValue: 50, step: 5 }, 0.33, [25]],
    [{ minValue: 0, maxValue: 1, step: 0.1 }, 0.28, [0.3]],
    [{ sliderType: 'range', value: [20, 60] }, 0.4, [40, 60]],
    [{ sliderType: 'range', value: [60, 20] }, 0.9, [90, 20]],
    [{ readonly: true, value: 30 }, 0.9, [30]],
    [{ disabled: true, value: 30 }, 0.9, [30]],
  ])('%o clicked at %d has %o', async (properties, share, expected) => {
    const slider = await draw(properties);
    clickAt(slider, share);
    expect(await slider.getSliderValues()).toEqual(expected);
  });

  // The finger leaves the track by half its width on either side, and the value has to stop at the
  // end.
  it.each([
    [[1.5, 0.5], 100],
    [[-0.5, 0.5], 0],
  ] as const)('follows the finger to its very end %o', async (to, expected) => {
    const slider = await draw({ value: 50 });
    const told: string[] = [];
    for (const name of ['sliderTouchStart', 'sliderTouchEnded', 'inputChanged']) {
      slider.addEventListener(name, (event) => told.push(`${name} ${(event as CustomEvent).detail}`));
    }
    // Writes the old value back during the swipe, as an owner that redraws might. The release must
    // still report where the finger went.
    slider.addEventListener('sliderValueChanged', () => (slider.value = 50), { once: true });
    await swipe(inside(slider, '.slider-wrapper'), [0.5, 0.5], to);
    await vi.waitFor(() =>
      expect(told).toEqual(['sliderTouchStart true', `sliderTouchEnded ${expected}`, `inputChanged ${expected}`]),
    );
    await settled(slider);
    expect(slider.inputElement!.ariaValueNow).toBe(String(expected));
  });
});

describe('audio player', () => {
  afterEach(unmountAll);

  // 3725.4 is rounded to 3725, which is 1 × 3600 + 2 × 60 + 5. Below one hour the hours are left
  // out.
  it.each([
    [75, '01:15'],
    [3725.4, '01:02:05'],
    [-1, '00:00'],
    [NaN, '00:00'],
  ])('writes %d seconds as %s', (seconds, expected) => expect(formateTime(seconds)).toBe(expected));

  const draw = async (src: Blob) => {
    const player = await mount<ZuxAudioPlayer>(html`
      <zux-audio-player style="width:20rem" .src=${src}></zux-audio-player>
    `);
    const started = vi.fn();
    player.addEventListener('inputChanged', started);
    // A Blob needs no lookup of its address, so the audio element exists as soon as the player is
    // drawn.
    const audio = (await player.getAudio())!;
    return { player, started, audio, time: () => inside(player, '.time')?.textContent };
  };

  it('plays, goes on playing from where the track is clicked, and reports only its button', async () => {
    const { player, started, audio, time } = await draw(sampleSound(60));
    await vi.waitFor(() => expect(time()).toBe('01:00'));
    // Browsers may refuse to play aloud without a real user gesture, and a click from a script is
    // none.
    audio.muted = true;
    inside(player, 'zux-icon-button').click();
    await vi.waitFor(() => expect(audio.paused).toBe(false));
    clickAt(inside(player, 'zux-slider'), 0.5);
    // The click pauses the sound at once; it goes on after the slider has reported its final
    // value, here half of 60 seconds.
    expect(audio.paused).toBe(true);
    await vi.waitFor(() => expect([audio.paused, Math.round(audio.currentTime)]).toEqual([false, 30]));
    // The slider's own `inputChanged` must have been stopped inside the player.
    expect(started).toHaveBeenCalledTimes(1);
    // Becoming visible pauses as well, since the player reacts to the change and not to its
    // direction.
    player.isVisible = true;
    await vi.waitFor(() => expect(audio.paused).toBe(true));
  });

  it('is silent and lets go of its recording once it is removed', async () => {
    const revoked = vi.spyOn(URL, 'revokeObjectURL');
    const { player, audio } = await draw(sampleSound(5));
    // Read before the removal, which takes the attribute away.
    const url = audio.src;
    audio.muted = true;
    await audio.play();
    player.remove();
    expect([audio.paused, audio.getAttribute('src'), await player.getAudio()]).toEqual([true, null, undefined]);
    expect(revoked).toHaveBeenCalledWith(url);
  });

  it('says when a file is no sound', async () => {
    const { player } = await draw(new Blob(['no sound']));
    await vi.waitFor(() => expect(inside(player, '[role="alert"]')).toBeTruthy());
  });
});
