/*
 * Checks two things about the result panel: which footer buttons stand out, and where its picture
 * comes from when offline. Each case creates the element directly, assigns its properties as a
 * caller would, and reads the rendered content. Elements and the stored copy are removed at the
 * end, so that they cannot affect later tests.
 */
import { keyValueStore } from '@core/platform/key-value-store';
import { registerElements } from '@design-system/element-registry';
import './zux-lesson-question-result';

// A button without a fill attribute counts as solid. The locked case leaves a single button, which
// then must be the solid one.
it.each([
  ['failed', { validated: false }, ['outline', 'solid']],
  ['passed', { validated: true }, ['outline', 'solid']],
  ['failed, and the next one waits for it', { validated: false, nextLesson: { locked: true } }, ['solid']],
])('fills one button after a lesson: %s', async (_, result, fills) => {
  const element = document.createElement('zux-lesson-question-result');
  Object.assign(element, { resultType: 'lesson', nextLesson: {}, ...result });
  document.body.append(element);
  await element.updateComplete;
  const buttons = [...element.renderRoot.querySelectorAll('footer zux-button')];
  expect(buttons.map((button) => button.getAttribute('fill') ?? 'solid')).toEqual(fills);
  element.remove();
});

it('shows the picture that explains an answer also without a network', async () => {
  const copy = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
  registerElements({ 'zux-form-document': () => Promise.resolve() });
  await keyValueStore.set('answer.gif', copy);
  const app = Object.assign(document.createElement('zux-app'), { isOffline: true });
  const explanationDocument = { _downloadURL: 'https://media.example/answer.gif', mimeType: 'image/gif' };
  const element = document.createElement('zux-lesson-question-result');
  Object.assign(element, { resultType: 'question', explanationDocument });
  document.body.append(app, element);
  const root = element.renderRoot;
  // Looks inside zux-img once that has a shadow root, and in the panel itself otherwise.
  const picture = () => (root.querySelector('zux-img')?.shadowRoot ?? root).querySelector('img');
  await expect.poll(() => picture()?.src).toBe(copy);
  await keyValueStore.remove('answer.gif');
  app.remove();
  element.remove();
});
