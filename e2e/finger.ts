/** A real finger on the screen: what `page.mouse` does reaches no touch listener. */
import type { Locator, Page } from 'playwright/test';

export interface Point {
  x: number;
  y: number;
}

export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  const touch = (x: number, y: number) => send('touchStart', { x, y });
  const release = () => send('touchEnd');
  return {
    touch,
    release,
    /** Rests for a moment on `from`, as for something that also scrolls, and goes to `to`. */
    async drag(from: Point, to: Point, { rest = 400, steps = 20, pause = 16 } = {}): Promise<void> {
      await touch(from.x, from.y);
      await page.waitForTimeout(rest);
      for (let step = 1; step <= steps; step++) {
        const part = step / steps;
        await send('touchMove', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part });
        await page.waitForTimeout(pause);
      }
      await page.waitForTimeout(pause && 100);
      await release();
    },
  };
}

/** Pushes a row aside, which uncovers its buttons. */
export async function swipe(page: Page, row: Locator): Promise<void> {
  const { x, y, width, height } = (await row.boundingBox())!;
  const at = (share: number): Point => ({ x: x + width * share, y: y + height / 2 });
  const finger = await fingerOn(page);
  await finger.drag(at(0.9), at(0.3), { rest: 0, steps: 12, pause: 0 });
}
