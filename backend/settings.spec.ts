import { readSettings } from './settings';

it.each([
  ['courses.company.example', 'courses.company.example'],
  ['https://Courses.company.example/', 'courses.company.example'],
  ['shop.company.example', /a name of its own/],
  ['shop.company.example:8443', /a name of its own/],
  ['courses.shop.company.example', /must not lie below/],
  ['my courses', /takes names such as/],
])('reads "%s" as the host of course packages, or says what is wrong with it', (host, expected) => {
  const read = () => readSettings({ PUBLIC_HOSTS: 'https://Shop.company.example', PACKAGES_HOST: host }, []).packagesHost;
  if (typeof expected === 'string') expect(read()).toBe(expected);
  else expect(read).toThrow(expected);
});

it('says which setting is wrong where a proxy is named, and not given by its address', () => {
  expect(readSettings({ PROXIES: '10.0.0.5, fd00::/8' }, []).proxies).toEqual(['10.0.0.5', 'fd00::/8']);
  expect(() => readSettings({ PROXIES: 'proxy' }, [])).toThrow('PROXIES takes addresses');
});
