/*
 * Destroys a page that holds its own subscription and a shared subject, to check that
 * `AutoUnsubscribe` closes the first and leaves the excluded second open.
 */
import { Component, type OnDestroy } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject, Subscription } from 'rxjs';
import { AutoUnsubscribe } from './auto-unsubscribe';

const shared = new Subject<void>();

@AutoUnsubscribe(['shared$'])
@Component({ template: '' })
class PageComponent implements OnDestroy {
  readonly shared$ = shared;
  readonly subscription = new Subscription();
  closedAtDestroy?: boolean;

  ngOnDestroy(): void {
    // This is true only if the decorator unsubscribes before it calls the page's own hook.
    this.closedAtDestroy = this.subscription.closed;
  }
}

describe('AutoUnsubscribe', () => {
  it("closes a destroyed page's subscriptions, then runs its own hook, and spares shared streams", () => {
    const fixture = TestBed.createComponent(PageComponent);
    fixture.destroy();
    expect(fixture.componentInstance.closedAtDestroy).toBe(true);
    expect(shared.closed).toBe(false);
  });
});
