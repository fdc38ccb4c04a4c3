/** Texts in templates: `{{ 'SAVE' | translate }}`, `{{ 'HELLO' | translate: { name } }}`. */
import { Pipe, type PipeTransform, inject } from '@angular/core';
import type { TextParams } from '@helpers/texts';
import { TranslateService } from './translate.service';

/** Not pure, as the text of a key changes with the language. */
@Pipe({ name: 'translate', pure: false })
export class TranslatePipe implements PipeTransform {
  private readonly translate = inject(TranslateService);
  private shown?: { key: string; params: unknown; version: number; text: string };

  /** The parameters are a record, or a text such as `{count: 3, name: 'Ann'}`. */
  transform(key: string, params?: TextParams | string | null): string {
    const version = this.translate.version();
    const { shown } = this;
    if (shown && shown.key === key && shown.params === params && shown.version === version) return shown.text;
    const text = this.translate.polyglot(key, readParams(params));
    this.shown = { key, params, version, text };
    return text;
  }
}

function readParams(params: TextParams | string | null | undefined): TextParams | undefined {
  if (typeof params !== 'string') return Array.isArray(params) ? undefined : (params ?? undefined);
  if (!params) return undefined;
  const quote = (_: string, single?: string, double?: string, name?: string): string => JSON.stringify(single ?? double ?? name);
  try {
    return JSON.parse(params.replace(/'([^']*)'|"([^"]*)"|([\w$]+)(?=\s*:)/g, quote)) as TextParams;
  } catch {
    throw new SyntaxError(`Wrong parameter in TranslatePipe. Expected a valid Object, received: ${params}`);
  }
}
