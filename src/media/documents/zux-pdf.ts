/**
 * The pages of a PDF below each other. Each page is drawn when the reader comes near, and removed again when he is far
 * away.
 *
 * @fires loaded
 * @fires failed
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-loader';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import type { PDFDocumentProxy, RenderTask } from './pdf-kit';

/**
 * The limits that zoomBy keeps to.
 */
const SMALLEST = 0.5;
const LARGEST = 4;
/**
 * Zooming out multiplies by 1 / STEP and so undoes zooming in, except where a limit cuts the step:
 * 3.81 goes to 4 instead of 4.77, and then back to 3.2.
 */
const STEP = 1.25;
/** The greatest width of a page in pixels, as phones have no memory for more. */
const WIDEST = 3000;

@customElement('zux-pdf')
export class ZuxPdf extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        height: 100%;
        background: var(--sunken);
      }
      .pages {
        display: grid;
        gap: var(--spacing-16);
        justify-items: center;
        height: 100%;
        padding: var(--spacing-16);
        overflow: auto;
        align-content: start;
      }
      .page {
        width: calc(min(100%, 60rem) * var(--zoom));
        background: #fff;
        color: var(--dark);
        text-align: center;
        box-shadow: var(--card-shadow);
      }
      canvas {
        display: block;
        width: 100%;
        height: 100%;
      }
      .tools {
        position: absolute;
        inset: auto var(--spacing-16) calc(var(--spacing-16) + var(--safe-area-inset-bottom, 0px)) auto;
        display: flex;
        align-items: center;
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--ink);
        box-shadow: var(--card-shadow);
        font-variant-numeric: tabular-nums;
      }
      .count {
        padding-inline: var(--spacing-12-deprecated) var(--spacing-04);
        font-size: var(--font-size-14);
      }
    `,
  ];
  static override watchers: Watchers<ZuxPdf> = { source: (pdf) => pdf.restart() };

  /** The address of the file, or the file itself. */
  @property({ attribute: false }) source?: string | Blob;
  @state() private zoom = 1;
  /**
   * Zero while no file is open: render then shows the loader, and there is no box for the pages.
   */
  @state() private pageCount = 0;
  @state() private current = 1;
  /** How many pages have a place. At first only one has, so that it appears quickly. */
  @state() private laidOut = 1;

  private file?: PDFDocumentProxy;
  /**
   * Raised by each open and close, so that an open which is still waiting can tell that it is out
   * of date.
   */
  private round = 0;
  /** Width divided by height. Until the size of a page is known, it has the shape of the first one. */
  private ratio = 1;
  /**
   * A page has an entry from the start of its drawing until it is forgotten. The value is
   * undefined while its content is fetched, then the task that draws it.
   */
  private readonly drawings = new Map<Element, RenderTask | undefined>();
  private sight?: IntersectionObserver;
  private readonly sizes = new ResizeObserver(() => this.drawAgain());
  private waiting?: ReturnType<typeof setTimeout>;

  override connectedCallback(): void {
    super.connectedCallback();
    // The first time nothing is rendered yet, and componentDidLoad opens the file. Only an element
    // that is put back into the document does it here.
    if (this.hasUpdated) void this.open();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.close();
  }

  protected override componentDidLoad(): void {
    void this.open();
  }

  protected restart(): void {
    this.close();
    void this.open();
  }

  private async open(): Promise<void> {
    const round = ++this.round;
    const { source } = this;
    if (!source) return;
    try {
      const { openPdf } = await import('./pdf-kit');
      const file = await openPdf(source);
      // This file was not stored in this.file yet, so close could not destroy it.
      if (round !== this.round) return void file.loadingTask.destroy();
      this.file = file;
      const { width, height } = (await file.getPage(1)).getViewport({ scale: 1 });
      // Here close has already destroyed the file, as it was stored before the wait.
      if (round !== this.round) return;
      this.ratio = width / height;
      this.pageCount = file.numPages;
      // The page count makes render replace the loader with the box of the pages, which watchPages
      // has to find.
      await this.updateComplete;
      this.watchPages();
      this.emit('loaded', true);
    } catch (error) {
      // Closing destroys the file, which can make a waiting call fail. Such errors of an earlier
      // round are not reported.
      if (round === this.round) this.emit('failed', error);
    }
  }

  private close(): void {
    this.round++;
    clearTimeout(this.waiting);
    this.sight?.disconnect();
    this.sizes.disconnect();
    for (const page of [...this.drawings.keys()]) this.forget(page);
    void this.file?.loadingTask.destroy();
    this.file = undefined;
    this.pageCount = 0;
    this.current = this.laidOut = 1;
  }

  private get box(): HTMLElement | null {
    return this.renderRoot.querySelector('.pages');
  }

  private watchPages(): void {
    const { box } = this;
    if (!box) return;
    // Draws pages up to half a box height outside the visible part: with a box of 800 pixels, from
    // 400 above it to 400 below. A page that leaves this range gives up its canvas.
    this.sight = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) {
          if (!isIntersecting) this.forget(target);
          else if (!this.drawings.has(target)) void this.draw(target as HTMLElement);
        }
      },
      { root: box, rootMargin: '50% 0px' },
    );
    this.observePages();
    this.sizes.observe(box);
  }

  private observePages(): void {
    // Runs again after the other places were added. Observing the first page a second time changes
    // nothing.
    for (const page of this.box?.children ?? []) this.sight?.observe(page);
  }

  private async layOutAll(): Promise<void> {
    this.laidOut = this.pageCount;
    await this.updateComplete;
    this.observePages();
  }

  private async draw(page: HTMLElement): Promise<void> {
    const { file } = this;
    if (!file) return;
    // Set before the first wait, so that a further report of the observer does not start a second
    // drawing, and forget can withdraw the page.
    this.drawings.set(page, undefined);
    const content = await file.getPage(Number(page.dataset['number'])).catch((error: unknown) => {
      if (file === this.file && this.drawings.has(page)) this.tellOf(error, page);
    });
    // While its content was fetched, the page may have been scrolled away or the file closed.
    if (!content || !this.drawings.has(page) || file !== this.file) return;
    const { width, height } = content.getViewport({ scale: 1 });
    page.style.aspectRatio = `${width / height}`;
    // A page 960 pixels wide gets a canvas of 1920 where devicePixelRatio is 2. At zoom 4 that
    // would be 7680, which WIDEST cuts to 3000.
    const pixels = Math.min(page.clientWidth * devicePixelRatio, WIDEST);
    const viewport = content.getViewport({ scale: pixels / width });
    const canvas = Object.assign(document.createElement('canvas'), { width: viewport.width, height: viewport.height });
    const drawing = content.render({ canvas, viewport });
    // The entry also tells whether this drawing is still wanted. A cancelled task rejects too, but
    // by then its page has no entry or a different one, so its error is ignored.
    this.drawings.set(page, drawing);
    // The former picture of the page stays until the new one is ready.
    await drawing.promise.then(
      () => this.drawings.get(page) === drawing && page.replaceChildren(canvas),
      (error: unknown) => this.drawings.get(page) === drawing && this.tellOf(error, page),
    );
    content.cleanup();
    // Places for the other pages are added only after the first page is on the screen.
    const layOut = () => file === this.file && this.laidOut < this.pageCount && void this.layOutAll();
    // The timeout within the frame callback lets the browser paint the finished canvas before the
    // other places are laid out.
    requestAnimationFrame(() => setTimeout(layOut));
  }

  /** Without any page there is nothing to see, so others show the file. */
  private tellOf(error: unknown, page: Element): void {
    if (this.box?.querySelector('canvas')) page.textContent = translateKey('PAGENOTSHOWN');
    else this.emit('failed', error);
  }

  private forget(page: Element): void {
    this.drawings.get(page)?.cancel();
    this.drawings.delete(page);
    // Without a size, a canvas holds no pixels in memory, even before it is garbage collected.
    for (const canvas of page.querySelectorAll('canvas')) canvas.width = canvas.height = 0;
    page.replaceChildren();
  }

  /** Draws the visible pages again, so that they are sharp in their new size. */
  private drawAgain(): void {
    clearTimeout(this.waiting);
    // Each call starts the wait anew, so a series of size changes leads to one pass after the last
    // of them.
    this.waiting = setTimeout(() => {
      for (const [page, drawing] of [...this.drawings]) {
        const canvas = page.querySelector('canvas');
        const wanted = Math.min(page.clientWidth * devicePixelRatio, WIDEST);
        // A page without a canvas is still in its first drawing or shows a text. Canvas widths are
        // whole numbers, so 1000.5 wanted and 1000 present must not count as a change.
        if (!canvas || Math.abs(canvas.width - wanted) < 2) continue;
        drawing?.cancel();
        void this.draw(page as HTMLElement);
      }
    }, 200);
  }

  private zoomBy(factor: number): void {
    this.zoom = Math.min(LARGEST, Math.max(SMALLEST, this.zoom * factor));
    // The observer watches the box, whose own size stays the same when the pages in it grow.
    this.drawAgain();
  }

  private onScroll(): void {
    const { box } = this;
    if (!box) return;
    const middle = box.scrollTop + box.clientHeight / 2;
    const pages = Array.from(box.children) as HTMLElement[];
    // The last page that begins at or above the middle is the current one: with tops at 16, 816
    // and 1616 and a middle of 900, that is index 1, so page 2. When none does, -1 becomes page 1.
    const passed = pages.findLastIndex(({ offsetTop }) => offsetTop <= middle);
    this.current = Math.max(0, passed) + 1;
  }

  protected override render() {
    const { pageCount, ratio, zoom } = this;
    if (!pageCount) {
      return html`
        <zux-loader size="large" class="absolute"></zux-loader>
      `;
    }
    return html`
      <div class="pages" style="--zoom:${zoom}" tabindex="0" @scroll=${this.onScroll}>
        ${Array.from(
          { length: this.laidOut },
          (_, at) => html`
            <div
              class="page"
              role="img"
              aria-label=${translateKey('PAGEOF', { page: at + 1, count: pageCount })}
              data-number=${at + 1}
              style="aspect-ratio:${ratio}"
            ></div>
          `,
        )}
      </div>
      <div class="tools">
        <span class="count">${this.current} / ${pageCount}</span>
        ${this.renderZoom('ZOOMOUT', 'minus', 1 / STEP)} ${this.renderZoom('ZOOMIN', 'plus', STEP)}
      </div>
    `;
  }

  private renderZoom(text: string, icon: string, factor: number) {
    return html`
      <zux-icon-button icon=${icon} icon-size="small" text=${text} @click=${() => this.zoomBy(factor)}></zux-icon-button>
    `;
  }
}
