/** The examples of an element: the workshop shows them, the element's spec mounts them. */
import { TemplateResult } from 'lit';

export interface Examples {
  tag: string;
  templates: Record<string, () => TemplateResult | TemplateResult[]>;
}

/** To be used in `zux-tag.examples.ts` as `export default examples('zux-tag', { 'With a long text': () => html`…` })`. */
export const examples = (tag: string, templates: Examples['templates']): Examples => ({ tag, templates });
