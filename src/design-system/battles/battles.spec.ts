/*
 * Mounts the battle cards and the battle result with sample battles, and compares the texts that
 * they render with the expected ones. `battleOf` makes an entry with some fields chosen by the
 * test, while `BATTLES` gives ready entries by name. The expected texts are text keys, not words
 * of a language. `unmountAll` runs after each test, so that the next one starts with its own
 * elements.
 */
import { html } from 'lit';
import '../cards/learning/zux-card-battle';
import type { ZuxCardBattleComponent } from '../cards/learning/zux-card-battle';
import '../cards/learning/zux-card-battle-history';
import type { ZuxCardBattleHistoryComponent } from '../cards/learning/zux-card-battle-history';
import { battleOf, BATTLES } from '../testing/battles';
import { mount, unmountAll } from '../testing/mount';
import './zux-battle-result';
import type { ZuxBattleResultComponent } from './zux-battle-result';

afterEach(unmountAll);

/**
 * Searches `renderRoot`, because a query on the element itself does not reach into its shadow
 * root. The texts come in document order, and no match gives an empty list: that is how a
 * "waiting" battle proves to have no buttons.
 */
const textOf = ({ renderRoot }: { renderRoot: ParentNode }, selector: string) =>
  [...renderRoot.querySelectorAll(selector)].map(({ textContent }) => textContent.trim());

// prettier-ignore
it.each<[battleStatus: string, hasOpponentPlayed: boolean, buttons: string[]]>([
  ['pending', true, ['BATTLEREJECT', 'BATTLEACCEPT']],
  ['accepted', false, ['DELETEREQUEST', 'ZUVEXAPLAY']],
  // Once the opponent has played, the request can't be deleted: he would wait for a result for ever.
  ['accepted', true, ['ZUVEXAPLAY']],
  ['toplay', false, ['ZUVEXAPLAY']],
  ['waiting', false, []],
])('A battle that is "%s" (the other has played: %s) offers %j', async (battleStatus, hasOpponentPlayed, buttons) => {
  const entry = battleOf({ battleStatus, hasOpponentPlayed });
  const card = await mount<ZuxCardBattleComponent>(html`<zux-card-battle .entry=${entry}></zux-card-battle>`);
  expect(textOf(card, 'zux-button')).toEqual(buttons);
});

it('The list of past battles knows those that nobody has won', async () => {
  const card = await mount<ZuxCardBattleHistoryComponent>(html`
    <zux-card-battle-history .entry=${BATTLES['Equally good']}></zux-card-battle-history>
  `);
  expect(textOf(card, '.outcome')).toEqual(['BATTLEDRAWNTITLE']);
});

// Each name picks an entry of `BATTLES`, and its value is the middle of the text key: "Equally
// good" gives DRAWN, so the only heading must be BATTLEDRAWNTITLE.
it.each(Object.entries({ Won: 'WON', Lost: 'LOST', 'Equally good': 'DRAWN', 'The other has not played': 'WAITING' }))(
  'The result of a battle says: %s',
  async (name, key) => {
    const result = await mount<ZuxBattleResultComponent>(html`
      <zux-battle-result .entry=${BATTLES[name]}></zux-battle-result>
    `);
    expect(textOf(result, 'h1')).toEqual([`BATTLE${key}TITLE`]);
  },
);
