/*
 * Checks the cipher against a fixed text and against its own output, then takes files through
 * packing and unpacking without encryption.
 */
import { decryptText, encryptText } from './encryption';
import { packValue, unpackValue } from './packed-value';

describe('encrypted values', () => {
  it('reads what the openssl command wrote, and writes the same form', async () => {
    const written = 'U2FsdGVkX1+OhBZhowtNitVB9/7GjhYW2ytOq/Rp5jU4HDfQLUl4qkedzDtf8S3D';
    expect(await decryptText(written, 'SECRETPHRASE__')).toBe('{"title":"Café ☕"}');
    const own = await encryptText('{"title":"Café ☕"}', 'SECRETPHRASE__');
    // The salt is random, so `own` can't be compared with `written`; only these first eight bytes
    // are fixed.
    expect(atob(own).slice(0, 8)).toBe('Salted__');
    expect(await decryptText(own, 'SECRETPHRASE__')).toBe('{"title":"Café ☕"}');
    // The salt is read from `written`, so the wrong key is the same on each run and its padding
    // fails each time.
    await expect(decryptText(written, 'ANOTHERPHRAS__')).rejects.toThrow();
  });

  it('keeps files through the text form', async () => {
    // A file made without `lastModified` takes the current time, so 5 proves that it was carried
    // over.
    const photo = new File(['pixels'], 'shelf.jpg', { type: 'image/jpeg', lastModified: 5 });
    const mission = { title: 'Audit', photos: [photo, new Blob(['raw'])], answer: null };
    const read = unpackValue(await packValue(mission)) as typeof mission;
    const [first, second] = read.photos as [File, Blob];
    expect([first.name, first.type, first.lastModified, await first.text()]).toEqual(['shelf.jpg', 'image/jpeg', 5, 'pixels']);
    expect(await second.text()).toBe('raw');
    expect(read).toMatchObject({ title: 'Audit', answer: null });
    expect(await (unpackValue(await packValue(photo)) as File).text()).toBe('pixels');
  });
});
