/** Listens to the barcode reader that some devices have built in. It draws nothing. */
import { nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { isTyping } from '@helpers/caret';
import { type Raising, ZuxElement } from '../foundation/zux-element';

/** Some readers type the code like a keyboard, with fewer milliseconds between two keys than any person, and then press Enter. */
const FASTEST_TYPING = 40;
const SHORTEST_CODE = 4;

@customElement('zux-zebra')
export class ZuxZebra extends ZuxElement {
  static override follows = [];

  /** The id of the app to which the reader's settings on the device belong. */
  @property({ reflect: true }) appId?: string;

  private stopHearing?: () => void;
  private typed = '';
  private lastKey = 0;

  override connectedCallback(): void {
    super.connectedCallback();
    this.style.display = 'none';
    this.stopHearing = nativeBridge().scanner.onScan((code) => this.report(code));
    document.addEventListener('keydown', this.onKey);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopHearing?.();
    document.removeEventListener('keydown', this.onKey);
  }

  protected override render() {
    return nothing;
  }

  private readonly onKey = (event: KeyboardEvent): void => {
    const { key, timeStamp } = event;
    // A code that is typed into a field belongs to that field.
    if (isTyping(event)) return;
    if (timeStamp - this.lastKey > FASTEST_TYPING) this.typed = '';
    this.lastKey = timeStamp;
    if (key.length === 1) this.typed += key;
    if (key !== 'Enter') return;
    const code = this.typed;
    this.typed = '';
    if (code.length < SHORTEST_CODE) return;
    event.preventDefault();
    this.report(code);
  };

  private report(code: string): void {
    if (code) this.emit('scannedSuccess', code);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-zebra': Raising<
      ZuxZebra,
      {
        scannedSuccess: string;
      }
    >;
  }
}
