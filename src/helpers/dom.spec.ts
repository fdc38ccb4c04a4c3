/*
 * Checks searching, measuring and gesture paths on a page whose text lies in a shadow root. The
 * page element is shared by the tests; its content is built anew before each one and it leaves the
 * document afterwards. It has to be in the document, as a detached element has no height to
 * measure.
 */
import { closestElement, eventPathMatches, modalAvailableHeight, queryShadowSelector } from './dom';

describe('elements', () => {
  const page = document.createElement('div');
  beforeEach(() => {
    page.innerHTML = '<div class="modal-body" style="height: 400px"><section></section></div>';
    document.body.append(page);
    const inner = page.querySelector('section')!.attachShadow({ mode: 'open' });
    inner.innerHTML = '<p><b>a</b></p><b>b</b>';
  });
  afterEach(() => page.remove());

  it('searches up and down through shadow roots', () => {
    const found = queryShadowSelector(page, 'b');
    expect([found?.textContent, queryShadowSelector(page, 'b', true).length]).toEqual(['a', 2]);
    expect(closestElement(found, '.modal-body')).toBe(page.firstChild);
    // No element matches ".none", so the modal body is the frame, and its 400 pixels limit the 600
    // asked for.
    expect(modalAvailableHeight(found!, 600, '.none')).toBe(400);
  });

  it('searches through slots, both ways', () => {
    const area = document.createElement('article').attachShadow({ mode: 'open' });
    area.innerHTML = '<aside><slot></slot></aside>';
    const frame = document.createElement('main');
    frame.attachShadow({ mode: 'open' }).append(area.host);
    area.host.append(document.createElement('slot'));
    // The content has to move before the frame joins the page, or the frame would be told to
    // contain itself. It is then shown through two slots, one passed into the other.
    frame.append(...page.childNodes);
    page.append(frame);
    const found = queryShadowSelector(area.querySelector('aside'), 'b');
    expect([found?.textContent, closestElement(found, 'aside')]).toEqual(['a', area.firstChild]);
    expect(queryShadowSelector(page, '.modal-body', true).length).toBe(1);
  });

  it('knows where a gesture began', () => {
    const seen: boolean[] = [];
    const listener = (srcEvent: Event) =>
      seen.push(eventPathMatches({ srcEvent }, ['i', 'p']), eventPathMatches({ srcEvent }, ['i']));
    page.addEventListener('pointerdown', listener);
    // Only a composed event leaves the shadow root and reaches the listener on the page. Its path
    // holds the b and the p, but no i.
    queryShadowSelector(page, 'b')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true }));
    expect(seen).toEqual([true, false]);
    page.removeEventListener('pointerdown', listener);
  });
});
