/*
 * Mounts the strip of steps with a short history and reads the icon names out of its shadow root,
 * so the test covers what is drawn and not how it is worked out.
 */
import { mount, unmountAll } from '@design-system/testing/mount';
import { html } from 'lit';
import type { WorkflowHistoryEntry } from './workflow-steps';
import './zux-workflow-state';

describe('The steps of a process', () => {
  afterEach(unmountAll);

  it('show a step as done only when it was not sent back', async () => {
    const steps = ['ask', 'judge', 'order'].map((_id) => ({ _id, title: _id }));
    const history: WorkflowHistoryEntry[] = [
      { stepId: 'ask', state: 'completed' },
      { stepId: 'judge', state: 'sentback' },
    ];
    const strip = await mount(html`
      <zux-workflow-state .steps=${steps} .history=${history} .state=${{ stepId: 'order' }} status="booked"></zux-workflow-state>
    `);
    const icons = [...strip.shadowRoot!.querySelectorAll('button')].map((step) =>
      step.querySelector('zux-icon')?.getAttribute('name'),
    );
    // Only `ask` has a verdict with an icon. `judge` has an entry, but its state has no verdict,
    // and `order` has no entry at all.
    expect(icons).toEqual(['check', undefined, undefined]);
  });
});
