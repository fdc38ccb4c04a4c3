/*
 * Builds one button from an action that mixes plain values with functions of the item, and
 * compares the result.
 */
import { buildActionButton } from './actions';

it('makes a button of an action, with words of its own or of the item', () => {
  const item = { name: 'A', done: true };
  const action = {
    text: 'plain',
    icon: () => 'check',
    isDisabled: ({ done }: typeof item) => done,
    handler: ({ name }: typeof item) => name,
    subActions: [{ text: ({ name }: typeof item) => name, icon: () => 'check' }],
  };
  // The third argument suppresses icons and is handed down to sub actions, so neither `icon`
  // function is called.
  const button = buildActionButton(action, item, true);
  expect(button).toMatchObject({
    text: 'plain',
    icon: null,
    disabled: true,
    animated: null,
    separator: false,
    subMenu: [{ text: 'A', icon: null }],
  });
  expect([button.handler?.(), button.isVisible?.()]).toEqual(['A', true]);
});
