import { Pipe, type PipeTransform } from '@angular/core';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';

/** The words that people have written, in the user's language: `{{ campaign.title | storedText }}`. "FAQ" is no text key here. */
@Pipe({ name: 'storedText', pure: false })
export class StoredTextPipe implements PipeTransform {
  transform(text: string | null | undefined): string {
    return words(translateStoredText(text ?? ''));
  }
}
