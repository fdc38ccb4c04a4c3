/*
 * Checks which tags each converter keeps and which it escapes.
 */
import { markdownToMarkup, typedMarkdownToMarkup } from './markdown';

// Typed text has its ampersands escaped too, so `&lt;` shows as typed.
it('takes tags for markup in rich texts only', () => {
  const text = '**So** <i>far</i> &lt;b&gt;\n<img src=x>';
  expect(markdownToMarkup(text)).toBe('<p><strong>So</strong> <i>far</i> &lt;b&gt;<br><img src=x></p>');
  expect(typedMarkdownToMarkup(text)).toBe(
    '<p><strong>So</strong> &lt;i&gt;far&lt;/i&gt; &amp;lt;b&amp;gt;<br>&lt;img src=x&gt;</p>',
  );
});

// Unlike `<i>` above, the mention tag passes unescaped.
it('keeps mentions, and leaves bare addresses to those who make links', () => {
  const text = 'Ask <zux-mention-tag data-id="1">@Mia</zux-mention-tag>: https://a.example';
  expect(typedMarkdownToMarkup(text)).toBe(`<p>${text}</p>`);
});
