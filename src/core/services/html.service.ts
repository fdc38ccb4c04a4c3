/** Turns formatted texts into a few plain words, for notifications and shared posts. */
import { Injectable, inject } from '@angular/core';
import { escapeMarkup } from '@helpers/markup';
import { words } from '@helpers/words';
import { TranslateService } from './translate.service';

/** The longest text, in characters, that phones show. */
const LONGEST = 100;

export interface SanitizedText {
  /** The text with "%Image%" and "%Video%" in the place of pictures and videos. */
  base: string;
  /** The same text with the translated words in their place. */
  cleaned: string;
}

@Injectable({ providedIn: 'root' })
export class HtmlService {
  private readonly translate = inject(TranslateService);

  encode = async (text: string): Promise<string> => escapeMarkup(text);
  decode = async (text: string): Promise<string> =>
    new DOMParser().parseFromString(escapeMarkup(text).replaceAll('&amp;', '&'), 'text/html').body.textContent;

  async sanitizeDescription<Text>(text: Text, full = false): Promise<SanitizedText> {
    if (typeof text !== 'string') return { base: text as string, cleaned: text as string };
    const { body } = new DOMParser().parseFromString(text, 'text/html');
    for (const film of body.querySelectorAll('video, span.fr-video, div.fr-video, iframe')) film.replaceWith('%Video%');
    for (const picture of body.querySelectorAll('img')) picture.replaceWith('%Image%');
    const found = words(body.innerHTML).replace(/\s+/g, ' ').trim();
    const base = full || found.length <= LONGEST ? found : found.slice(0, LONGEST);
    const cleaned = base
      .replaceAll('%Image%', `${this.translate.get('IMAGE')} `)
      .replaceAll('%Video%', `${this.translate.get('VIDEO')} `);
    return { base, cleaned: cleaned.trimEnd() };
  }
}
