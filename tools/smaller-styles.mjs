import ts from 'typescript';

/** The texts of a template, without the values between them. */
const textsOf = (template) =>
  ts.isNoSubstitutionTemplateLiteral(template)
    ? [template]
    : [template.head, ...template.templateSpans.map(({ literal }) => literal)];

/**
 * Takes comments and indentation out of the styles of elements: out of what stands in a template of `css` in this source, and
 * out of nothing else. To the builder these are texts, so it leaves them.
 */
export function smallerStyles(source) {
  if (!source.includes('css`')) return source;
  const texts = [];
  const visit = (node) => {
    if (ts.isTaggedTemplateExpression(node) && node.tag.getText(file) === 'css') texts.push(...textsOf(node.template));
    ts.forEachChild(node, visit);
  };
  const file = ts.createSourceFile('source.ts', source, ts.ScriptTarget.Latest);
  visit(file);
  let [smaller, done] = ['', 0];
  for (const text of texts.sort((first, second) => first.pos - second.pos)) {
    // Without the signs that begin and end it: "`" or "}", and "`" or "${".
    const [start, end] = [text.getStart(file) + 1, text.end - (source[text.end - 1] === '{' ? 2 : 1)];
    smaller += source.slice(done, start) + withoutLayout(source.slice(start, end));
    done = end;
  }
  return smaller + source.slice(done);
}

const withoutLayout = (styles) =>
  styles
    .replace(/\/\*[^]*?\*\//g, '')
    .replace(/\s*\n\s*/g, '\n')
    .replace(/(?<=[;{}])\n/g, '')
    .replaceAll(' {', '{');
