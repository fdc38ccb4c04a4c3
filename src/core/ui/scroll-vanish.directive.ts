import { Directive, ElementRef, Input, inject } from '@angular/core';
import { AutoUnsubscribe } from '@core/platform/auto-unsubscribe';
import { type Subscription, fromEvent } from 'rxjs';

interface ScrollingContent extends HTMLElement {
  getScrollElement?: () => Promise<HTMLElement | undefined>;
}
type Scrolled = CustomEvent<{ currentY: number; deltaY: number }>;

/** The number of pixels that the user has to scroll before the header moves. */
const TRIGGER = 81;

/** Hides a page's header while the user scrolls down: `<zux-ion-content [scrollVanish]="header" scrollEvents>`. */
@AutoUnsubscribe()
@Directive({ selector: '[scrollVanish]', exportAs: 'scrollVanish' })
export class ScrollVanishDirective {
  private readonly host = inject<ElementRef<ScrollingContent>>(ElementRef);
  @Input('scrollVanish') headerElement?: HTMLElement | null;
  private scrolls?: Subscription;
  private isHidden = false;
  /** All pages share the header, so it is shown again when this page is left or kept for later. */
  private readonly leaving = new ResizeObserver(() => {
    if (this.isHidden && !this.host.nativeElement.isConnected) this.show();
  });

  /** Called by the page once its content is there. */
  async init(): Promise<void> {
    const scroll = await this.host.nativeElement.getScrollElement?.();
    if (!scroll || !this.headerElement) return;
    this.headerElement.style.transition = 'calc(var(--motion, 1) * 0.3s) linear';
    if (this.isHidden) this.show();
    this.leaving.observe(this.host.nativeElement);
    this.scrolls?.unsubscribe();
    this.scrolls = fromEvent<Scrolled>(scroll, 'ionScroll').subscribe(({ detail }) => this.onScroll(detail));
  }

  hide(): void {
    this.isHidden = true;
    this.restyle({ minHeight: '0px', height: '0px', transform: 'translateY(-85px)' });
  }

  show(): void {
    this.isHidden = false;
    this.restyle({ minHeight: '', height: '', transform: '' });
  }

  private onScroll({ currentY, deltaY }: Scrolled['detail']): void {
    if (currentY === 0) {
      if (this.isHidden) this.show();
    } else if (!this.isHidden && deltaY > TRIGGER) this.hide();
    else if (this.isHidden && deltaY < -TRIGGER) this.show();
  }

  private restyle(styles: Partial<CSSStyleDeclaration>): void {
    requestAnimationFrame(() => this.headerElement && Object.assign(this.headerElement.style, styles));
  }
}
