/** Recognises when a dialog is asked for twice: the first tap had to load code first, so the user tapped again. */
import { isFreshId } from '@helpers/ids';
import type { Overlay } from './overlay';

const TOUCHES = ['pointerdown', 'click', 'keydown'];

interface Asked {
  component: unknown;
  data?: object | null;
  /** The part of the page in which the dialog opens. */
  host?: Element | null;
}

class AskedTwice {
  private touches = 0;
  /** The last dialog; without `modal` while it is being created, and without `touches` until it is shown. */
  private last?: Asked & { modal?: Overlay; touches?: number };

  constructor() {
    const count = (): number => this.touches++;
    for (const touch of TOUCHES) window.addEventListener(touch, count, { capture: true, passive: true });
  }

  /**
   * Creates a dialog and remembers it. Taps before it is shown don't count, as they were meant for the page below. Null when
   * its place in the page was removed while it loaded.
   */
  async keep<Modal extends Overlay>({ component, data, host }: Asked, create: () => Promise<Modal>): Promise<Modal | null> {
    const entry: typeof this.last = (this.last = { component, data });
    try {
      const modal = await create();
      entry.modal = modal;
      void modal.onDidPresent(() => (entry.touches = this.touches));
      return modal;
    } catch (error) {
      if (this.last === entry) this.last = undefined;
      if (host?.isConnected === false) return null;
      throw error;
    }
  }

  /** Whether the same dialog is open already, or is just opening, and the user has touched nothing since it appeared. */
  isAnswered({ component, data }: Asked): boolean {
    const { last } = this;
    if (!last || last.component !== component || last.modal?.presented === false) return false;
    if ((last.touches ?? this.touches) !== this.touches) return false;
    const content = contentOf(data);
    return content !== undefined && content === contentOf(last.data);
  }
}

/** One for all who open dialogs, since they all share the same page. */
export const askedTwice = new AskedTwice();

/** The content of a dialog as a text for comparing; undefined when it can't be written as JSON. */
function contentOf(data?: object | null): string | undefined {
  try {
    return JSON.stringify(data ?? {}, (_, value: unknown) => identityOf(value));
  } catch {
    return undefined;
  }
}

/**
 * Callbacks are created anew for each dialog and all count as equal. Records are compared by their ids, as they may have
 * been read again; but a record that is just being created gets another id with each tap. Files have no content that could
 * be compared.
 */
function identityOf(value: unknown): unknown {
  if (typeof value === 'function') return 'function';
  if (value instanceof Blob) throw new TypeError('A file');
  const id = (value as { _id?: unknown } | null | undefined)?._id;
  return isFreshId(id) ? { ...(value as object), _id: undefined } : (id ?? value);
}
