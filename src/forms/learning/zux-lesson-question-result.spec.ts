import './zux-lesson-question-result';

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
