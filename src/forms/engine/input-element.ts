/**
 * Draws an input whose tag is only known at run time. It sets only properties that have changed. The value is compared with
 * the one that the input has now, because a hook of the field may have changed it back.
 */
import { noChange } from 'lit';
import { Directive, directive } from 'lit/directive.js';
import type { Properties } from './field-elements';

type Input = HTMLElement & Properties;

class InputElement extends Directive {
  private input?: Input;
  private given: Properties = {};

  render(tag: string, properties: Properties, attributes: Record<string, string>, onCreated: (input: HTMLElement) => void) {
    const isNew = this.input?.localName !== tag;
    if (isNew) {
      this.input = document.createElement(tag) as Input;
      this.given = {};
      for (const [name, value] of Object.entries(attributes)) this.input.setAttribute(name, value);
    }
    const input = this.input as Input;
    for (const name of new Set([...Object.keys(this.given), ...Object.keys(properties)])) {
      const value = properties[name];
      const held = name === 'value' ? input[name] : this.given[name];
      if (value !== held) (input as Properties)[name] = value;
    }
    this.given = properties;
    if (!isNew) return noChange;
    onCreated(input);
    return input;
  }
}

export const inputElement = directive(InputElement);
