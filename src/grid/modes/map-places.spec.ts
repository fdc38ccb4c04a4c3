/*
 * Checks how records become markers on a map and how the map reacts to its cards. The first test
 * calls the plain functions with small lists: it goes from records to markers, and from markers to
 * the middle and zoom of the view. The other two mount the real element and look into its shadow
 * root, once for taps and once for scrolling on the phone. All of them start from the same three
 * stores, of which the middle one has no place.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { chosenField } from './field-choosers';
import { markersOf, viewOf } from './map-places';
import './zux-grid-map';
import type { ZuxGridMapComponent } from './zux-grid-map';

/**
 * A function, so that each use gets fresh records. Positions are longitude first, then latitude.
 */
const stores = () => [
  { _id: 'a', title: 'Lyon', _geoloc: [4.8, 45.7] },
  { _id: 'b', title: 'Unknown' },
  { _id: 'c', title: 'Paris', _geoloc: [2.3, 48.8] },
];

describe('places of a list', () => {
  it('are those of the records, or of an answer', () => {
    const chosen = (...args: Parameters<typeof markersOf>): unknown =>
      markersOf(...args).map(({ _id, selected }) => [_id, selected]);
    // Without a chosen id, the record at index 0 is selected. With 'c', which is in the list, only
    // that one is.
    expect(chosen(stores())).toEqual([
      ['a', true],
      ['c', false],
    ]);
    expect(chosen(stores(), '', 'c')).toEqual([
      ['a', false],
      ['c', true],
    ]);
    // The position now lies at `site.value._geoloc`. For 'b' it is undefined there, so two markers
    // remain.
    const answers = stores().map(({ _id, _geoloc }) => ({ _id, site: { value: { _geoloc } } }));
    expect(markersOf(answers, 'site.value')).toMatchObject([{ longitude: 4.8 }, { longitude: 2.3 }]);
    const fields = [
      { name: 'text', type: 'text' },
      { name: 'site', type: 'address' },
    ];
    expect(chosenField({ campaignFields: fields } as never, 'mapGeolocField')).toBe('site');
    // The span is the larger of 2.5 degrees of longitude and 3.1 × 2.5 = 7.75 for latitude. So the
    // zoom is log2(600 × 360 / (512 × 7.75)) − 0.5, about 5.27. With 0 digits, `closeTo` accepts a
    // difference below 0.5.
    expect(viewOf(markersOf(stores()), 600)).toMatchObject({ longitude: 3.55, latitude: 47.25, zoom: expect.closeTo(5.3, 0) });
  });

  it('are shown by the first tap on a card, and its record opens with the second; one without a place opens at once', async () => {
    const opened: string[] = [];
    const element = await mount<ZuxGridMapComponent>(html`
      <zux-grid-map
        .items=${stores()}
        .renderCard=${({ title }: { title?: string }) => html`
          ${title}
        `}
        @opened=${({ detail }: CustomEvent<{ _id: string }>) => opened.push(detail._id)}
      ></zux-grid-map>
    `);
    // Looks the cards up anew each time, as a tap makes the element render again.
    const cards = (): HTMLElement[] => [...(element.shadowRoot?.querySelectorAll<HTMLElement>('.place') ?? [])];
    const tap = async (index: number): Promise<string[]> => {
      cards()[index].click();
      await settled(element);
      // A copy, so that later taps don't change a result that was already returned.
      return [...opened];
    };
    expect(await tap(2)).toEqual([]);
    expect(cards().map((card) => card.classList.contains('chosen'))).toEqual([false, false, true]);
    expect(await tap(2)).toEqual(['c']);
    expect(await tap(1)).toEqual(['c', 'b']);
    unmountAll();
  });

  it('are shown on the phone when a finger moves to their card', async () => {
    const element = await mount<ZuxGridMapComponent>(
      html`
        <zux-grid-map .items=${stores()} .renderCard=${() => html``}></zux-grid-map>
      `,
      'mobile',
    );
    const card = element.shadowRoot!.querySelectorAll('.place')[2];
    // Scrolling stands in for the finger. The class follows some time later, hence the wait.
    card.scrollIntoView({ inline: 'start' });
    await vi.waitFor(() => expect(card.classList).toContain('chosen'));
    unmountAll();
  });
});
