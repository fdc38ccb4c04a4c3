/** Knows a dialog that somebody asks for twice: the first tap had to load something, so there was a second one. */
import type { Overlay } from '@design-system/foundation/overlays/overlay';

const TOUCHES = ['pointerdown', 'click', 'keydown'];

interface Asked {
  component: unknown;
  data?: object;
}

export class AskedTwice {
  private touches = 0;
  private last?: Asked & { modal: Overlay; touches: number };

  constructor() {
    const count = (): number => this.touches++;
    for (const touch of TOUCHES) window.addEventListener(touch, count, { capture: true, passive: true });
  }

  /** What is touched before it stands was meant for what lies below it. */
  keep(modal: Overlay, { component, data }: Asked): void {
    void modal.onDidPresent(() => (this.last = { modal, component, data, touches: this.touches }));
  }

  /** The same stands there already, and nobody has touched anything since it came. */
  isAnswered({ component, data }: Asked): boolean {
    const { last } = this;
    if (!last?.modal.presented || last.component !== component || last.touches !== this.touches) return false;
    const content = contentOf(data);
    return content !== undefined && content === contentOf(last.data);
  }
}

/** Undefined for what holds more than values. */
function contentOf(data: object = {}): string | undefined {
  try {
    return JSON.stringify(data, (_, value: unknown) => identityOf(value));
  } catch {
    return undefined;
  }
}

/** Callbacks are made anew for each dialog, and a record may have been read again or have got more from its page. */
function identityOf(value: unknown): unknown {
  if (typeof value === 'function') return 'function';
  return (value as { _id?: unknown } | null | undefined)?._id ?? value;
}
