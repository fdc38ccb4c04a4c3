/** Finds a key with its colon, a text, or a word or number outside texts. */
const TOKEN = /("(?:\\.|[^"\\])*")(\s*:)?|\b(true|false)\b|\b(null)\b|-?\b\d+(?:\.\d+)?(?:[eE][+-]?\d+)?\b/g;

/** JSON for people to read: indented, with each kind of value in a span of its own class. A text that is no JSON stays as it is. */
export function jsonToHighlightedHtml(json: unknown): string {
  if (json === null || json === undefined || json === '') return '';
  const text = JSON.stringify(parse(json), null, 4);
  const escaped = text.replace(/[&<>]/g, (character) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;' })[character] ?? character);
  return escaped.replace(TOKEN, (token, quoted?: string, colon?: string, boolean?: string, nothing?: string) => {
    const kind = quoted ? (colon ? 'key' : 'string') : boolean ? 'boolean' : nothing ? 'null' : 'number';
    return `<span class="${kind}">${token}</span>`;
  });
}

function parse(json: unknown): unknown {
  if (typeof json !== 'string') return json;
  try {
    return JSON.parse(json);
  } catch {
    return json;
  }
}
