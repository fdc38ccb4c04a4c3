/** The click that ends a touch comes within this time. */
const CLICK_MS = 400;

/** While something is pressed, until it is let go, nothing is drawn anew: no row moves away or is replaced under a finger. */
export class Press {
  private ends?: Promise<unknown>;

  begin(): void {
    this.ends ??= pressEnds().then(() => (this.ends = undefined));
  }

  /** At once, where nothing is pressed. */
  after(draw: () => void | Promise<unknown>): void | Promise<unknown> {
    return this.ends ? this.ends.then(draw) : draw();
  }
}

/** After the click, which still means the row that stood there when the press began, or without one. */
function pressEnds(): Promise<unknown> {
  return new Promise((resolve) => {
    const once = { once: true, capture: true };
    addEventListener('click', () => setTimeout(resolve), once);
    for (const name of ['pointerup', 'pointercancel']) addEventListener(name, () => setTimeout(resolve, CLICK_MS), once);
  });
}
