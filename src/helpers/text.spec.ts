/*
 * Checks how stored texts and people's names are shown and how searches match them. The cases
 * share the module state of `./texts`: `setTranslations` replaces the dictionary before each one,
 * but texts from `addTranslations` stay for later cases.
 */
import { filterItemsByText } from './filter-items';
import { escapeRegExp, translateStoredText, userDisplayName } from './text';
import { addTranslations, asTitle, setTranslations, translateKey } from './texts';

describe('texts', () => {
  beforeEach(() => setTranslations({ SALES: 'Ventes' }));

  // A lone key needs an underscore to be translated, so "SALES" stays although the dictionary has
  // it. In "50% of 20%" the spaces between the percent signs rule out a key.
  it('translates tokens and tenant keys, and leaves other texts alone', () => {
    addTranslations({ FLOOR_K1: 'Rayon %{n}' });
    expect(translateStoredText('<b>%FLOOR_K1%</b> 50% of 20%', { n: 2 })).toBe('<b>Rayon 2</b> 50% of 20%');
    expect(['FLOOR_K1', 'SALES', 'NO_KEY', ''].map((text) => translateStoredText(text))).toEqual([
      'Rayon %{n}',
      'SALES',
      'NO_KEY',
      '',
    ]);
  });

  // A capital followed by a small letter marks a name as deliberately written, so only its first
  // letter changes; "jEAN-pierre" has no such pair and is lowercased first.
  it.each([
    [{ firstName: 'jEAN-pierre', lastName: 'DE LA tour', email: 'a@b' }, 'Jean-pierre De La Tour'],
    [{ firstName: 'Niamh', lastName: "O'Brien" }, "Niamh O'Brien"],
    [{ firstName: 'Élodie', lastName: "d'Arc-Müller" }, "Élodie D'Arc-Müller"],
    [{ firstName: 'hélène', lastName: "D'ANGELO" }, "Hélène D'Angelo"],
    [{ firstName: 'Ann', email: 'a@b' }, 'a@b'],
    [{ username: 'ann' }, 'ann'],
    [null, ''],
  ])('names %o', (user, name) => expect(userDisplayName(user)).toBe(name));

  // Without the invisible sign from `asTitle`, `translateKey` would return "Ventes".
  it('shows the title "SALES" that somebody has written as it is', () => {
    expect(translateStoredText(translateKey(asTitle('SALES')))).toBe('SALES');
  });

  // The second item matches through "Ventes", the text of its key.
  it('finds items by any of their texts', () => {
    const items = ['Ventes', { title: 'SALES' }, { name: 'x', value: 5 }];
    expect(filterItemsByText(items, 'vent')).toEqual(items.slice(0, 2));
  });

  it.each([
    ['saint-etienne', 'Saint-Étienne Dorian'],
    ['Étienne', 'saint-etienne'],
    ['l’ete (1', "Vitrine de l'été (1)"],
    ['swieta', 'Święta'],
    ['Lodz', 'ŁÓDŹ'],
    ['новый', 'Новый год'],
    ['한국', '대한민국, 한국'],
    ['strasse', 'Lange Straße'],
    ['οδος', 'ΕΡΜΟΎ, ΟΔΌΣ'],
    ['istanbul', 'İstanbul'],
    ['oeuvre', 'Œuvres'],
  ])('finds "%s" in "%s"', (search, text) => {
    // "Lyon" shows that the search leaves out what does not match.
    expect(filterItemsByText([text, 'Lyon'], search)).toEqual([text]);
  });

  it('escapes what regular expressions read', () => {
    // The text ends in one backslash, which unescaped would turn the closing `$` into a plain
    // character.
    const text = 'a.b*c[d]\\';
    expect(new RegExp(`^${escapeRegExp(text)}$`).test(text)).toBe(true);
  });
});
