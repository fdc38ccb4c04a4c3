/*
 * Runs the animation helpers on real elements and compares the styles and sizes they end with, so
 * it needs a browser that does layout and plays animations. The engine loads once before the
 * tests, and each test gets a new box in the page. Where an end state matters, the test waits for
 * the movement's promise before it measures. The switch for animations is shared by all tests, so
 * it is turned back on after each one.
 */
import { animationByName, playNamedAnimation } from './animation-presets';
import {
  animateSidePanelFullscreen,
  collapseElement,
  enterFromBelow,
  fadeElement,
  fadeTween,
  pulseElement,
  zoomTween,
} from './effects';
import { ListEntranceTimeline, SlideInTimeline, TimelineOrchestrator } from './timeline-orchestrator';
import { TimelineFactory, disableAnimations, getTimelineFactory, tweenFrom, tweenFromTo, tweenTo } from './timelines';

describe('animations', () => {
  let create: TimelineFactory;
  let box: HTMLElement;

  beforeAll(async () => {
    // Loading also stores the factory that tweens look up. Without this wait the first tween would
    // set its final state at once and never report progress.
    create = (await getTimelineFactory()) as TimelineFactory;
  });
  beforeEach(() => {
    box = document.createElement('div');
    box.style.cssText = 'width:100px;height:60px';
    document.body.append(box);
  });
  afterEach(() => {
    disableAnimations(false);
    box.remove();
  });

  it('moves an element from one state to another and settles at the end', async () => {
    const seen: number[] = [];
    const moved = tweenFromTo(box, 0.1, { x: 40, width: 0 }, { x: 0, width: 80, onUpdate: (progress) => seen.push(progress) });
    // The element must not show its final size before it moves.
    expect(box.getBoundingClientRect().width).toBe(0);
    await moved;
    expect(box.getBoundingClientRect().width).toBe(80);
    expect(seen.at(-1)).toBe(1);
  });

  it('settles a tween that another one takes over', async () => {
    const first = tweenTo(box, 0.1, { x: 100 });
    // Both tweens set only the transform, so the second one cancels the first one's animation. The
    // first still settles by its own clock, but no longer writes its end to the box.
    const second = tweenTo(box, 0.1, { x: 0 });
    await Promise.all([first, second]);
    expect(new DOMMatrix(getComputedStyle(box).transform).m41).toBe(0);
  });

  it('takes a movement over where it is, also one that would last longer', async () => {
    const isLong = tweenTo(box, 0.4, { height: 'auto' });
    await tweenTo(box, 0.05, { height: 20 });
    await isLong;
    expect(box.style.height).toBe('20px');
  });

  it('runs back to the start, and stays where it is stopped', async () => {
    const line = create().fromTo(box, 0.1, { width: 10 }, { width: 90 }).to(box, 0.1, { width: 50 }).play();
    await vi.waitUntil(() => box.offsetWidth > 30);
    // Running backwards, the start styles are put back from the last movement to the first, so the
    // first one's width of 10 wins.
    await line.reverse().finished;
    expect(box.offsetWidth).toBe(10);
    const stopped = create().to(box, 0.2, { width: 90 }).play();
    await vi.waitUntil(() => box.offsetWidth > 20);
    stopped.stop();
    expect(box.offsetWidth).toBeGreaterThan(20);
    expect(box.offsetWidth).toBeLessThan(90);
  });

  it('puts the end on the element at once while animations are off', async () => {
    disableAnimations(true);
    const calls: string[] = [];
    // Without a timeline, callbacks are called directly and the nine seconds are never waited for.
    // The axis that isn't given becomes 0px in the transform.
    await tweenTo(box, 9, { xPercent: 50, y: 5, height: 30, attr: { title: 'a' }, onComplete: () => calls.push('end') });
    expect([box.style.transform, box.style.height, box.title, calls]).toEqual([
      'translate3d(50%, 5px, 0px)',
      '30px',
      'a',
      ['end'],
    ]);
    await tweenFrom(box, 9, { opacity: 0 });
    await fadeElement(box, 'Leave');
    expect(getComputedStyle(box).opacity).toBe('1');
    await collapseElement(box, 'Y', 'Enter');
    expect(box.style.height).toBe('30px');
    expect(await pulseElement(box)).toBe(false);
    await playNamedAnimation('shake', box).finished;
  });

  // The calls are wrapped in functions because this table is built before any box exists.
  it.each<[string, () => Promise<unknown>, string, string]>([
    ['fading in', () => fadeElement(box, 'Enter', true, 0.05), '1', '100,60'],
    ['fading out', () => fadeElement(box, 'Leave', false, 0.05), '0', '100,60'],
    ['fading with a movement', () => fadeTween(box, 'WIDTH', 0, 50, 'Enter', 0.05), '1', '50,60'],
    ['closing', () => collapseElement(box, 'Y', 'Leave', 0.05), '0', '100,0'],
    ['zooming out', () => zoomTween(box, 'Leave', 0.05), '0', '0,0'],
    ['entering from below', () => enterFromBelow(box), '1', '100,60'],
    ['pulsing', () => pulseElement(box, 0.02), '1', '100,60'],
  ])('ends %s as it should', async (_, play, opacity, size) => {
    await play();
    // This measures the box after transforms, so scaling counts as well as a changed width or
    // height.
    const { width, height } = box.getBoundingClientRect();
    expect([getComputedStyle(box).opacity, `${Math.round(width)},${Math.round(height)}`]).toEqual([opacity, size]);
  });

  it('slides a panel over its page and away again', async () => {
    const panel = document.createElement('div');
    const icon = Object.assign(document.createElement('i'), { className: 'fullscreen-icon', name: '' });
    panel.append(icon);
    panel.style.left = '0px';
    expect(await animateSidePanelFullscreen(box, panel)).toBe(true);
    expect([panel.style.left, box.style.opacity, icon.name]).toEqual(['-100px', '0', 'minimize-web']);
    expect(await animateSidePanelFullscreen(box, panel)).toBe(false);
    expect([panel.style.left, box.style.opacity, icon.name]).toEqual(['0px', '1', 'maximize-web']);
  });

  it('plays children in their order, each from the end of the one before', async () => {
    const order: string[] = [];
    const child = (name: string) => create({ onStart: () => order.push(name) }).to(box, 0.05, { x: 1 });
    const all = new TimelineOrchestrator();
    // Labels follow the order of adding, not of playing. The second child names no place and gets
    // 3, one more than the highest so far.
    expect([all.addTimeline(child('b'), 0, 2), all.addTimeline(child('c')), all.addTimeline(child('a'), 0, 1)]).toEqual([
      'scene1',
      'scene2',
      'scene3',
    ]);
    expect(all.childTimelines.map(({ order }) => order)).toEqual([2, 3, 1]);
    expect([all.translateDelayToPosition(-0.4), all.translateDelayToPosition()]).toEqual(['-=0.4', '+=0']);
    await all.play().masterTimeline?.finished;
    expect(order).toEqual(['a', 'b', 'c']);
  });

  it('starts the entrance of a list once its parts are there', () => {
    const entrance = new ListEntranceTimeline();
    // Two containers set the autoplay number to 4, and their shared timeline is the first child.
    // The header makes two, and the missing list lowers the number to 3. The real list is then the
    // third child and starts the entrance.
    entrance.addContainerElements([box, box]);
    entrance.addHeaderElement(box).addListElement(null);
    expect(entrance.masterTimeline).toBeUndefined();
    entrance.addListElement(box);
    expect(entrance.masterTimeline).toBeDefined();
    entrance.stop();
  });

  it('slides in only the last of the groups that come together, once', async () => {
    const slides = new SlideInTimeline();
    slides.addElements([box]).addElements([box]);
    expect(slides.childTimelines.length).toBe(1);
    await vi.waitUntil(() => slides.done);
    // Once a group has played, a further one is ignored unless forced, so no new timeout may be
    // set here.
    slides.stop().addElements([box]);
    expect(slides.updateTimeout).toBeUndefined();
  });

  it.each([
    ['wiggle', { duration: 1000 }, 'translateX', 10, 100],
    ['shake', { duration: 1000 }, 'rotateZ', 6, 150],
  ])('gives the keyframes of %s', (name, options, property, count, duration) => {
    const steps = animationByName(name, options)[property] as { duration: number }[];
    expect([steps.length, steps[0]?.duration]).toEqual([count, duration]);
  });

  it('slides from the side that is asked for', () => {
    expect(animationByName('slide', { direction: 'right', open: true, distance: 50 })['translateX']).toEqual([-50, 0]);
    expect(animationByName('slide')).toEqual({});
    // Every plain object inherits this name, so a bare lookup would find a function instead of no
    // animation.
    expect(animationByName('constructor')).toEqual({});
  });
});
