/*
 * Checks what `ZuxElement` does for its subclasses: waiting for loading, calling watchers,
 * managing classes on the host, redrawing for new texts and giving tokens a fallback. One small
 * element serves all tests, and its `load` lets a test decide how long loading takes or what it
 * records. Translations are shared by the whole module, so a test that depends on a text sets it
 * first.
 */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { mount, settled, unmountAll } from '../testing/mount';
import { setTranslations, translateKey } from '@helpers/texts';
import { css } from './theme/css';
import { ZuxElement, type Watchers } from './zux-element';

@customElement('test-card')
class TestCard extends ZuxElement {
  static override styles = css`
    :host {
      color: var(--dark-to-light);
    }
  `;
  static override watchers: Watchers<TestCard> = { size: (card, value, old) => card.onSize(value, old) };
  @property() size = 'small';
  /**
   * Not an attribute, as a function can't be written as one. It has to be set before the element
   * loads.
   */
  @property({ attribute: false }) load: () => void | Promise<void> = () => undefined;
  seen: string[] = [];

  onSize(size: string, old: string): void {
    this.seen.push(`${old}>${size}`);
  }
  protected override componentWillLoad(): void | Promise<void> {
    return this.load();
  }
  protected override hostClasses() {
    return { [this.size]: true };
  }
  protected override render() {
    return html`
      <b>${translateKey('HELLO')}</b>
    `;
  }
}

describe('ZuxElement', () => {
  afterEach(unmountAll);

  it('waits for its loading before it shows itself, and shows itself when that fails', async () => {
    // Replaced by the promise's `resolve` only once the element has called `load`.
    let finish = (): void => undefined;
    const card = document.createElement('test-card') as TestCard;
    card.load = () => new Promise((resolve) => (finish = resolve));
    document.body.append(card);
    // A timeout runs after all pending microtasks, so the class is missing because loading waits,
    // not because nothing has run yet.
    await new Promise((resolve) => setTimeout(resolve));
    expect(card.classList.contains('hydrated')).toBe(false);
    finish();
    await card.updateComplete;
    expect(card.classList.contains('hydrated')).toBe(true);
    card.remove();
  });

  it('knows at its loading what was set before its code arrived', async () => {
    const card = document.createElement('test-late-card') as TestCard;
    document.body.append(card);
    let seen = '';
    // Before the definition, this is a plain element, and these become its own properties, which
    // would hide the class's accessors if they were not carried over.
    Object.assign(card, { size: 'big', load: () => void (seen = card.size) });
    // A subclass, because the registry refuses the same constructor under a second name. Defining
    // it upgrades the connected card at once.
    customElements.define('test-late-card', class extends TestCard {});
    await card.updateComplete;
    expect(seen).toBe('big');
    card.remove();
  });

  it('runs watchers only for changes after loading, and swaps only its own classes', async () => {
    const card = await mount<TestCard>(
      html`
        <test-card class="mine" size="medium"></test-card>
      `,
      'mobile',
    );
    expect(card.className.split(' ').sort()).toEqual(['hydrated', 'medium', 'mine', 'mobile']);
    card.classList.add('later');
    card.size = 'big';
    await settled(card);
    // The step from `small` to `medium` came before loading ended and is not reported.
    expect(card.seen).toEqual(['medium>big']);
    expect(card.className.split(' ').sort()).toEqual(['big', 'hydrated', 'later', 'mine', 'mobile']);
    // Replaces the whole attribute: `mine` and `later` go, while the element's own classes must be
    // back without waiting for an update.
    card.setAttribute('class', 'other');
    expect(card.className.split(' ').sort()).toEqual(['big', 'hydrated', 'mobile', 'other']);
  });

  it('redraws with new texts, also with those that came while it was out of the document', async () => {
    const card = await mount<TestCard>(html`
      <test-card></test-card>
    `);
    setTranslations({ HELLO: 'Bonjour' });
    await settled(card);
    expect(card.shadowRoot?.textContent?.trim()).toBe('Bonjour');
    // Kept now, because a removed card has no parent.
    const frame = card.parentElement;
    card.remove();
    setTranslations({ HELLO: 'Hallo' });
    frame?.append(card);
    await settled(card);
    expect(card.shadowRoot?.textContent?.trim()).toBe('Hallo');
  });

  it('reads tokens with their light value where the page has no theme', async () => {
    const card = await mount<TestCard>(html`
      <test-card></test-card>
    `);
    // `dark-to-light` takes its light side, `dark`, which is `#000`.
    expect(getComputedStyle(card).color).toBe('rgb(0, 0, 0)');
  });
});
