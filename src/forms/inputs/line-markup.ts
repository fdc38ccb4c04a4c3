/** Markup that makes lines. What was typed into a plain box has line breaks instead. */
export const HAS_LINES = /<(p|div|br|ul|ol|li|h\d|table|blockquote|pre)\b/i;
