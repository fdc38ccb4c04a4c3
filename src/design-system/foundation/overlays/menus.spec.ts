/*
 * Checks where menus open beside their anchor, how long their lists may grow, and what the entries
 * of a context menu and the rows of an action sheet do and show. The placement cases read the real
 * size of the window and lay out a real anchor, so they need a browser. The menus are mounted with
 * their entries as properties and then read or pressed through their shadow root. Whatever a test
 * mounts is taken away after it.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '../../testing/mount';
import '../../widgets/overlays/zux-context-menu-dialog';
import { cappedHeight, computeContextMenuPosition } from './context-menu-position';
import { translateKey } from '@helpers/texts';
import './zux-action-sheet';
import type { ZuxActionSheet } from './zux-action-sheet';

describe('Menus', () => {
  afterEach(unmountAll);

  const { innerWidth, innerHeight } = window;
  // The anchor is 50px wide and 40px high, and the menu keeps 2px away from it. Below: 10 + 40 + 2
  // = 52. Above: innerHeight - 60 - 2, with the menu lifted by its own height. At the right edge,
  // left is the anchor's right side, innerWidth - 100 + 50, and the menu is shifted back by its
  // own width.
  it.each([
    ['below at the left', { left: 20, top: 10 }, { placement: 'below', left: 20, top: 52 }, 'translate(0%, 0%)'],
    [
      'above in the lower half',
      { left: 20, top: innerHeight - 60 },
      { placement: 'above', left: 20, top: innerHeight - 62 },
      'translate(0%, -100%)',
    ],
    [
      'leftwards at the right edge',
      { left: innerWidth - 100, top: 10 },
      { placement: 'below', left: innerWidth - 50, top: 52 },
      'translate(-100%, 0%)',
    ],
  ])('open %s', async (_, place, expected, transform) => {
    const anchor = await mount(html`
      <div style="position:fixed;width:50px;height:40px;left:${place.left}px;top:${place.top}px"></div>
    `);
    const menu = document.createElement('div');
    // All cases ask for 'above', yet two expect 'below': near the top of the window the free room
    // outweighs the wish.
    expect(computeContextMenuPosition(anchor, 'above', menu)).toMatchObject(expected);
    expect(menu.style.transform).toBe(transform);
  });

  it('cap their list where the room is short', () => {
    // The cap stays 16px under the room: 250 gives 234, 407 gives 391. From 408 on there is no
    // cap, and placeAtAnchor then clears maxHeight.
    expect([250, 407, 408].map(cappedHeight)).toEqual(['234px', '391px', undefined]);
  });

  it('open a part and lead back to it, and run the icon beside an entry during the tap, without the entry', async () => {
    const remove = { icon: 'delete', handler: vi.fn() };
    const menu = await mount(html`
      <zux-context-menu-dialog
        .contentButtons=${[
          { text: 'Hidden', isVisible: () => false },
          { text: 'Condition', actionableIcon: remove, textClass: 'app-color' },
          { text: 'Share', subMenu: [{ text: 'By e-mail' }] },
        ]}
      ></zux-context-menu-dialog>
    `);
    const root = menu.shadowRoot!;
    const press = async (text: string) => {
      [...root.querySelectorAll('button')].find((button) => button.textContent!.trim() === text)!.click();
      await settled(menu);
      await settled(menu);
      return root.activeElement?.textContent?.trim();
    };
    // The first press opens the part and puts the focus on its entry. There 'Share' is the way
    // back, which returns the focus to the entry that led in.
    expect([await press('Share'), await press('Share')]).toEqual(['By e-mail', 'Share']);
    const dismissed = new Promise((resolve) => {
      // The value passed to dismiss becomes the result of the promise. The menu has to stand
      // inside this element before the icon is pressed.
      const controller = Object.assign(document.createElement('zux-ion-modal'), { dismiss: resolve });
      menu.replaceWith(controller);
      controller.append(menu);
    });
    root.querySelector<HTMLElement>('.aside')!.click();
    // Nothing is awaited between the click and this line, so the handler must run within the tap
    // itself.
    expect(remove.handler).toHaveBeenCalledOnce();
    expect(await dismissed).toBe(remove);
  });

  it('draw the rows of an action sheet without the hidden ones, and what users wrote as harmless markup', async () => {
    const sheet = await mount<ZuxActionSheet>(
      html`
        <zux-action-sheet
          .buttons=${[
            { text: 'Hidden', icon: 'edit', isVisible: () => false },
            { description: 'Only a description' },
            { text: '<b>Bold</b><img src=x onerror=alert(1)>', notif: 1200 },
            { text: 'Last but hidden', isVisible: () => false },
          ]}
        ></zux-action-sheet>
      `,
      'mobile',
    );
    const root = sheet.shadowRoot!;
    // The phone shows no title without a heading, so screen readers read a general one.
    expect(root.querySelector('[role=dialog]')!.ariaLabel).toBe(translateKey('MENU'));
    const rows = [...root.querySelectorAll('.action-click')];
    // The label reads 'Bold' without tags, so the text was taken as markup. It also counts as last
    // although a hidden button follows it.
    expect(rows.map((row) => [row.querySelector('.label')!.textContent!.trim(), row.classList.contains('last')])).toEqual([
      ['Only a description', false],
      ['Bold', true],
    ]);
    expect([root.querySelector('.solid'), root.querySelector('[onerror]'), root.querySelector('.description-container')]).toEqual(
      [null, null, null],
    );
    expect(rows[1].querySelector('zux-badge')!.getAttribute('text')).toBe('1,200');
  });
});
