/** A small panel beside the played phone that works its switches. Only developers see it, so it speaks English. */
import { LitElement, css, html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import type { ConnectionType, PositionFix } from './native-plugins';
import type { PhoneState, PlayedPhone } from './played-phone';

/**
 * The keys are the values of `device` in the address that `runtime` understands. It ignores
 * others, so a new device has to be added there, too.
 */
const DEVICES = { phone: 'Android phone', iphone: 'iPhone', tablet: 'Tablet', web: 'Desktop web' };
const NETWORKS = ['wifi', '4g', '2g', 'none'];
const UPDATES = { none: 'No update', available: 'A new version', broken: 'One that fails' };
const AR_VIEWS = { yes: 'Works', no: 'Features missing' };
/**
 * `undefined` leaves the position to the browser and null means that none is found. The panel
 * recognises a place by its latitude alone, so no two may share one.
 */
const PLACES: Record<string, PositionFix | null | undefined> = {
  Browser: undefined,
  Paris: { latitude: 48.8698, longitude: 2.3311, accuracy: 12 },
  London: { latitude: 51.5154, longitude: -0.1418, accuracy: 12 },
  Lyon: { latitude: 45.7606, longitude: 4.8357, accuracy: 12 },
  Nowhere: null,
};

@customElement('played-phone-panel')
export class PlayedPhonePanel extends LitElement {
  static override styles = css`
    :host {
      position: fixed;
      z-index: 100000;
      inset: 30% 0 auto auto;
      font:
        0.8125rem/1.4 system-ui,
        sans-serif;
      color: #1c1d33;
    }
    .handle {
      position: absolute;
      right: 0;
      width: 0.75rem;
      height: 3.5rem;
      padding: 0;
      border: 0;
      border-radius: 0.5rem 0 0 0.5rem;
      background: #5b5ef4;
      opacity: 0.45;
    }
    .handle:is(:hover, :focus-visible) {
      opacity: 1;
    }
    section {
      display: grid;
      gap: 0.625rem;
      width: 15rem;
      margin-right: 1rem;
      padding: 0.875rem;
      border-radius: 0.75rem;
      background: #fff;
      box-shadow: 0 0.5rem 2rem #0004;
    }
    label {
      display: grid;
      grid-template-columns: 4.5rem 1fr;
      align-items: center;
    }
    button,
    input,
    select {
      box-sizing: border-box;
      min-width: 0;
      font: inherit;
      color: inherit;
    }
    section button,
    input,
    select {
      padding: 0.3125rem 0.5rem;
      border: 1px solid #d5d6e3;
      border-radius: 0.375rem;
      background: #fff;
    }
    button {
      cursor: pointer;
    }
    .row {
      display: flex;
      gap: 0.375rem;
    }
    .row > * {
      flex: 1;
    }
    .waiting {
      border-color: #5b5ef4;
      outline: 2px solid #5b5ef455;
    }
  `;
  /**
   * Has to be set before the element enters the page, because `connectedCallback` already listens
   * to it.
   */
  @property({ attribute: false }) phone!: PlayedPhone;
  @state() private isOpen = false;
  /**
   * What `onPhoneChange` saw last, kept to notice when waiting begins or ends. Nothing is drawn
   * from it, so it is no reactive state.
   */
  private isAwaited = false;
  private unfollow?: () => void;

  override connectedCallback(): void {
    super.connectedCallback();
    this.unfollow = this.phone.on('change', () => void this.onPhoneChange());
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Otherwise the phone would keep the removed panel in its listeners and go on calling it.
    this.unfollow?.();
  }

  protected override render() {
    return html`
      <button
        class="handle"
        title="Played phone"
        aria-expanded=${this.isOpen}
        @click=${() => (this.isOpen ? this.close() : (this.isOpen = true))}
      ></button>
      ${this.isOpen ? this.renderSwitches() : ''}
    `;
  }

  private renderSwitches() {
    const { network, position, keyboard, scanning, hasAr, update } = this.phone.state;
    // Null and `undefined` both have no latitude here, so "Nowhere" comes out as "Browser" too;
    // the choice below therefore asks for null first. A position with a latitude that is not
    // listed also shows as "Browser".
    const place = Object.keys(PLACES).find((name) => PLACES[name]?.latitude === position?.latitude) ?? 'Browser';
    return html`
      <section @keydown=${(event: KeyboardEvent) => event.key === 'Escape' && this.close()}>
        ${choice('Device', DEVICES, sessionStorage.getItem('played-device') ?? 'web', playDevice)}
        ${choice('Network', NETWORKS, network, (type) => this.phone.set({ network: type as ConnectionType }))}
        ${choice('Position', Object.keys(PLACES), position === null ? 'Nowhere' : place, (name) =>
          this.phone.set({ position: PLACES[name] }),
        )}
        ${choice('Update', UPDATES, update, (kind) => this.phone.set({ update: kind as PhoneState['update'] }))}
        ${choice('AR', AR_VIEWS, hasAr ? 'yes' : 'no', (answer) => this.phone.set({ hasAr: answer === 'yes' }))}
        ${entry('Code', 'Scan', scanning === true, (code) => this.phone.scan(code))}
        ${entry('Link', 'Open', false, (link) => this.phone.openLink(link))}
        <div class="row">
          <button @click=${() => this.phone.pressBack()}>Back</button>
          <button @click=${() => this.phone.pause()}>Pause</button>
          <button @click=${() => this.phone.resume()}>Resume</button>
        </div>
        <button @click=${() => (keyboard ? this.phone.hideKeyboard() : this.phone.showKeyboard())}>
          ${keyboard ? 'Hide the keyboard' : 'Show the keyboard'}
        </button>
      </section>
    `;
  }

  /** Opens the panel while the client waits for a code, and closes it afterwards. */
  private async onPhoneChange(): Promise<void> {
    // The phone changes its one state object in place, so Lit sees no new value and has to be told
    // to draw again.
    this.requestUpdate();
    const isAwaited = this.phone.state.scanning === true;
    // Only a switch between waiting and not waiting moves the panel: a change of the network
    // leaves it open or closed as the user had it. "watched" counts as not waiting, since the page
    // then shows the camera itself.
    if (isAwaited === this.isAwaited) return;
    this.isAwaited = this.isOpen = isAwaited;
    // The field marked `waiting` is in the page only after the panel has been drawn open. When the
    // panel has just closed there is none, and the focus stays where it is.
    await this.updateComplete;
    this.renderRoot.querySelector<HTMLInputElement>('.waiting')?.focus();
  }

  private close(): void {
    this.isOpen = false;
    // Closing the panel instead of entering a code counts as cancelling: `scan` without a code
    // tells the waiting client `undefined`. Without this the client would go on waiting with no
    // field in sight.
    if (this.phone.state.scanning === true) this.phone.scan();
  }
}

function choice(label: string, options: string[] | Record<string, string>, chosen: string, choose: (value: string) => void) {
  // In a plain list each name is both the value and the text; in a record the key is the value
  // handed to `choose` and the entry is the text shown.
  const entries = Array.isArray(options) ? options.map((name) => [name, name]) : Object.entries(options);
  return html`
    <label>
      ${label}
      <select @change=${(event: Event) => choose((event.target as HTMLSelectElement).value)}>
        ${entries.map(
          ([value, text]) => html`
            <option value=${value} ?selected=${value === chosen}>${text}</option>
          `,
        )}
      </select>
    </label>
  `;
}

function entry(label: string, action: string, isAwaited: boolean, send: (text: string) => void) {
  const submit = (event: SubmitEvent): void => {
    // The browser would otherwise send the form and load the page anew, and the played phone would
    // lose what it does not remember, such as its calls. Being a form, it also sends on Enter.
    event.preventDefault();
    const input = (event.target as HTMLFormElement).querySelector('input');
    send(input?.value ?? '');
  };
  return html`
    <form class="row" @submit=${submit}>
      <input placeholder=${label} aria-label=${label} class=${isAwaited ? 'waiting' : ''} />
      <button>${action}</button>
    </form>
  `;
}

function playDevice(device: string): void {
  // The device is decided once per page load, so another one needs a new load. The rest of the
  // address stays. "web" is written out as well, because the tab would otherwise go on playing the
  // device it remembers.
  const address = new URL(location.href);
  address.searchParams.set('device', device);
  location.assign(address);
}

export function showTestPanel(phone: PlayedPhone): void {
  // The phone is assigned before `append` runs, as the panel reads it on entering the page.
  document.body.append(Object.assign(document.createElement('played-phone-panel') as PlayedPhonePanel, { phone }));
}
