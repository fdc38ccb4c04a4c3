const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Turns plain text into markup that shows exactly this text. */
export const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (character) => ENTITIES[character]);

/** What editors of other programs write in the place of a sign. */
// prettier-ignore
const SIGNS = new Map(Object.entries({
  amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ', euro: '€', deg: '°', szlig: 'ß', aelig: 'æ', oelig: 'œ',
  lsquo: '‘', rsquo: '’', ldquo: '“', rdquo: '”', laquo: '«', raquo: '»', ndash: '–', mdash: '—', hellip: '…', bull: '•',
}));
/** "&eacute;" is a letter with an accent. */
// prettier-ignore
const ACCENTS = new Map(Object.entries({
  grave: '\u0300', acute: '\u0301', circ: '\u0302', tilde: '\u0303', uml: '\u0308', ring: '\u030a', cedil: '\u0327',
}));

/** Turns escaped characters back into plain ones; tags in the text stay. */
export const unescapeMarkup = (markup: string): string =>
  markup.replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|(\w{2,8}));/gi, (entity, decimal = '', hex = '', name = '') => {
    if (!name) return String.fromCodePoint(Number(decimal || `0x${hex}`));
    const accent = ACCENTS.get(name.slice(1));
    return accent ? (name[0] + accent).normalize() : (SIGNS.get(name) ?? entity);
  });
