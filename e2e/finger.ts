/** Touches the screen as a finger does. `page.mouse` cannot do that: code that listens to touches does not notice it. */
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
    /** Drags from `from` to `to`. It rests a moment first, because a quick movement would scroll. */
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

/** Swipes a row aside, which shows its buttons. */
export async function swipe(page: Page, row: Locator): Promise<void> {
  const { x, y, width, height } = (await row.boundingBox())!;
  const at = (share: number): Point => ({ x: x + width * share, y: y + height / 2 });
  const finger = await fingerOn(page);
  await finger.drag(at(0.9), at(0.3), { rest: 0, steps: 12, pause: 0 });
}
