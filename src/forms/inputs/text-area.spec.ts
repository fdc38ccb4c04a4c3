import { html } from 'lit';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, unmountAll } from '@design-system/testing/mount';
import '@design-system/widgets/zux-tooltip';
import './zux-form-text-area';
import type { ZuxFormTextArea } from './zux-form-text-area';

holdsFieldContract('zux-form-text-area', { value: 'Two posters are missing' });

describe('the text box', () => {
  afterEach(unmountAll);

  it('tells how many text messages its text takes, and offers what can be done with it', async () => {
    const asked: unknown[] = [];
    const answer = async (request: unknown) => asked.push(request) * 2;
    const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData: answer });
    document.body.append(app);
    const handler = vi.fn();
    const form = document.createElement('zux-form-dynamic');
    Object.assign(form, { getData: async () => ({ store: 'Lyon' }) });
    const page = await mount(html`
      <main></main>
    `);
    const box = Object.assign(document.createElement('zux-form-text-area') as ZuxFormTextArea, {
      value: 'Your order is here',
      displaySegmentsCount: true,
      inlineActions: [{ text: 'SEND', icon: 'send', handler }],
    });
    form.append(box);
    page.append(form);
    await vi.waitFor(() => expect(box.shadowRoot?.querySelector('.segments')).toBeTruthy());
    expect(asked).toEqual([{ type: 'sms-segments-count', params: { value: 'Your order is here', data: { store: 'Lyon' } } }]);
    box.shadowRoot?.querySelector<HTMLElement>('.actions button')?.click();
    expect(handler).toHaveBeenCalledOnce();
    app.remove();
  });
});
