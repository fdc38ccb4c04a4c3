/** A real finger on the screen: what `page.mouse` does reaches no touch listener. */
import type { Page } from 'playwright/test';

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
    async drag(from: Point, to: Point, { rest = 400, steps = 20 } = {}): Promise<void> {
      await touch(from.x, from.y);
      await page.waitForTimeout(rest);
      for (let step = 1; step <= steps; step++) {
        const part = step / steps;
        await send('touchMove', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part });
        await page.waitForTimeout(16);
      }
      await page.waitForTimeout(100);
      await release();
    },
  };
}
