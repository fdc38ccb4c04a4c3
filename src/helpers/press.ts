/** Milliseconds within which the click of a finished touch arrives. */
const CLICK_MS = 400;

/** Delays drawing while something is pressed, so that no row moves away or is replaced under the finger. */
export class Press {
  private ends?: Promise<unknown>;

  begin(): void {
    this.ends ??= pressEnds().then(() => (this.ends = undefined));
  }

  /** Draws at once where nothing is pressed, otherwise after the press. */
  after(draw: () => void | Promise<unknown>): void | Promise<unknown> {
    return this.ends ? this.ends.then(draw) : draw();
  }
}

/** Resolves after the click, which must still hit the row that was pressed, or when no click follows. */
function pressEnds(): Promise<unknown> {
  return new Promise((resolve) => {
    const once = { once: true, capture: true };
    addEventListener('click', () => setTimeout(resolve), once);
    for (const name of ['pointerup', 'pointercancel']) addEventListener(name, () => setTimeout(resolve, CLICK_MS), once);
  });
}
