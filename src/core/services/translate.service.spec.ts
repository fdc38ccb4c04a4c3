/*
 * Runs TranslateService and its pipe against a replaced `fetch`, which serves DICTIONARIES by file
 * name, answers 404 for other names and notes each address in `fetched`. Each test starts after
 * English was loaded, so the first noted address is that of 'en.json'. DICTIONARIES and the
 * browser's storage outlive a single test: what one test adds to them is still there for the next.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FORMAT_LOCALES, LANGUAGES } from '@helpers/locales';
import { SessionService } from '@core/session/session.service';
import { TranslatePipe } from './translate.pipe';
import { TranslateService } from './translate.service';

/**
 * `%{name}` is a parameter, and `||||` separates the singular from the plural, chosen by
 * `smart_count`.
 */
const DICTIONARIES: Record<string, object> = {
  en: { HELLO: 'Hello %{name}', SHOPS: '%{smart_count} shop |||| %{smart_count} shops' },
  fr: { HELLO: 'Bonjour %{name}', SHOPS: '%{smart_count} magasin |||| %{smart_count} magasins' },
};

@Component({
  imports: [TranslatePipe],
  template: `
    {{ 'HELLO' | translate: params() }}
  `,
})
class GreetingComponent {
  readonly params = signal<string | Record<string, unknown>>({ name: 'Ann' });
}

describe('TranslateService', () => {
  let translate: TranslateService;
  let fetched: string[];

  beforeEach(async () => {
    fetched = [];
    vi.spyOn(window, 'fetch').mockImplementation((address) => {
      fetched.push(String(address));
      // './assets/i18n/en-start.json' gives 'en-start'; the pattern allows the hyphen for such
      // names.
      const dictionary = DICTIONARIES[/([\w-]+)\.json$/.exec(String(address))?.[1] ?? ''];
      return Promise.resolve(dictionary ? Response.json(dictionary) : new Response('', { status: 404 }));
    });
    translate = TestBed.inject(TranslateService);
    await translate.setLanguage('en');
  });
  afterEach(() => vi.restoreAllMocks());

  it('fills in parameters and plurals, and shows a key without a text', async () => {
    expect(translate.get('HELLO', { name: 'Ann' })).toBe('Hello Ann');
    expect([1, 0, 5].map((smart_count) => translate.get('SHOPS', { smart_count }))).toEqual(['1 shop', '0 shops', '5 shops']);
    await translate.setLanguage('fr');
    // French uses the singular for 0, where English has '0 shops'.
    expect(translate.get('SHOPS', { smart_count: 0 })).toBe('0 magasin');
    expect(translate.get('MISSING')).toBe('MISSING');
    expect(translate.polyglot('A plain title')).toBe('A plain title');
  });

  it('fetches a dictionary once, the nearest for a browser language and English for one without texts', async () => {
    // The order of the cases matters, as the service keeps only the dictionary requested last.
    // 'en-US' fetches 'en' again because 'fr' came between; 'de' and 'xx' then use that same 'en'
    // and fetch nothing.
    const cases = { 'fr-BE': ['fr', ['fr']], 'en-US': ['us', ['en']], de: ['de', []], xx: ['en', []] };
    for (const [asked, [code, dictionaries]] of Object.entries(cases)) {
      fetched = [];
      await translate.setLanguage(asked, false);
      expect([translate.getCurrentLanguage(), fetched.map((path) => /([\w-]+)\.json/.exec(path)?.[1])]).toEqual([
        code,
        dictionaries,
      ]);
    }
    expect(translate.getCurrentFormatLocale()).toBe('en-GB');
  });

  it('does with few texts until somebody is in, whichever dictionary comes first', async () => {
    Object.assign(DICTIONARIES, { 'en-start': { LOGIN: 'Log in' } });
    TestBed.inject(SessionService).token = '';
    // Not awaited, so that `loadRest` begins while the login's texts are still on their way.
    const beginning = translate.init();
    const rest = translate.loadRest();
    await Promise.all([beginning, rest, translate.loadRest()]);
    // The first address is from the setup. The second `loadRest` gets the promise of the first, so
    // 'en.json' is requested only once here.
    expect(fetched.slice(1)).toEqual(['./assets/i18n/en-start.json', './assets/i18n/en.json']);
    expect(translate.get('HELLO', { name: 'Ann' })).toBe('Hello Ann');
  });

  it('has all texts once it has begun, when a link has let somebody in meanwhile', async () => {
    Object.assign(DICTIONARIES, { 'en-start': { LOGIN: 'Log in' } });
    TestBed.inject(SessionService).token = '';
    const beginning = translate.init();
    void translate.loadRest();
    // Waiting for `init` is enough, since it also waits for the rest when that has been started.
    await beginning;
    expect(translate.hasKey('HELLO')).toBe(true);
  });

  it('keeps its language when the texts cannot be had, and takes the last of two quick choices', async () => {
    // Choosing 'us' changes the wanted language before the French texts are applied, so this call
    // ends without effect.
    const slow = translate.setLanguage('fr');
    await translate.setLanguage('us');
    await slow;
    expect(translate.getCurrentLanguage()).toBe('us');
    // The service now holds the English dictionary as its latest, so French is requested again and
    // meets the error before the language or its texts change.
    vi.mocked(fetch).mockResolvedValue(new Response('', { status: 503 }));
    await expect(translate.setLanguage('fr')).rejects.toThrow('HTTP error 503');
    expect([translate.getCurrentLanguage(), translate.get('HELLO', { name: 'Ann' })]).toEqual(['us', 'Hello Ann']);
  });

  it('follows the choice made in another tab', async () => {
    localStorage.setItem('language', '"fr"');
    // Browsers send this event only to other tabs, so the test sends it by hand. The stored value
    // is JSON, hence the inner quotes.
    dispatchEvent(new StorageEvent('storage', { key: 'language', storageArea: localStorage }));
    await vi.waitFor(() => expect(translate.get('HELLO', { name: 'Ann' })).toBe('Bonjour Ann'));
  });

  it("has a tenant's own texts only in their language", async () => {
    // Only the `fr` text is added, although the row has an English one. The second row has no text
    // at all, so its key stays unknown.
    translate.addDynamicLanguage('fr', [{ key: 'SHELF_K1', fr: 'Rayon', en: 'Shelf' }, { key: 'EMPTY_K2' }]);
    expect(translate.get('SHELF_K1')).toBe('SHELF_K1');
    await translate.setLanguage('fr');
    expect([translate.get('SHELF_K1'), translate.polyglot('%SHELF_K1% 2'), translate.hasKey('EMPTY_K2')]).toEqual([
      'Rayon',
      'Rayon 2',
      false,
    ]);
  });

  it('writes numbers as each language does', () => {
    // Languages group digits with different kinds of space; these are made equal before comparing.
    const digits = (locale: string): string => (1234567.5).toLocaleString(locale).replace(/\s/g, ' ');
    for (const [code, { tag, format }] of Object.entries(LANGUAGES)) {
      expect(FORMAT_LOCALES).toContain(format);
      expect(`${code} ${digits(format)}`).toBe(`${code} ${digits(tag)}`);
    }
  });

  it('shows templates in the new language', async () => {
    const greeting = TestBed.createComponent(GreetingComponent);
    await greeting.whenStable();
    const text = (): string => (greeting.nativeElement as HTMLElement).textContent.trim();
    expect(text()).toBe('Hello Ann');
    await translate.setLanguage('fr');
    await greeting.whenStable();
    expect(text()).toBe('Bonjour Ann');
    // Quoted parts are matched before bare names, so the colon inside 'Ann: the 1st' does not make
    // `Ann` a key.
    greeting.componentInstance.params.set(`{name: 'Ann: the 1st', 'count': 3}`);
    await greeting.whenStable();
    expect(text()).toBe('Bonjour Ann: the 1st');
  });

  it('says which parameter of the pipe is wrong', () => {
    const pipe = TestBed.runInInjectionContext(() => new TranslatePipe());
    // No colon follows `name`, so it stays unquoted and JSON.parse rejects the text.
    expect(() => pipe.transform('HELLO', '{name}')).toThrow(
      new SyntaxError('Wrong parameter in TranslatePipe. Expected a valid Object, received: {name}'),
    );
  });
});
