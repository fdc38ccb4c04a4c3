/*
 * Checks how markup is sanitized, linked, cut and read as plain words, mainly through tables of an
 * input and its expected result. Sanitized markup is put into the document and clicked, or
 * compared as a parsed tree, because it can be spelled differently and mean the same. The tests of
 * links and of cutting compare exact strings, so there even quotes and the order of attributes
 * count.
 */
import { extractLinks } from './links';
import { escapeMarkup, fixRichTextVideos, linkifyPhones, linkifyUrls, looksLikeHtml, sanitizeMarkup } from './markup';
import { words } from './words';
import { truncateHtml } from './truncate-html';

/**
 * Must spell the tag as linkifyUrls does with its default class, down to the single quotes.
 */
const tag = (address: string, text = address) =>
  `<zux-mention-tag data-type='url' data-url='${address}' class='app-color'>${text}</zux-mention-tag>`;

describe('sanitizeMarkup', () => {
  it.each([
    ['<img src=x onerror="window.hit = 1">'],
    ['<svg><script>window.hit = 1</script></svg>'],
    ['<svg><a xlink:href="javascript:window.hit=1"><text>x</text></a></svg>'],
    ['<math><mtext><table><mglyph><style><img src=x onerror="window.hit=1">'],
    ['<a href="java&#9;script:window.hit=1">x</a>'],
    ['<zux-mention-tag data-type="url" data-url="javascript:window.hit=1" onclick="window.hit=1">x</zux-mention-tag>'],
    ['<iframe src="javascript:window.hit=1"></iframe><iframe srcdoc="<script>parent.hit=1</script>"></iframe>'],
    [`<iframe src="${location.origin}/"></iframe>`],
    ['<style>body { display: none }</style><form action="https://evil.example"><input name="password"></form>'],
    ['<p class="modal-wrapper ion-page script:">x</p>'],
    ['<p style="position: fixed; inset: 0; background: url(https://evil.example)">x</p>'],
  ])('makes %s harmless', async (hostile) => {
    const host = document.body.appendChild(document.createElement('div'));
    host.innerHTML = sanitizeMarkup(hostile);
    for (const element of host.querySelectorAll<HTMLElement>('*')) element.click();
    // The error event of a picture comes only after the current code has ended; without this pause
    // the check below would be too early.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect((window as { hit?: number }).hit).toBeUndefined();
    expect(host.innerHTML).not.toMatch(/script:|modal|iframe|<style|<form|<input|fixed|evil|on\w+=/);
    host.remove();
  });

  // The rows are already in the form that the hooks write, since isEqualNode compares attribute
  // values as text: styles without spaces, links with "rel", frames with the full "sandbox".
  it.each([
    ['<p class="danger-light-20 bg-app-color">A word</p>'],
    ['<p style="color:red;margin-left:20px">A <b>bold</b> word<br>and a line</p>'],
    ['<a href="https://a.example" target="_blank" rel="noopener noreferrer">a <b>link</b></a>'],
    ['<zux-mention-tag class="app-color" data-id="1" data-description="@Ann">Ann</zux-mention-tag>'],
    [
      '<span class="fr-video"><iframe src="https://www.youtube.com/embed/1" sandbox="allow-scripts allow-same-origin allow-presentation allow-popups"></iframe></span>',
    ],
    ['1 < 2 & 3'],
  ])('keeps %s', (markup) => {
    const [cleaned, expected] = [sanitizeMarkup(markup), markup].map(
      (text) => new DOMParser().parseFromString(text, 'text/html').body,
    );
    expect(cleaned.isEqualNode(expected) || cleaned.innerHTML).toBe(true);
  });

  it('opens other websites beside the client, however their address is written', () => {
    for (const address of ['www.a.example', '//a.example', '\\\\a.example', 'ht&#10;tps://a.example'])
      expect(sanitizeMarkup(`<a href="${address}"><b>x</b></a>`)).toContain('target="_blank"');
    // The first address resolves to the page's own host and "mailto:" has an empty one; leadsAway
    // excludes both.
    expect(sanitizeMarkup('<a href="#/menu/feeds">x</a><a href="mailto:a@b.example">y</a>')).not.toContain('target');
  });
});

describe('links', () => {
  it.each([
    ['see https://a.example/x_(y)?a=1&amp;b=2, or', `see ${tag('https://a.example/x_(y)?a=1&amp;b=2')}, or`],
    ['<li>www.a.example/x, or</li>', `<li>${tag('https://www.a.example/x', 'www.a.example/x')}, or</li>`],
    ['www.', undefined],
    ['(https://a.example).', `(${tag('https://a.example')}).`],
    [escapeMarkup(`"https://a.example"`), `&quot;${tag('https://a.example')}&quot;`],
    ["https://a.example/'onclick='hit()", tag('https://a.example/&#39;onclick=&#39;hit()', "https://a.example/'onclick='hit()")],
    ['<img src="https://a.example/p.png"> <a href="https://a.example">https://a.example</a>', undefined],
    [tag('https://a.example'), undefined],
  ])('turns addresses in %s into tags', (text, expected = text) => {
    expect(linkifyUrls(text, true)).toBe(expected);
  });

  it('writes line breaks unless told not to', () => {
    expect([linkifyUrls('a\r\nb\nc'), linkifyUrls('a\nb', true), linkifyUrls(null)]).toEqual(['a<br>b<br>c', 'a\nb', undefined]);
  });

  it('calls numbers that are written for callers from anywhere, and no other figures', () => {
    const link = '<a href="tel:+33465711000" dir="ltr">+33 4 65 71 10 00</a>';
    expect(linkifyPhones('Call +33 4 65 71 10 00, from 8 to 20.')).toBe(`Call ${link}, from 8 to 20.`);
    // Text within a link stays, so a second run changes nothing. "+5 %" is too short for PHONE,
    // the EAN has no plus sign, and the title is inside a tag.
    for (const text of [link, 'EAN 3760123000024, +5 %', '<b title="+33 4 65 71 10 00">Ann</b>'])
      expect(linkifyPhones(text)).toBe(text);
  });

  it('lists the addresses of a text', () => {
    expect(extractLinks('https://a.example&nbsp;and http://b.example/c.').links).toEqual([
      'https://a.example',
      'http://b.example/c',
    ]);
  });
});

// Tags don't count, while "&amp;" and a joined emoji count as one character each. In the first row
// "Hello " takes 6 of the 8 characters and "wo" the other 2, then the open tags are closed.
// "Hello" with a limit of 5 loses nothing and gets no dots.
it.each([
  ['<p>Hello <b>world</b> again</p>', 8, false, '<p>Hello <b>wo</b>...</p>'],
  ['<p>Hello</p><p></p>', 5, false, '<p>Hello</p><p></p>'],
  ['a &amp; b', 3, false, 'a &amp;...'],
  ['<ul><li>One</li><li>two <b>three</b></li></ul>', 2, true, '<ul><li>One</li><li>two...</li></ul>'],
  ['👩‍👩‍👧é!', 2, false, '👩‍👩‍👧é...'],
  ['<p>One<br>two <img src="x"> three</p>', 2, true, '<p>One<br>two...</p>'],
  ['no tags', 50, false, 'no tags'],
])('cuts %s after %i', (markup, count, byWords, expected) => {
  expect(truncateHtml(markup, count, { byWords })).toBe(expected);
});

it.each([
  ['a<BR>b', true],
  ['a <b>bold</b> word', true],
  ['<zux-icon name="x" />', true],
  ['1 < 2 and 3 > 2', false],
  ['a <b and c> d', false],
])('tells whether %s is markup', (text, expected) => {
  expect(looksLikeHtml(text)).toBe(expected);
});

it('is not held up by hostile texts', () => {
  const start = performance.now();
  // With 30,000 repeats, a pattern that scans the rest of the text from each position needs
  // hundreds of millions of steps. The time limit covers all 21 calls together.
  for (const part of ['<', '<b>', '<a ', ')', '(', '&', 'http://']) {
    const text = `https://a.example${part.repeat(30_000)}`;
    looksLikeHtml(text);
    linkifyUrls(text);
    truncateHtml(text, 50_000);
  }
  expect(performance.now() - start).toBeLessThan(10_000);
});

it.each([
  ['<p>Tom &amp; <b>Ann</b></p><script>1</script>', 'Tom & Ann'],
  ['<p>One.</p><div><p>Two<br>lines</p></div>\n<ul><li>a</li><li>b</li></ul>', 'One.\nTwo\nlines\na\nb'],
  // Browsers write lines of an editable text like this.
  ['For shelf 2<div>12 packs</div><div><br></div><div>Soon</div>', 'For shelf 2\n12 packs\n\nSoon'],
  ["R&D's <new> FAQ\n1 < 2", "R&D's <new> FAQ\n1 < 2"],
  ['<p>Caf&eacute;&nbsp;&#8211; &lt;b&gt; &amp;amp;</p>', 'Café – <b> &amp;'],
])('reads the words of %s', (markup, expected) => {
  expect(words(markup)).toBe(expected);
  // The purifier would drop "<new>" as an unknown tag, so this holds only because sanitizeMarkup
  // passes the markup through keepWords first.
  expect(words(sanitizeMarkup(markup))).toBe(expected);
});

it('changes the wrappers of embedded videos and back', () => {
  const text = '<p>a</p><span class="fr-video fr-dvb"><span>b</span></span>';
  const page = fixRichTextVideos(text);
  // The inner span is no direct child of the body, so it keeps its name in both directions.
  expect(page).toBe('<p>a</p><div class="fr-video fr-dvb"><span>b</span></div>');
  expect(fixRichTextVideos(page, false)).toBe(text);
});
