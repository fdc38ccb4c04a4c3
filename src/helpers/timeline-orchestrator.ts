/** Plays the timelines of several elements as one, for example when a list appears. */
import { Timeline, animationsDisabled, readyTimelineFactory } from './timelines';

interface ChildTimeline {
  label: string;
  delay: number;
  order: number;
  timeline: Timeline;
}

export class TimelineOrchestrator {
  childTimelines: ChildTimeline[] = [];
  isPrepared = false;
  masterTimeline?: Timeline;
  /** Starts by itself once it has this many timelines. */
  autoplayInTimelineNum?: number;
  onStart?: () => void;
  onComplete?: () => void;

  /** Adds a timeline behind the others, or at the place `order`. With a negative delay it overlaps with the one before. */
  addTimeline(timeline: Timeline, delay = 0, order?: number): string {
    timeline.pause();
    const last = Math.max(0, ...this.childTimelines.map((child) => child.order));
    const label = `scene${this.childTimelines.length + 1}`;
    this.childTimelines.push({ label, delay, order: order ?? last + 1, timeline });
    this.isPrepared = false;
    this.checkAutoplay();
    return label;
  }

  getTimelineByLabel(label: string): ChildTimeline | undefined {
    return this.childTimelines.find((child) => child.label === label);
  }

  checkAutoplay(): void {
    if (this.autoplayInTimelineNum && this.childTimelines.length >= this.autoplayInTimelineNum) this.play();
  }

  translateDelayToPosition(delay?: number): string {
    return `${(delay ?? 0) < 0 ? '-' : '+'}=${Math.abs(delay ?? 0)}`;
  }

  prepareTimeline(): void {
    if (this.isPrepared) return;
    this.masterTimeline = readyTimelineFactory()?.({
      onStart: () => this.onStart?.(),
      onComplete: () => this.onComplete?.(),
    });
    const ordered = [...this.childTimelines].sort((one, other) => one.order - other.order);
    for (const { timeline, delay } of ordered) this.masterTimeline?.add(timeline, this.translateDelayToPosition(delay));
    this.isPrepared = true;
  }

  play(): this {
    this.prepareTimeline();
    this.masterTimeline?.play();
    return this;
  }

  stop(): this {
    this.masterTimeline?.stop();
    this.isPrepared = false;
    return this;
  }

  pause(): this {
    this.masterTimeline?.pause();
    return this;
  }

  reverse(): this {
    this.masterTimeline?.reverse();
    return this;
  }

  clean(): this {
    this.childTimelines = [];
    return this;
  }
}

/** Milliseconds for which a page's entrance waits for parts that were announced. */
const PATIENCE = 1000;

/** The entrance of a page: its containers from below, then its header and rows. All parts of the page share one. */
export class ListEntranceTimeline extends TimelineOrchestrator {
  isActive = false;
  private waiting?: ReturnType<typeof setTimeout>;

  /** Elements that are added after the start don't take part. */
  override onStart = (): void => {
    this.isActive = false;
  };

  addContainerElements(elements: HTMLElement[], force = false): this {
    const create = readyTimelineFactory();
    if (!create) return this;
    if (!force) {
      this.isActive = elements.length > 0;
      if (!elements.length) return this;
    }
    this.autoplayInTimelineNum = elements.length * 2;
    this.clean();
    const entrance = create({ delay: 0.1 });
    if (elements.length) entrance.fromTo(elements, 0.5, { y: window.innerHeight }, { y: 0, ease: 'out', stagger: 0.1 });
    this.addTimeline(entrance, 0, 1);
    clearTimeout(this.waiting);
    this.waiting = setTimeout(() => this.isActive && this.play(), PATIENCE);
    return this;
  }

  addHeaderElement(element?: HTMLElement | null): this {
    return this.addPart(element, 0.1, { x: -15 }, { x: 0 }, -0.4, 2);
  }

  addListElement(element?: HTMLElement | null): this {
    return this.addPart(element, 0.4, { y: 20 }, { y: 0 }, -0.2, 3);
  }

  /** Plays from the start. Resolves when everything is in its place; at once while animations are off. */
  async instantPlay(): Promise<void> {
    if (animationsDisabled()) return;
    this.stop().play();
    await this.masterTimeline?.finished;
  }

  private addPart(
    element: HTMLElement | null | undefined,
    seconds: number,
    from: { x?: number; y?: number },
    to: { x?: number; y?: number },
    delay: number,
    order: number,
  ): this {
    const create = readyTimelineFactory();
    if (!create || !this.isActive) return this;
    if (element) this.addTimeline(create().fromTo(element, seconds, { ...from, alpha: 0 }, { ...to, alpha: 1 }), delay, order);
    else if (this.autoplayInTimelineNum) this.autoplayInTimelineNum -= 1;
    return this;
  }
}

/** Slides groups of elements in from the side. Of groups that are added within a moment, only the last one counts. */
export class SlideInTimeline extends TimelineOrchestrator {
  done = false;
  updateTimeout?: ReturnType<typeof setTimeout>;

  addElements(elements: HTMLElement[], force = false): this {
    const create = readyTimelineFactory();
    if (!create || !elements.length || (this.done && !force)) return this;
    if (this.updateTimeout || force) {
      clearTimeout(this.updateTimeout);
      this.clean();
    }
    const slide = create({ delay: 0.1 });
    slide.fromTo(elements, 0.6, { x: window.innerWidth, opacity: 1 }, { x: 5, opacity: 1, ease: 'out', stagger: 0.1 });
    this.addTimeline(slide);
    this.updateTimeout = setTimeout(() => {
      this.play();
      this.updateTimeout = undefined;
      this.done = true;
    }, 100);
    return this;
  }
}
