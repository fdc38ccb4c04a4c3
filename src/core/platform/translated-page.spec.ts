/*
 * Checks that an Angular page still shows its current data after a browser has put elements in the
 * place of its text nodes. A small component offers an interpolation, a condition and a list; the
 * test translates its texts, changes its signals and compares what can be read. It runs once for
 * each way of replacing.
 */
import { Component, RendererFactory2, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { outliveTranslation } from './translated-page';

@Component({
  selector: 'counted-likes',
  template: `
    {{ count() }} likes
    @if (isMine()) {
      and mine
    }
    @for (name of names(); track name) {
      {{ name }}
    }
  `,
})
class CountedLikesComponent {
  readonly count = signal(1);
  readonly isMine = signal(true);
  readonly names = signal(['Ada', 'Bea', 'Cleo']);
}

/** What browsers do: some replace the text at once, some put the element before it and remove it then. */
const TRANSLATIONS: Record<string, (text: Text, element: Element) => void> = {
  'replaces texts': (text, element) => text.replaceWith(element),
  'removes texts': (text, element) => {
    text.before(element);
    text.remove();
  },
};

it.each(Object.entries(TRANSLATIONS))('A page stays true while a browser that %s translates it', async (_name, replace) => {
  outliveTranslation(TestBed.inject(RendererFactory2));
  const fixture = TestBed.createComponent(CountedLikesComponent);
  const likes = fixture.componentInstance;
  const page = fixture.nativeElement as HTMLElement;
  const shown = async () => {
    await fixture.whenStable();
    // Translating turns the text into capitals, so lower case makes "1 LIKES" and "1 likes"
    // compare alike.
    return page.textContent.replace(/\s+/g, ' ').trim().toLowerCase();
  };
  const translate = () => {
    // `childNodes` is live and changes with each replacement, so the loop runs over a copy.
    for (const text of [...page.childNodes].filter((node) => node instanceof Text)) {
      const element = document.createElement('font');
      element.textContent = text.data.toUpperCase();
      replace(text, element);
    }
  };
  await fixture.whenStable();
  translate();
  expect(await shown()).toBe('1 likes and mine ada bea cleo');

  likes.count.set(2);
  // One step moves Cleo and Ada, removes Bea and adds Dora, all around translated texts.
  likes.names.set(['Cleo', 'Dora', 'Ada']);
  expect(await shown()).toBe('2 likes and mine cleo dora ada');
  translate();
  likes.isMine.set(false);
  likes.names.set(['Dora']);
  expect(await shown()).toBe('2 likes dora');
});
