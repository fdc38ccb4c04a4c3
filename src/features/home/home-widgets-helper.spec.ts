/*
 * Checks how a stored order and the current definitions are merged, and what is stored after the
 * user has rearranged the widgets. The table runs `initWidgets` on small made-up definitions and
 * compares the resulting names as strings joined by spaces. The second test calls
 * `arrangedWidgets` directly with plain names. Neither needs Angular's injector or the code of a
 * real widget.
 */
import type { Permissions } from '@contract/permissions';
import type { HomeWidgetDefinition } from '@shell/utils/feature';
import { type HomeWidgetEntry, HomeWidgetsHelper, type KeptWidgets, arrangedWidgets } from './home-widgets-helper';

/**
 * All get position 0, since the helper does not sort: the order of the array in each row is the
 * standard order.
 */
const widget = (name: string, more: Partial<HomeWidgetDefinition> = {}): HomeWidgetDefinition => ({
  name,
  icon: 'mission',
  position: 0,
  web: true,
  mobile: true,
  // Rejects only when called, and these tests never load a widget.
  load: () => Promise.reject(new Error()),
  ...more,
});
/**
 * Keeps undefined apart from an empty list: undefined means that nothing was arranged and the
 * defaults apply, while an empty list is a choice.
 */
const entries = (names?: string[]): HomeWidgetEntry[] | undefined => names?.map((name) => ({ name, icon: '' }));

const A = widget('A');
const B = widget('B');
const New = widget('New');
const Offered = widget('Offered', { isActive: false });
const Phone = widget('Phone', { web: false });
const Leaders = widget('Leaders', { storeManager: true });
const Others = widget('Others', { storeManager: false });
const Polls = widget('Polls', { permissions: ['canViewPoll', 'canChat'] });
const Boards = widget('Boards', { permissions: ['canViewProject'] });

describe('the widgets of the home page', () => {
  // prettier-ignore
  it.each<[what: string, HomeWidgetDefinition[], KeptWidgets, active: string, inactive: string]>([
    ['nothing arranged',                  [A, Offered, B],           {},                                               'A B',         'Offered'],
    ['the platform and the role',         [Phone, Leaders, Others],  {},                                               'Leaders',     ''],
    ['a new one near its place',          [A, B, New],               { active: ['1', '2', '3', 'B', 'A'], inactive: [] }, '1 2 New 3 B A', ''],
    ['a new one at the end of few',       [A, B, New],               { active: ['A'], inactive: ['B'] },               'A New',       'B'],
    ['hidden stays hidden',               [A, B],                    { active: ['B'], inactive: ['A'] },               'B',           'A'],
    ['offered does not enter by itself',  [A, Offered],              { active: ['A'], inactive: [] },                  'A',           ''],
    ['one right is enough, one is gone',  [A, Polls, Boards],        { active: ['Boards', 'Polls'], inactive: [] },    'A Polls',     ''],
    ['kept for the other device',         [Phone, A],                { active: ['Phone', 'A'], inactive: [] },         'Phone A',     ''],
  ])('shows by %s', (_, definitions, { active, inactive }, shown, hidden) => {
    // `initWidgets` changes this object in place. The default lists must start empty, because
    // their growing length is the index for a new widget: in `1 2 3 B A`, A and B are counted
    // first, so New enters at index 2.
    const orders = {
      widgetDefaultActiveOrder: [], widgetDefaultInactiveOrder: [],
      widgetActiveOrder: entries(active), widgetInactiveOrder: entries(inactive),
    };
    // The user is a store manager on the web, so Phone and Others do not fit. A widget that does
    // not fit is skipped, not removed, and so a stored Phone stays.
    new HomeWidgetsHelper().initWidgets(orders, definitions, { canChat: true } as Permissions, true, true);
    const names = (order?: HomeWidgetEntry[]): string => (order ?? []).map(({ name }) => name).join(' ');
    expect([names(orders.widgetActiveOrder), names(orders.widgetInactiveOrder)]).toEqual([shown, hidden]);
  });

  it('keeps the places of widgets that were not in the choice', () => {
    const kept = { active: ['Locked', 'A', 'Phone', 'B', 'Lost'], inactive: ['C', 'HiddenPhone'] };
    // Locked, Phone and Lost were not in the choice and stay. The places of A and B are filled
    // with C and B in turn. C leaves the inactive names because it was chosen, while HiddenPhone
    // remains behind A.
    expect(arrangedWidgets(kept, ['Locked', 'A', 'Phone', 'B'], ['C', 'B'], ['A'])).toEqual({
      active: ['Locked', 'C', 'Phone', 'B', 'Lost'],
      inactive: ['A', 'HiddenPhone'],
    });
    // With two former places for three shown names, B and A fill them and C is added at the end.
    expect(arrangedWidgets({}, ['A', 'B'], ['B', 'A', 'C'], [])).toEqual({ active: ['B', 'A', 'C'], inactive: [] });
  });
});
