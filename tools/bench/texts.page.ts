/*
 * Measures how long translating a form of 300 texts blocks the page, and how many requests run at
 * once. `translate` shows a panel, runs a `TextTranslator` whose requests go to the local `post`,
 * writes the answers into the records and hands these to the panel. `post` keeps its counts in the
 * module, so `mostAtOnce` has a figure only after a translation.
 */
import '@angular/compiler';
import { Injector, runInInjectionContext } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import '@forms/creator/translation/zux-form-creator-translate';
import type { FormDefinition } from '@models/form-definition/definition';
import { Observable } from 'rxjs';
import { FormTexts } from '../../src/features/form-creator/translations/form-texts';
import { TextTranslator } from '../../src/features/form-creator/translations/text-translator';
import { nextFrame } from './next-frame';
import type { Works } from './page';

registerElements({ 'zux-ag-grid': () => import('@grid/table/zux-ag-grid') });
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
/**
 * `most` is not reset between runs, so it holds the peak of all translations since the page was
 * loaded.
 */
let [running, most] = [0, 0];

/** A form of 100 questions, each with a title and two options: 300 texts. */
const form = (): FormDefinition => ({
  _id: 'form',
  baseLanguage: 'en',
  slides: [
    {
      _id: 'page',
      items: Array.from({ length: 100 }, (_, index) => ({
        name: `q${index}`,
        title: `Question ${index}`,
        type: FormFieldType.selectbuttons,
        values: [`Yes ${index}`, `No ${index}`],
        opValues: [[`Yes ${index}`, `No ${index}`]],
      })),
    },
  ],
});

const post = ({ body }: { body: { query: string } }) =>
  new Observable<string>((observer) => {
    // Runs on subscription, not when `post` is called, and counts the new request too: with 7
    // under way, the peak becomes at least 8.
    most = Math.max(most, ++running);
    setTimeout(() => {
      // Comes before the answer, so that a request started in response to it is not counted
      // together with this finished one.
      running--;
      observer.next(`FR ${body.query}`);
      observer.complete();
    }, 5);
  });

export const works: Works = {
  /** Translates the form, and answers the milliseconds of the longest time in which the page could not react. */
  async translate() {
    const panel = Object.assign(document.createElement('zux-form-creator-translate'), {
      baseLanguage: 'en',
      selectedLanguages: ['fr'],
      allLanguages: ['en', 'fr'],
    });
    panel.style.height = '800px';
    root.replaceChildren(panel);
    const [texts, draft] = [new FormTexts(), form()];
    panel.translations = texts.close(form());
    await nextFrame();
    // Gives the panel time to render the untranslated texts before long tasks are observed.
    await new Promise((resolve) => setTimeout(resolve, 1000));

    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      // The browser reports only tasks longer than 50 ms, so an answer of 0 means that there was
      // none.
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: 'longtask' });
    const injector = Injector.create({ providers: [{ provide: RequestService, useValue: { post } }] });
    // The translator is created within the injection context, so that what it injects comes from
    // the injector above.
    const translator = runInInjectionContext(injector, () => new TextTranslator());
    const records = texts.close(draft);
    const { changes } = await translator.translateAll({ records, from: 'en', languages: ['fr'] });
    for (const { record, texts: added } of changes) Object.assign(record, added);
    // The records were changed in place; a new array lets the panel notice that its property has
    // another value.
    panel.translations = [...records];
    // Keeps observing while the panel renders the translations, as that work counts, too.
    await new Promise((resolve) => setTimeout(resolve, 1000));
    observer.disconnect();
    // 100 questions with one title and two options each, in one language. Fewer changes would make
    // the page seem quicker than it is.
    if (changes.length !== 300) throw new Error(`${changes.length} texts were translated`);
    return longest;
  },
  mostAtOnce: () => most,
};
