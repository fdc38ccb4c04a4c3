/*
 * Counts the requests under way and turns them into progress and visibility events for one
 * subscriber. The first request starts a timer that adds one to the progress on each tick; the end
 * of the last request, or reaching 100, fills the bar and hides it shortly after. The setters
 * store a value before they send it, so the getters are right even when nobody listens.
 */
import { Injectable } from '@angular/core';
import { Observable, Subscriber } from 'rxjs';

export type SlimBarEvent = { type: 'PROGRESS'; value: number } | { type: 'VISIBLE'; value: boolean };

const HIDE_DELAY = 250;

/** The thin bar at the top of the screen that runs while requests are under way. */
@Injectable({ providedIn: 'root' })
export class SlimBarService {
  interval = 500;
  /** Only the latest subscriber receives the events. */
  readonly observable = new Observable<SlimBarEvent>((subscriber) => {
    this.subscriber = subscriber;
  });

  private subscriber?: Subscriber<SlimBarEvent>;
  private progressValue = 0;
  private visibleValue = true;
  private ticking?: ReturnType<typeof setInterval>;
  private hiding?: ReturnType<typeof setTimeout>;
  private requests = 0;

  get progress(): number {
    return this.progressValue;
  }
  set progress(value: number | null | undefined) {
    if (value == null) return;
    // Zero does not show the bar, so the progress can be reset after hiding without bringing it
    // back.
    if (value > 0) this.visible = true;
    this.progressValue = value;
    this.subscriber?.next({ type: 'PROGRESS', value });
  }

  get visible(): boolean {
    return this.visibleValue;
  }
  set visible(value: boolean | null | undefined) {
    if (value == null) return;
    this.visibleValue = value;
    this.subscriber?.next({ type: 'VISIBLE', value });
  }

  /** Starts the bar with the first request; it runs until all requests have ended. */
  requestStarted(): void {
    this.requests++;
    if (this.requests === 1) this.start();
  }

  requestEnded(): void {
    // With a count of -1 after a surplus end, the next request would reach 0 instead of 1 and not
    // start the bar.
    this.requests = Math.max(0, this.requests - 1);
    if (this.requests === 0) this.complete();
  }

  start(): void {
    // A hide still pending from the last run would otherwise make the new bar vanish within 250
    // ms.
    clearTimeout(this.hiding);
    clearInterval(this.ticking);
    this.progress = 0;
    this.visible = true;
    this.ticking = setInterval(() => {
      this.progress = this.progressValue + 1;
      if (this.progressValue === 100) this.complete();
    }, this.interval);
  }

  complete(): void {
    clearInterval(this.ticking);
    clearTimeout(this.hiding);
    this.progress = 100;
    this.hiding = setTimeout(() => {
      this.visible = false;
      this.progress = 0;
    }, HIDE_DELAY);
  }
}
