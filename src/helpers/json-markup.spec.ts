/*
 * Checks the highlighted markup by its classes and escaped text, mostly without comparing the
 * whole string.
 */
import { jsonToHighlightedHtml } from './json-markup';

describe('JSON for people', () => {
  it('marks each value by its kind and runs nothing', () => {
    const markup = jsonToHighlightedHtml('{"a": [1.5, true, null, "<b>: 2"]}');
    expect(markup.match(/class="\w+">[^<]*/g)).toEqual([
      'class="key">"a":',
      'class="number">1.5',
      'class="boolean">true',
      'class="null">null',
      'class="string">"&lt;b&gt;: 2"',
    ]);
    // The bare text fails to parse, so it is quoted as one JSON string.
    expect([jsonToHighlightedHtml(null), jsonToHighlightedHtml('a < b')]).toEqual(['', '<span class="string">"a &lt; b"</span>']);
  });
});
