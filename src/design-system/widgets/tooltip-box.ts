/** The box of a tooltip: it opens beside an element, moves along with it and closes again. */
import { adoptStyles } from 'lit';
import { abovePage } from '@helpers/dom';
import { baseStyles } from '../foundation/theme/base-styles';
import { tooltipBoxStyles } from './tooltip-box.styles';

export interface TooltipOptions {
  placement: string;
  trigger: 'hover' | 'click' | 'manual';
  /** A finger can't hover: its tap opens and closes a box that opens by hovering. */
  opensByTap?: boolean;
  /** Milliseconds before the box opens and closes. */
  delay: number | [number, number];
  hideOnClick: boolean;
  /** Words that choose the look and the colour of the box. */
  theme: string;
  color?: string;
  maxWidth: number;
  zIndex?: number;
  /** Draws the content of the box, each time before it opens. */
  draw: (content: HTMLElement) => void;
  onShown?: () => void;
  onHidden?: () => void;
}

/** Milliseconds in which the pointer can move from the element into the box. */
const GRACE = 80;

export class TooltipBox {
  readonly state = { isVisible: false, isDestroyed: false };
  /** The element of the box. */
  readonly popper = document.createElement('div');
  readonly content = document.createElement('div');
  private readonly arrow = document.createElement('i');
  private readonly listeners = new AbortController();
  private timer?: ReturnType<typeof setTimeout>;
  private isTouched = false;
  private stopFollowing?: () => void;
  private closing?: AbortController;

  /** `options` is called each time that the box opens. */
  constructor(
    readonly reference: HTMLElement,
    private readonly options: () => TooltipOptions,
  ) {
    const root = this.popper.attachShadow({ mode: 'open' });
    adoptStyles(root, [baseStyles, tooltipBoxStyles]);
    this.content.className = 'content';
    root.append(this.content, this.arrow);
    this.popper.className = 'zux-tooltip-box';
    this.popper.setAttribute('role', 'tooltip');
    this.popper.setAttribute('aria-live', 'polite');
    this.listen();
  }

  show(): void {
    clearTimeout(this.timer);
    if (this.state.isVisible || this.state.isDestroyed || !this.reference.isConnected) return;
    this.state.isVisible = true;
    const { theme, color, maxWidth, zIndex, draw, onShown } = this.options();
    this.popper.dataset['theme'] = theme;
    this.popper.style.cssText = `max-width:${maxWidth}px;${zIndex ? `z-index:${zIndex};` : ''}${color ? `--color:${color}` : ''}`;
    this.popper.toggleAttribute('colored', Boolean(color));
    draw(this.content);
    abovePage().append(this.popper);
    this.listenWhileOpen();
    void this.follow().then(() => this.state.isVisible && onShown?.());
  }

  hide(): void {
    clearTimeout(this.timer);
    if (!this.state.isVisible) return;
    this.state.isVisible = false;
    this.stopFollowing?.();
    this.closing?.abort();
    this.popper.remove();
    this.options().onHidden?.();
  }

  destroy(): void {
    this.hide();
    this.state.isDestroyed = true;
    this.listeners.abort();
  }

  /** Keeps the box beside the element when that moves. */
  private async follow(): Promise<void> {
    const { arrow, autoPlacement, autoUpdate, computePosition, flip, offset, shift } = await import('@floating-ui/dom');
    if (!this.state.isVisible) return;
    const { placement } = this.options();
    const isAuto = !placement || placement.startsWith('auto');
    const place = async (): Promise<void> => {
      const found = await computePosition(this.reference, this.popper, {
        strategy: 'fixed',
        ...(!isAuto && { placement: placement as 'top' }),
        middleware: [
          offset(10),
          isAuto ? autoPlacement() : flip({ fallbackAxisSideDirection: 'end' }),
          shift({ padding: 8 }),
          arrow({ element: this.arrow, padding: 8 }),
        ],
      });
      const { x = null, y = null } = found.middlewareData.arrow ?? {};
      Object.assign(this.popper.style, { left: `${found.x}px`, top: `${found.y}px` });
      Object.assign(this.arrow.style, { left: x === null ? '' : `${x}px`, top: y === null ? '' : `${y}px` });
      this.popper.dataset['side'] = found.placement.split('-')[0];
    };
    await place();
    if (!this.state.isVisible) return;
    this.stopFollowing?.();
    this.stopFollowing = autoUpdate(this.reference, this.popper, () => void place());
    this.popper.style.visibility = 'visible';
  }

  private listen(): void {
    const { signal } = this.listeners;
    const on = (target: HTMLElement, types: string[], listener: (event: Event) => void): void => {
      for (const type of types) target.addEventListener(type, listener, { signal });
    };
    const whenHovered = (task: () => void) => () => this.options().trigger === 'hover' && task();
    const open = whenHovered(() => this.later(() => this.show(), 0));
    // A tap sends the events of a mouse, too: it comes just before the click, and leaves after it.
    const close = whenHovered(() => !this.isTapped() && this.later(() => this.hide(), 1));
    on(this.reference, ['pointerenter'], (event) => (this.isTouched = (event as PointerEvent).pointerType === 'touch'));
    on(this.reference, ['mouseenter'], () => !this.isTapped() && open());
    // Only for a focus by keyboard. When a dialog is closed with the mouse, the focus comes back to the element, and
    // nothing would close the tooltip again.
    on(this.reference, ['focusin'], (event) => (event.composedPath()[0] as Element).matches(':focus-visible') && open());
    on(this.reference, ['mouseleave', 'focusout'], close);
    on(this.popper, ['mouseenter'], () => clearTimeout(this.timer));
    on(this.popper, ['mouseleave'], close);
    on(this.reference, ['click'], () => {
      const { trigger, hideOnClick, opensByTap } = this.options();
      if (trigger === 'click' || this.isTapped()) this.toggle();
      // Where a tap shows the box, a click of the mouse asks for it, too.
      else if (trigger === 'hover' && hideOnClick && !opensByTap) this.hide();
    });
  }

  private listenWhileOpen(): void {
    this.closing = new AbortController();
    const { signal } = this.closing;
    const leave = (event: Event): void => {
      const path = event.composedPath();
      if (this.options().hideOnClick && !path.includes(this.popper) && !path.includes(this.reference)) this.hide();
    };
    const escape = (event: KeyboardEvent): void => {
      if (event.key !== 'Escape') return;
      this.hide();
      // Escape closes only the box, if it was opened by a click. A tooltip that opened by itself closes together with the dialog below it.
      if (this.options().trigger !== 'hover') event.preventDefault();
    };
    document.addEventListener('pointerdown', leave, { signal, capture: true });
    document.addEventListener('keydown', escape, { signal, capture: true });
  }

  private readonly isTapped = (): boolean => this.isTouched && this.options().opensByTap === true;

  private toggle(): void {
    if (this.state.isVisible) this.hide();
    else this.show();
  }

  private later(task: () => void, phase: 0 | 1): void {
    clearTimeout(this.timer);
    const { delay } = this.options();
    const time = (Array.isArray(delay) ? delay[phase] : delay) || (phase ? GRACE : 0);
    if (time) this.timer = setTimeout(task, time);
    else task();
  }
}
