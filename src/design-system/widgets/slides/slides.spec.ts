/*
 * Checks the slides, the animation and the walkthrough as mounted elements in a real browser, with
 * real keys and strokes. Each part mounts its element, acts on it and compares its state or the
 * events it sent. Loading and sliding take time, so the tests wait for a state or an event before
 * they compare. What is mounted and the switch for animations are shared by all tests and are
 * reset after each.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { disableAnimations } from '@helpers/timelines';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import '@design-system/foundation/components/zux-ion-scroll';
import type { ZuxIonSlides } from './zux-ion-slides';
import './zux-ion-slides';
import type { ZuxLottie } from './zux-lottie';
import './zux-lottie';
import type { ZuxWalkthrough } from './zux-walkthrough';
import './zux-walkthrough';

afterEach(() => {
  unmountAll();
  // The last test turns animations off, which would otherwise carry over to whatever runs next.
  disableAnimations(false);
});

describe('slides', () => {
  it('go where they are sent, tell of it, and count what is added later', async () => {
    const slides = await mount<ZuxIonSlides>(html`
      <zux-ion-slides pager initialSlide="1" style="width:300px;height:200px">
        <zux-ion-slide>A</zux-ion-slide>
        <zux-ion-slide>B</zux-ion-slide>
        <zux-ion-slide>C</zux-ion-slide>
      </zux-ion-slides>
    `);
    const events: string[] = [];
    for (const name of ['ionSlideWillChange', 'ionSlideDidChange', 'ionSlideReachEnd']) {
      slides.addEventListener(name, () => events.push(name));
    }
    // Three slides have the indexes 0 to 2, so the start at 1 is not yet the end.
    expect([await slides.getActiveIndex(), await slides.length(), await slides.isEnd()]).toEqual([1, 3, false]);
    await slides.slideNext();
    await vi.waitFor(() =>
      expect(events).toEqual(expect.arrayContaining(['ionSlideWillChange', 'ionSlideDidChange', 'ionSlideReachEnd'])),
    );
    expect([await slides.getActiveIndex(), await slides.isEnd()]).toEqual([2, true]);
    // Pages that are kept take their elements out while another page is shown.
    const page = slides.parentElement!;
    slides.remove();
    page.append(slides);
    expect(await slides.getActiveIndex()).toBe(2);

    slides.append(document.createElement('zux-ion-slide'));
    // An added slide is not counted at once, so the test asks until the number is right.
    await vi.waitFor(async () => expect(await slides.length()).toBe(4));
    // With the fourth slide there is again a place to go after index 2. If the index still stays
    // at 2, that is due to the lock and not to the end of the slides.
    await slides.lockSwipes(true);
    await slides.slideNext();
    expect(await slides.getActiveIndex()).toBe(2);
    await slides.lockSwipes(false);
    await slides.slideTo(0);
    expect(await slides.getActiveIndex()).toBe(0);
  });

  const draw = async () => {
    const page = await mount(html`
      <main>
        <zux-ion-slides style="width:300px;height:200px">
          <zux-ion-slide>
            <zux-ion-scroll>
              <input value="Lyon" />
              <div style="height:1000px"></div>
            </zux-ion-scroll>
          </zux-ion-slide>
          <zux-ion-slide>B</zux-ion-slide>
        </zux-ion-slides>
      </main>
    `);
    const slides = page.querySelector<ZuxIonSlides>('zux-ion-slides')!;
    // Strokes and keys have an effect only once the library has started.
    await slides.swiper;
    return { page, slides };
  };

  it('turn under a finger, but not on a field that needs it', async () => {
    const { slides } = await draw();
    // Swiper ignores strokes on elements with this class. The same stroke is made twice and only
    // the class differs, so the class alone explains the two results.
    const field = Object.assign(document.createElement('zux-ion-scroll'), { className: 'swiper-no-swiping' });
    slides.querySelector('input')!.replaceWith(field);
    await swipe(slides, [0.9, 0.8], [0.2, 0.8]);
    expect(await slides.getActiveIndex()).toBe(0);
    field.className = '';
    await swipe(slides, [0.9, 0.8], [0.2, 0.8]);
    expect(await slides.getActiveIndex()).toBe(1);
  });

  it('turn by the arrow keys, which a field and a dialog in front keep for themselves', async () => {
    const { page, slides } = await draw();
    const indexAfter = async (key: string) => {
      await userEvent.keyboard(`{${key}}`);
      return slides.getActiveIndex();
    };
    // The arrow must move the caret in the field, not the slides.
    page.querySelector('input')!.focus();
    expect(await indexAfter('ArrowRight')).toBe(0);
    // Stands for a dialog in front, which makes the page behind it inert. This also takes the
    // focus out of the field, so the arrow turns the slides once `inert` is gone.
    page.inert = true;
    expect(await indexAfter('ArrowRight')).toBe(0);
    page.inert = false;
    expect(await indexAfter('ArrowRight')).toBe(1);
    expect(await indexAfter('ArrowLeft')).toBe(0);
  });
});

describe('animation', () => {
  it('does nothing before it is there, and then what it is told', async () => {
    const animation = await mount<ZuxLottie>(html`
      <zux-lottie type="thankyou" style="width:200px;height:160px"></zux-lottie>
    `);
    // Has to come before the wait for `loaded`: calls made too early should give `undefined` and
    // not fail.
    expect([await animation.play(), await animation.isPaused()]).toEqual([undefined, undefined]);
    await new Promise((resolve) => animation.addEventListener('loaded', resolve, { once: true }));
    await animation.goToLastFrameAndStop();
    // Frames count from 0, so the last of 120 is 119.
    expect([await animation.isPaused(), await animation.getDuration(), animation.animation?.currentFrame]).toEqual([
      true,
      2,
      119,
    ]);
    // In specs, texts are their own keys: the animation must show "THANKYOU".
    const letters = [...(animation.shadowRoot?.querySelectorAll('.dark-to-light text') ?? [])].filter((letter) =>
      letter.checkVisibility(),
    );
    expect(letters.map(({ textContent }) => textContent).join('')).toBe('THANKYOU');
  });
});

describe('walkthrough', () => {
  const entries = ['todo', 'chat', 'feed'].map((lottie) => ({ lottie, title: lottie, subtitle: '' }));
  const draw = async (count: number) => {
    const tour = await mount<ZuxWalkthrough>(html`
      <zux-walkthrough .entries=${entries.slice(0, count)} style="width:360px;height:600px"></zux-walkthrough>
    `);
    const events: unknown[] = [];
    for (const name of ['step', 'skip', 'finish']) {
      // A `step` carries its index as detail. Events without one are noted by their name, so a
      // single array shows the order of all.
      tour.addEventListener(name, (event) => events.push((event as CustomEvent).detail ?? name));
    }
    // Looked up anew on each call, because the last slide has other buttons than those before it.
    const buttons = () => [...(tour.shadowRoot?.querySelectorAll<HTMLElement>('zux-button') ?? [])];
    const press = (text: string) =>
      buttons()
        .find((button) => button.textContent?.trim() === text)
        ?.click();
    return { tour, events, press, texts: () => buttons().map((button) => button.textContent?.trim()) };
  };

  it('leads from slide to slide to its end', async () => {
    const { tour, events, press, texts } = await draw(3);
    expect(texts()).toEqual(['ZUVEXASKIP', 'ZUVEXANEXT']);
    // Skipping only sends an event: the tour stays where it is, and the next press still leads to
    // step 1.
    press('ZUVEXASKIP');
    for (const step of [1, 2]) {
      press('ZUVEXANEXT');
      await vi.waitFor(() => expect(tour.activeEntry).toBe(step));
    }
    await settled(tour);
    expect(texts()).toEqual(['GETSTARTED']);
    press('GETSTARTED');
    expect(events).toEqual(['skip', 1, 2, 'finish']);
    // With a single entry the first slide is also the last, so there is nothing to skip.
    expect((await draw(1)).texts()).toEqual(['GETSTARTED']);
  });

  it('moves the visible animation alone, and none where nothing may move', async () => {
    const framesOf = async (isStill: boolean) => {
      // Set before mounting, so that the animations find the switch in place when they load.
      disableAnimations(isStill);
      const { tour } = await draw(2);
      const animations = [...(tour.shadowRoot?.querySelectorAll<ZuxLottie>('zux-lottie') ?? [])];
      await vi.waitFor(() => expect(animations.every(({ animation }) => animation?.isLoaded)).toBe(true));
      // Gives a running animation time to move on, but far too little to reach its end.
      await new Promise((resolve) => setTimeout(resolve, 100));
      // Each pair tells whether the animation is paused and whether it stands past frame 118, at
      // its end.
      return animations.map(({ animation }) => [animation?.isPaused, (animation?.currentFrame ?? 0) > 118]);
    };
    // The second animation is loaded but out of sight, so it waits paused and short of its last
    // frame.
    expect(await framesOf(false)).toEqual([
      [false, false],
      [true, false],
    ]);
    // Without motion both stand paused at the end, the visible one as well as the hidden one.
    expect(await framesOf(true)).toEqual([
      [true, true],
      [true, true],
    ]);
  });
});
