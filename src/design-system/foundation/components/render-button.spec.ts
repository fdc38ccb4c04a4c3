/*
 * Draws buttons from plain config objects and reads the resulting `zux-button` element, to pin
 * down how defaults, null and callbacks arrive on it. Mounted frames are removed after each test.
 */
import { html } from 'lit';
import { mount, unmountAll } from '../../testing/mount';
import type { ButtonConfig } from '@helpers/actions';
import { renderButtonFromConfig } from './render-button';
import type { ZuxButton } from './zux-button';

/**
 * Resolves to null when the config draws no button.
 */
const draw = (config: ButtonConfig) =>
  mount(html`
    <div>${renderButtonFromConfig(config)}</div>
  `).then((frame) => frame.querySelector<ZuxButton>('zux-button'));

describe('renderButtonFromConfig', () => {
  afterEach(unmountAll);

  // For `animated`, null and a missing value differ: null turns movement on, undefined leaves it
  // off.
  it('takes null for the usual look, and no answer about movement for none', async () => {
    const usual = await draw({ text: 'Go', color: null, disabled: null, animated: null });
    expect([usual?.color, usual?.disabled, usual?.animated]).toEqual(['light', false, true]);
    expect((await draw({ text: 'Go' }))?.animated).toBe(false);
  });

  it('runs the handler, shows the icon, and draws nothing while it is hidden', async () => {
    const handler = vi.fn();
    const button = await draw({ text: 'Go', icon: 'check', iconSlot: 'end', handler });
    button?.click();
    expect([handler.mock.calls.length, button?.querySelector('zux-icon')?.slot]).toEqual([1, 'end']);
    expect(await draw({ text: 'Go', isVisible: () => false })).toBeNull();
  });
});
