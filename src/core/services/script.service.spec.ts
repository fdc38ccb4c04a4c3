/*
 * Checks how a parameter is read from an address and taken out of it, also when the hash holds a
 * query.
 */
import { ScriptService } from './script.service';

describe('ScriptService', () => {
  it.each([
    ['a', 'x?a=1+2%20&b', '1 2 '],
    ['b', 'x?a=1&b', ''],
    ['b', 'x?a=1&b#/menu', ''],
    ['c', 'x?a=c&cc=1', null],
    ['f[]', '/#/menu?f[]=%C3%A9', 'é'],
  ])('reads the parameter %s of %s', (name, url, value) => {
    expect(new ScriptService().getUrlParameterByName(name, url)).toBe(value);
  });

  it('takes a parameter out of an address', () => {
    const remove = (url: string): string => new ScriptService().removeParameterFromUrl('token', url);
    // Each pair named token goes, not just the first, and the hash is put back as it was.
    expect(remove('https://shop.example/?token=a&mode=x&token=b#/menu')).toBe('https://shop.example/?mode=x#/menu');
    expect(remove('https://shop.example/#/menu')).toBe('https://shop.example/#/menu');
  });
});
