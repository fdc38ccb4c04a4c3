/*
 * Checks that a late element does not overwrite newer content. The test holds back the definition
 * of the element, replaces the placeholder, and only then lets the code arrive.
 */
import { html, render } from 'lit';
import { registerElements } from '../element-registry';
import { mount, unmountAll } from '../testing/mount';
import { namedElement } from './late-element';

describe('namedElement', () => {
  afterEach(unmountAll);

  it('leaves alone what has taken its place while its code was on the way', async () => {
    // Receives the promise's `resolve`, so the test itself decides when loading ends.
    let arrive = (): void => undefined;
    const coming = new Promise<void>((resolve) => (arrive = resolve));
    const load = () => coming.then(() => customElements.define('test-late', class extends HTMLElement {}));
    registerElements({ 'test-late': load });
    // Both draws share this template, so Lit keeps the same `div` and swaps only its content.
    const draw = (content: unknown) => html`
      <div>${content}</div>
    `;
    const box = await mount(draw(namedElement('test-late', {}, { placeholder: 'on its way' })));
    expect(box.textContent).toBe('on its way');
    render(draw('nothing here'), box.parentElement!);
    arrive();
    await customElements.whenDefined('test-late');
    // Lets the pending promise callbacks finish; otherwise the checks could pass before a late
    // placement happens.
    await new Promise((resolve) => setTimeout(resolve));
    expect(box.textContent).toBe('nothing here');
    expect(box.children.length).toBe(0);
  });
});
