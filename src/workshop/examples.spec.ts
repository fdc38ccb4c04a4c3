/*
 * Mounts each example template of the generated files in the web and the mobile layout, and fails
 * if an error occurs. Errors that do not reach the test as exceptions, such as those in event
 * handlers or unhandled promises, are collected by global listeners and compared with an empty
 * list at the end.
 */
import { registerElements } from '@design-system/element-registry';
import type { Examples } from '@design-system/testing/examples';
import { mount, unmountAll } from '@design-system/testing/mount';
import { html } from 'lit';
import { elements } from '../../.generated/elements';
import { examples } from '../../.generated/examples';

const files: Record<string, () => Promise<{ default: Examples }>> = examples;

describe.each(Object.keys(files))('the examples of %s', (name) => {
  const errors: unknown[] = [];
  // Serves both event types: a rejection carries its cause in reason, an error event in error.
  const collect = (event: ErrorEvent | PromiseRejectionEvent) => {
    event.preventDefault();
    errors.push('reason' in event ? event.reason : event.error);
  };
  beforeAll(() => {
    registerElements(elements);
    addEventListener('error', collect);
    addEventListener('unhandledrejection', collect);
  });
  afterAll(() => {
    removeEventListener('error', collect);
    removeEventListener('unhandledrejection', collect);
  });

  it.each(['web', 'mobile'] as const)('are drawn in the %s layout without an error', async (layout) => {
    const { templates } = (await files[name]()).default;
    for (const template of Object.values(templates))
      await mount(
        html`
          <div>${template()}</div>
        `,
        layout,
      );
    unmountAll();
    expect(errors).toEqual([]);
  });
});
