/*
 * Draws real post cards and reads their shadow roots to check what a post shows, which taps open
 * it, and what is kept when it is drawn again. Before each test a `zux-app` is mounted that
 * answers for the session and the permissions, and afterwards everything mounted is taken away.
 * Most tests hand an entry to `cardOf`, either written by hand or built by `feedToCardEntry`. The
 * last one places its cards in a `zux-grid` itself, because what a reader has opened is remembered
 * per list.
 */
import { html } from 'lit';
import { registerElements } from '../../element-registry';
import '../../foundation/components/zux-app';
import type { HostBridge } from '@helpers/host-bridge';
import { mount, settled, unmountAll } from '../../testing/mount';
import type { CardEntry } from '../card-entry';
import { feedToCardEntry } from '../entries/feed-entry';
import './zux-card-feed';
import type { ZuxCardFeedComponent } from './zux-card-feed';

beforeEach(async () => {
  const app = await mount<HTMLElement & HostBridge>(html`
    <zux-app></zux-app>
  `);
  // The reader of these tests is `me`. The attendance line compares this id with that of the only
  // guest, so `guests('me')` has to use the same word.
  app.getSession = () => ({ userId: 'me' });
  app.getPermissions = () => ({ canCreateFeedNoValidation: true });
});
afterEach(unmountAll);

/**
 * Only the two modes named in the template are passed on. Another property given in `more` is
 * accepted by the type but never reaches the card.
 */
const cardOf = (entry: CardEntry, more: Partial<ZuxCardFeedComponent> = {}) =>
  mount<ZuxCardFeedComponent>(html`
    <zux-card-feed
      .entry=${entry}
      .modalMode=${more.modalMode ?? false}
      .previewMode=${more.previewMode ?? false}
    ></zux-card-feed>
  `);
/**
 * Line breaks and indents of the templates are reduced to single spaces. Text inside the shadow
 * roots of nested elements is not part of the result.
 */
const wordsOf = (card: ZuxCardFeedComponent): string => card.shadowRoot!.textContent.replace(/\s+/g, ' ').trim();

const post = {
  _id: 'post',
  user: { _id: 'ann', firstName: 'Ann', lastName: 'Noël' },
  description: 'Hello',
  startDate: '2030-01-01',
};
const guests = (...ids: string[]) => ({ join: ids.map((_id) => ({ _id, firstName: _id })) });

describe('A post', () => {
  it('that waits for its release says nothing but who wrote it', async () => {
    const waiting = feedToCardEntry({ ...post, validated: false, tags: ['window'] });
    // The action is added by hand, so the test also proves that buttons stay while the text and
    // the hashtags are held back.
    const card = await cardOf({ ...waiting, bottomActions: [{ text: 'Release', handler: () => undefined }] });
    expect(wordsOf(card)).toContain('Ann');
    expect(wordsOf(card)).toContain('Release');
    expect(wordsOf(card)).not.toMatch(/Hello|window/);
    // `post` has no `validated` field at all, so this also fixes that a missing value does not
    // count as waiting.
    expect(feedToCardEntry(post).showBottomActionsOnly).toBe(false);
  });

  it('shows markup in names, hashtags and answers as text', async () => {
    // Lower case and single spaces keep this string the same when words are collected, so it can
    // be counted below.
    const markup = '<img src=x onerror="window.hacked = true">';
    const chartConfig = { series: [{ name: '', data: [{ name: markup, y: 1 }] }] };
    const chart = { chartDefinition: { title: markup }, chartConfig, chartTotal: 1, chartBarTotal: 1 };
    const card = await cardOf({ heading: markup, tags: [markup], groups: [markup], ...chart });
    expect(card.shadowRoot!.querySelector('img')).toBeNull();
    // Splitting at five occurrences gives six pieces: the heading, the hashtag, the group, the
    // title of the chart and the name of its one bar.
    expect(wordsOf(card).split(markup)).toHaveLength(6);
  });

  it('is opened by a tap on it, not by one on its icons, which do nothing in a preview', async () => {
    const taps: string[] = [];
    const icons = [{ icon: 'heart', handler: () => taps.push('like') }];
    for (const previewMode of [false, true]) {
      const card = await cardOf({ description: 'Hello', icons }, { previewMode });
      card.addEventListener('outerClicked', () => taps.push('open'));
      // Among the icons only the heart has `aria-pressed`, so this finds its button. The tap must
      // not reach the card, in a preview either.
      card.shadowRoot!.querySelector<HTMLElement>('[aria-pressed]')!.click();
      card.shadowRoot!.querySelector<HTMLElement>('article')!.click();
    }
    // The first round gives `like` and `open`. The second, in preview, gives just `open`, from the
    // tap on the article.
    expect(taps).toEqual(['like', 'open', 'open']);
  });

  it('is opened by a tap on its picture, but not by one on the player of its sound', async () => {
    // Gives the carousel a loader that loads nothing, as the test needs just the area around it.
    registerElements({ 'zux-form-carousel': () => Promise.resolve() });
    const opened: string[] = [];
    // The address is the same in both rounds, so the different outcome can come from the media
    // type alone.
    for (const mediaType of ['photo', 'audio'] as const) {
      const card = await cardOf({ mediaSrc: ['sound.wav'], mediaType });
      card.addEventListener('outerClicked', () => opened.push(mediaType));
      card.shadowRoot!.querySelector<HTMLElement>('.media')!.click();
    }
    expect(opened).toEqual(['photo']);
  });

  // With nobody coming, the line still appears because 12 people are invited. The reader among
  // several guests gets the same text as anybody else.
  it.each([
    ['nobody yet', guests(), 12, 'ZUVEXAEVENTUSERSINVITE'],
    ['the reader', guests('me'), 12, 'ZUVEXAYOUAREGOING'],
    ['a colleague', guests('bob'), 12, 'ZUVEXAISGOING'],
    ['several', guests('bob', 'me', 'eve'), 12, 'ZUVEXAAREGOING'],
  ])('of an event tells who comes: %s', async (_, eventInfo, totalUserCount, text) => {
    const event = { _id: 'event', title: 'Opening', startDate: '2030-01-01', eventInfo, totalUserCount };
    const card = await cardOf(feedToCardEntry({ ...post, event }));
    const attendance = card.shadowRoot!.querySelector('.attendance')!;
    expect(attendance.textContent).toContain(text);
    // Three guests still give two faces, the limit set by `FACES` in the event summary.
    expect(attendance.querySelectorAll('zux-avatar')).toHaveLength(Math.min(eventInfo.join.length, 2));
    expect(card.shadowRoot!.querySelectorAll('.event-action-container > *')).toHaveLength(3);
  });

  it('has its whole text still open when the reader comes back to it', async () => {
    const description = 'word '.repeat(40);
    // Without a list around them, each card would keep its opened parts under itself, and the
    // second card would start closed.
    const list = document.body.appendChild(document.createElement('zux-grid'));
    // Both cards have the same record id, which ties the new one to what was opened in the old
    // one. The text has 200 characters, enough to be cut.
    const newCard = () =>
      Object.assign(document.createElement('zux-card-feed') as ZuxCardFeedComponent, {
        entry: { recordId: 'post', description },
      });
    list.append(newCard());
    const openText = async (): Promise<boolean> => {
      const card = list.querySelector('zux-card-feed')!;
      await settled(card);
      return !(card.shadowRoot!.querySelector('zux-truncate') as unknown as { collapsed: boolean }).collapsed;
    };
    expect(await openText()).toBe(false);
    const truncated = list.querySelector('zux-card-feed')!.shadowRoot!.querySelector('zux-truncate')!;
    truncated.shadowRoot!.querySelector<HTMLElement>('.more-button')!.click();
    // The list removes cards that are out of sight, and draws new ones later.
    list.querySelector('zux-card-feed')!.replaceWith(newCard());
    expect(await openText()).toBe(true);
    // The list was put into the page by hand and not through `mount`, so the test takes it out
    // itself.
    list.remove();
  });
});
