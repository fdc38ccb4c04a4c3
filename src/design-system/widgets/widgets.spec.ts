/*
 * Mounts each widget from a template and compares what it shows with what is expected: its shadow
 * root, its computed style and the events it sends. A property that changes is drawn later, so the
 * tests await `settled` before they look at the new state, while clicks and key presses can often
 * be checked at once. Imports without a name register the elements, and the `import type` lines
 * beside them only give the tests their types. The tooltip tests come last but for one and also
 * reach into the box, which stands outside the element that owns it.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '../foundation/components/zux-button';
import type { ZuxButton } from '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import { loadAllIcons } from '../foundation/components/icon-paths';
import type { TooltipBox } from './tooltip-box';
import type { ZuxBadge } from './zux-badge';
import './zux-badge';
import type { ZuxNavbar } from './zux-navbar';
import './zux-navbar';
import type { ZuxTag } from './zux-tag';
import './zux-tag';
import type { ZuxTooltip } from './zux-tooltip';
import './zux-tooltip';
import type { ZuxTruncate } from './zux-truncate';
import './zux-truncate';

/**
 * Looks only inside the shadow root, not among the slotted children. The cast hides a missing
 * element: a wrong selector yields null, and the test then fails at the first property that it
 * reads.
 */
const part = <T extends HTMLElement = HTMLElement>(element: Element, selector: string): T =>
  element.shadowRoot?.querySelector<T>(selector) as T;
const frame = (): Promise<unknown> => new Promise((resolve) => requestAnimationFrame(resolve));

describe('widgets', () => {
  afterEach(unmountAll);

  it('draws icons by their name, with an old prefix too', async () => {
    await loadAllIcons();
    // Each plain object inherits a key `constructor`, so a careless lookup would find something
    // under that name. The icon must still draw its `path` element, but without a `d`, hence the
    // null at the end.
    const paths = await Promise.all(
      ['heart', 'zv-heart', 'zu-heart', 'constructor'].map(async (name) => {
        const icon = await mount(html`
          <zux-icon name=${name}></zux-icon>
        `);
        return part(icon, 'path').getAttribute('d');
      }),
    );
    expect(paths[0]).toMatch(/^M/);
    expect(paths).toEqual([paths[0], paths[0], paths[0], null]);
  });

  // The second value is the same colour written in hex: 3a, a7 and 6d are 58, 167 and 109.
  it.each([
    ['danger', 'rgb(212, 67, 51)'],
    ['#3aa76d', 'rgb(58, 167, 109)'],
  ])('has the colour %s, by its name or as people pick it', async (color, drawn) => {
    const icon = await mount(html`
      <zux-icon name="heart" color=${color}></zux-icon>
    `);
    expect(getComputedStyle(part(icon, 'svg')).color).toBe(drawn);
  });

  it('gives a button its own colour only while it can be used, and refuses clicks otherwise', async () => {
    let clicks = 0;
    const button = await mount<ZuxButton>(html`
      <zux-button custom-color="#ffffff" disabled @click=${() => clicks++}>Next</zux-button>
    `);
    const colors = () => {
      const { backgroundColor, color } = getComputedStyle(part(button, 'button'));
      return [backgroundColor, color];
    };
    button.click();
    // The host itself receives `click()`, so the listener on it would count if the disabled button
    // let the event through. The inner button must not carry the custom colour yet, either.
    expect([clicks, part(button, 'button').style.cssText.includes('#ffffff')]).toEqual([0, false]);
    button.disabled = false;
    await settled(button);
    button.click();
    expect(clicks).toBe(1);
    // The colours are polled because they need not be final right after the update. White has the
    // lightness 1 in oklch, or just below it by rounding, and the black of the words can be
    // written in two ways.
    await vi.waitFor(() => {
      expect(colors()[0]).toMatch(/^oklch\((1|0\.999)/);
      expect(colors()[1]).toMatch(/^(rgb\(0, 0, 0\)|color\(srgb 0 0 0\))$/);
    });
  });

  it('submits the form around a button', async () => {
    let submits = 0;
    const submit = (event: Event) => {
      // Without this the browser would send the form and leave the page in which the tests run.
      // The event comes during the click, so the count can be read directly after it.
      event.preventDefault();
      submits++;
    };
    const form = await mount(html`
      <form @submit=${submit}><zux-button type="submit">Log in</zux-button></form>
    `);
    form.querySelector<ZuxButton>('zux-button')?.click();
    expect(submits).toBe(1);
  });

  // Each row holds the text, the shape asked for, the shape that results and the words drawn.
  // Three characters stretch a circle to an oval, and a dot drops its text.
  it.each([
    ['99+', 'circle', 'oval', '99+'],
    ['5', 'circle', 'circle', '5'],
    ['5', 'dot', 'dot', ''],
  ])('shows %s in a %s badge as %s', async (text, shape, shown, content) => {
    const badge = await mount<ZuxBadge>(html`
      <zux-badge text=${text} shape=${shape}></zux-badge>
    `);
    expect([badge.shape, badge.shadowRoot?.textContent?.trim()]).toEqual([shown, content]);
  });

  // These are the two dots that the avatar uses: `danger` for news and `success` for presence.
  it('tells screen readers of a dot that marks something new, and not of one that says who is there', async () => {
    const dots = await Promise.all(
      ['danger', 'success'].map((color) =>
        mount<ZuxBadge>(html`
          <zux-badge shape="dot" color=${color}></zux-badge>
        `),
      ),
    );
    expect(dots.map((dot) => part(dot, '.outer-container').role)).toEqual(['img', null]);
  });

  it('tints a tag in its own colour, and closes it unless it is an icon', async () => {
    const tag = await mount<ZuxTag>(html`
      <zux-tag customColor="#FF0000" closable>Recall</zux-tag>
    `);
    const { backgroundColor, color } = getComputedStyle(part(tag, '.outer-container'));
    expect(backgroundColor).toBe('rgba(255, 0, 0, 0.2)');
    // Words in the tag's colour are darkened until they can be read.
    expect(color).toMatch(/^oklch\(0\.5/);
    const closed: unknown[] = [];
    tag.addEventListener('closed', (event) => closed.push((event as CustomEvent).detail));
    part(tag, 'button').click();
    expect(closed).toEqual([true]);
    // With an icon the tag has neither a button to close it nor a slot for words.
    tag.icon = 'check';
    await settled(tag);
    expect(tag.shadowRoot?.querySelector('button, slot')).toBeNull();
  });

  // The side with the narrower group gets the difference as padding: 120 - 40 = 80 pixels. Both
  // sides then take up the same width, and the title stands in the middle of the bar.
  it.each([
    [40, 120, '80px', '0px'],
    [120, 40, '0px', '80px'],
    [0, 0, '0px', '0px'],
  ])('centres a title between %i and %i pixels of buttons', async (start, end, left, right) => {
    // A width of 0 puts nothing into the slot, rather than an element without width.
    const group = (slot: string, width: number) =>
      width
        ? html`
            <div slot=${slot} style="width:${width}px;height:9px"></div>
          `
        : '';
    const bar = await mount<ZuxNavbar>(html`
      <zux-navbar>${group('start', start)}Title${group('end', end)}</zux-navbar>
    `);
    await frame();
    const { paddingLeft, paddingRight } = getComputedStyle(part(bar, '.center'));
    expect([paddingLeft, paddingRight]).toEqual([left, right]);
  });

  it('has a title as soon as there are words for it', async () => {
    const bar = await mount<ZuxNavbar>(html`
      <zux-navbar></zux-navbar>
    `);
    // A lone space does not count as a title. The same text node is changed afterwards, which
    // fires no `slotchange`, so the bar has to notice the new words in another way.
    const text = document.createTextNode(' ');
    bar.append(text);
    await frame();
    expect(part(bar, '.title').role).toBeNull();
    text.data = 'News';
    await expect.poll(() => part(bar, '.title').role).toBe('heading');
  });

  it('recolours only the buttons in the colour of the bar', async () => {
    const bar = await mount<ZuxNavbar>(html`
      <zux-navbar backgroundClass="light" buttonColor="ink">
        <zux-button slot="start" color="ink"></zux-button>
        <zux-button slot="end" color="danger"></zux-button>
      </zux-navbar>
    `);
    // The start button has the bar's old `buttonColor`, `ink`, and takes the new one. The end
    // button has a colour of its own and keeps it. The class of the old background has to go when
    // the new one comes.
    await bar.setColor('transparent', 'light');
    expect(Array.from(bar.querySelectorAll('zux-button'), (button) => (button as ZuxButton).color)).toEqual(['light', 'danger']);
    expect([bar.classList.contains('light'), bar.classList.contains('transparent')]).toEqual([false, true]);
  });

  it('cuts a text, makes it safe and opens it', async () => {
    // The markup brings two handlers, one on an element within the first two words and one on an
    // image after them. The image is part of the text only once it is opened, so the attributes
    // are looked for at the end.
    const content = 'One <b onclick="x">two</b> three four<img src="x" onerror="window.hacked = true">';
    const text = await mount<ZuxTruncate>(html`
      <zux-truncate content=${content} maxLength="2" byWords showEllipsisButton></zux-truncate>
    `);
    const toggled: unknown[] = [];
    text.addEventListener('contentToggled', (event) => toggled.push((event as CustomEvent).detail));
    expect(text.shadowRoot?.textContent?.trim()).toMatch(/^One two\.\.\. /);
    part(text, '.more-button').click();
    await settled(text);
    expect(text.shadowRoot?.textContent).toContain('three four');
    expect([toggled, text.shadowRoot?.querySelector('[onclick], [onerror]')]).toEqual([[false], null]);
  });

  it('opens a tip, follows its content and has none without content', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip content="A <i>tip</i>"><b>here</b></zux-tooltip>
    `);
    const box = await tooltip.getInstance();
    box?.show();
    // `show` draws the content before it waits for anything, so this can be read at once. The
    // arrow of the box is an `i` as well, but it stands after the content, so the first match is
    // the one from the tip.
    expect([box?.state.isVisible, box?.content.textContent, part(box!.popper, 'i').textContent]).toEqual([true, 'A tip', 'tip']);
    tooltip.content = 'Another';
    await settled(tooltip);
    expect(box?.content.textContent).toBe('Another');
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    expect(box?.state.isVisible).toBe(false);
    tooltip.content = '';
    // The values are read from left to right: `isDestroyed` is looked at only after `getInstance`
    // has answered.
    expect([await tooltip.getInstance(), box?.state.isDestroyed]).toEqual([undefined, true]);
  });

  it('cuts a long name at its end, also where the page runs from right to left', async () => {
    document.dir = 'rtl';
    const tag = await mount(html`
      <zux-tag style="width:6rem">Lyon Bellecour Shopping Centre</zux-tag>
    `);
    // A range around the first letter tells where it is drawn. If the name were cut at the wrong
    // end, the letter would lie beyond the left edge of the tag.
    const first = document.createRange();
    first.setStart(tag.firstChild!, 0);
    first.setEnd(tag.firstChild!, 1);
    const [letter, box] = [first, tag].map((item) => item.getBoundingClientRect());
    // Set back before the expectation, so that a failure does not leave the page running from
    // right to left for the tests that follow.
    document.dir = 'ltr';
    expect(letter.left).toBeGreaterThanOrEqual(box.left);
  });

  it('shows elements in a tip that code asks for, none that a text names', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip content="<zux-tag text='x'>Lyon</zux-tag>"><b>here</b></zux-tooltip>
    `);
    // The same content element is checked before and after the change, as the box keeps it and
    // only draws into it anew. A string loses the element but keeps its words; a template keeps
    // the element, which also gets a reference to its `tooltip`.
    const { content } = tooltip.configureTooltip()!;
    (await tooltip.getInstance())?.show();
    expect([content.textContent, content.querySelector('zux-tag')]).toEqual(['Lyon', null]);
    tooltip.content = html`
      <zux-tag>Nice</zux-tag>
    `;
    await settled(tooltip);
    expect(content.querySelector('zux-tag')).toMatchObject({ textContent: 'Nice', tooltip });
  });

  it('opens a tip for whoever comes by the keyboard, not when a dialog gives the focus back after a click', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip content="Tip" hoverable><button>here</button></zux-tooltip>
    `);
    const button = tooltip.querySelector('button')!;
    const state = (await tooltip.getInstance())!.state;
    // The click and the key must be real input. The browser decides by the last of these whether a
    // focus set by code matches `:focus-visible`, on which the box depends.
    await userEvent.click(button);
    button.blur();
    button.focus();
    expect(state.isVisible).toBe(false);
    button.blur();
    await userEvent.keyboard('a');
    button.focus();
    expect(state.isVisible).toBe(true);
  });

  it('opens and closes an explanation by taps, as a finger cannot hover', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip content="Tip" hoverable clickable><b>here</b></zux-tooltip>
    `);
    const { state } = (await tooltip.getInstance())!;
    // Sends the events in the order of a real tap. If `mouseenter` counted for a finger, it would
    // open the box and the click right after it would close it again. The last call shows that a
    // mouse opens it by hovering even after a touch.
    const send = (pointerType: string, ...types: string[]): boolean => {
      for (const type of types) tooltip.dispatchEvent(new PointerEvent(type, { pointerType }));
      return state.isVisible;
    };
    expect(send('touch', 'pointerenter', 'mouseenter', 'click', 'mouseleave')).toBe(true);
    expect(send('touch', 'pointerenter', 'click')).toBe(false);
    expect(send('mouse', 'pointerenter', 'mouseenter')).toBe(true);
  });

  it('forgets what was typed into a note and not saved', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip editable maxCharacters="5"><b>here</b></zux-tooltip>
    `);
    const box = (await tooltip.getInstance()) as TooltipBox;
    const shown = async () => {
      await settled(tooltip);
      return [box.content.querySelector('.left')?.textContent, box.content.querySelector('zux-button')?.hasAttribute('disabled')];
    };
    box.show();
    const note = box.content.querySelector('.note') as HTMLElement;
    const write = (text: string) => {
      note.textContent = text;
      note.dispatchEvent(new Event('input'));
      return shown();
    };
    // Of 5 characters 3 are used, so 2 are left. With 6 the rest is -1 and the button is disabled,
    // as it is for the empty note below.
    expect(await write('123')).toEqual(['2', false]);
    // Words that are being composed cannot be refused.
    expect(await write('123456')).toEqual(['-1', true]);
    box.hide();
    box.show();
    expect(await shown()).toEqual(['5', true]);
  });

  it('keeps a note within its length and saves what stands in it', async () => {
    const tooltip = await mount<ZuxTooltip>(html`
      <zux-tooltip editable forceEditable content="1234" maxCharacters="5"><b>here</b></zux-tooltip>
    `);
    const box = await tooltip.getInstance();
    box?.show();
    const note = box?.content.querySelector('.note') as HTMLElement;
    // `dispatchEvent` returns false when a listener has refused the input. Such an event made by
    // code inserts nothing, so each one is measured against the same 4 characters: one more fits,
    // two more make 6, and deleting is fine.
    const type = (data: string | null, inputType = 'insertText') =>
      note.dispatchEvent(new InputEvent('beforeinput', { data, inputType, cancelable: true }));
    expect([type('5'), type('56'), type(null, 'deleteContentBackward')]).toEqual([true, false, true]);
    const saved: { value: string }[] = [];
    tooltip.addEventListener('saveTooltip', (event) => saved.push((event as CustomEvent).detail));
    // The saved value is the markup of the note, not just its words, and saving closes the box.
    note.innerHTML = '<b>12</b>';
    await tooltip.saveContent();
    expect([saved[0]?.value, box?.state.isVisible]).toEqual(['<b>12</b>', false]);
  });
});
