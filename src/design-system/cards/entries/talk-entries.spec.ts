/*
 * Checks how posts, comments, chats, questions and photos become the data of cards, and how
 * mentions and the names of roles are resolved. Most tests call a converter and compare the plain
 * object it returns; nothing is drawn except where markup itself matters. Before each test a
 * `zux-app` is mounted and its session, permissions and extra data are replaced, and the helpers
 * read these through the host bridge. Expected words in capitals, such as 'USERDEACTIVATED', are
 * translation keys, which come back untranslated here.
 */
import '../../foundation/components/zux-app';
import { addToDate } from '@helpers/dates';
import type { HostBridge, HostRequest } from '@helpers/host-bridge';
import { typedMarkdownToMarkup } from '@helpers/markdown';
import { sanitizeMarkup } from '@helpers/markup';
import { mount, unmountAll } from '../../testing/mount';
import { html, render } from 'lit';
import { type ChannelRecord, toChannelCardConfig } from './channel-entry';
import { type CommentRecord, toCommentCardConfig } from './comment-entry';
import { type PostRecord, feedToCardEntry } from './feed-entry';
import { toMediaCardConfig } from './media-entry';
import { replaceMentions, stripMentionTags } from './mentions';
import { questionToCardEntry } from './question-entry';
import { groupTitles, roleTitle, teamGroupsByIds } from './session-titles';

/**
 * Filled by the replaced `getAsyncExtraData` and not emptied between tests, so a test should take
 * out what it caused.
 */
const requests: HostRequest[] = [];
/**
 * The host reads this variable at each call, so a test can assign new permissions halfway through.
 */
let permissions = {};

beforeEach(async () => {
  permissions = {};
  const app = await mount<HTMLElement & HostBridge>(html`
    <zux-app></zux-app>
  `);
  // The id 'r1' is both a role and a group, which lets the tests tell teams from the groups of
  // roles. 'south' has no title, so that its id has to serve as its name.
  app.getSession = () => ({
    userId: 'me',
    user: me,
    allRoles: [{ _id: 'r1', roleType: 'SELLER', title: 'Paris' }],
    allGroups: [{ _id: 'r1', roleType: 'SELLER' }, { _id: 'north', title: 'North' }, { _id: 'south' }],
  });
  app.getPermissions = () => permissions;
  // `push` returns the new length, which is at least 1, so the promise resolves to 'translated'.
  app.getAsyncExtraData = (request) => Promise.resolve(requests.push(request) && 'translated');
});
afterEach(unmountAll);

/**
 * The odd capitals are deliberate input: a full name is expected as 'Ann Lee', while the sender in
 * a team chat stays 'ANN'.
 */
const ann = { _id: 'ann', firstName: 'ANN', lastName: 'lee' };
const bob = { _id: 'bob', firstName: 'Bob', lastName: 'Ray' };
/**
 * `getSession` reads this when it is called, after the whole module has run, so it may be declared
 * below `beforeEach`.
 */
const me = { _id: 'me', firstName: 'Me', lastName: 'Self' };

describe('mentions', () => {
  const mentions = [
    { content: '@Ann', id: 'ann' },
    { content: '@Anna (x)', user: { _id: 'anna' } },
    { content: '@nobody' },
    { content: '@İpek Öz', id: 'ipek' },
  ];
  // Collects the ids of the mention tags in the order of the text.
  const ids = (text: string): string[] => [...text.matchAll(/data-id="([^"]*)"/g)].map(([, id]) => id);

  // Capitals do not matter, and the longer name wins over the shorter one inside it. A name in
  // quotes stays plain text. In a text that already has a mention tag, no further names are
  // marked, hence 'old' alone.
  it.each([
    ['@ANNA (x) and @ann, @nobody', ['anna', 'ann']],
    ['Hi @İpek Öz!', ['ipek']],
    ['mail "@Ann"', []],
    ['<zux-mention-tag data-id="old">@Old</zux-mention-tag> @Ann', ['old']],
  ])('lead from %s to the right people', (text, expected) => {
    expect(ids(replaceMentions(text, mentions))).toEqual(expected);
  });

  it('leave a text as it is where they are none', () => {
    // The cast lets malformed mentions past the type check: a content or an id that is a number,
    // and a null in the list.
    const wrong = [{ content: 5, id: 'ann' }, { content: '@Ann', id: 5 }, null] as unknown as typeof mentions;
    expect(replaceMentions('Hi @Ann', wrong)).toBe('Hi @Ann');
  });

  it('show a name as it is, whatever it holds', () => {
    // The name and the id contain characters that would end an attribute or open an element if
    // they were written into markup unescaped.
    const name = '@"><img src=x onerror=alert(1)> & Co';
    const marked = replaceMentions(`Ask ${name}`, [{ content: name, id: '"><script>' }]);
    const box = document.createElement('div');
    // The marked text goes through Markdown and then sanitizing before it is drawn, so the check
    // covers all three steps together.
    box.innerHTML = sanitizeMarkup(typedMarkdownToMarkup(marked));
    expect(box.textContent).toBe(`Ask ${name}`);
    expect(box.querySelector('img, script')).toBeNull();
    // Stripping the tags undoes the marking and gives back the text as typed.
    expect(stripMentionTags(replaceMentions('Hi @Ann!', mentions))).toBe('Hi @Ann!');
  });
});

it('names roles and groups by what the session knows', () => {
  // An id is looked up in the session, a role without an id uses its own fields, and an unknown id
  // gives an empty text.
  expect([roleTitle('r1'), roleTitle({ roleType: 'BOSS' }), roleTitle('gone')]).toEqual(['SELLER - Paris', 'BOSS', '']);
  // The order of the ids is kept, not that of the session's list, and unknown ids are dropped.
  expect(groupTitles(['south', 'gone', 'north'])).toEqual(['south', 'North']);
  expect(teamGroupsByIds(['r1', 'north']).map(({ _id }) => _id)).toEqual(['north']);
});

describe('a post', () => {
  const badges = (post: PostRecord) => feedToCardEntry(post).mediaBadges?.map(({ text }) => text);

  it('says to its author and to those who release it that it waits', () => {
    // The author sees both badges: the id marks the post as not yet sent, and `validated` is
    // false. For the same state in somebody else's post, the next lines expect no badge until the
    // permission is given.
    expect(badges({ _id: 'offline_1', userRef: 'me', validated: false })).toEqual(['PENDINGOFFLINE', 'PENDINGVALIDATION']);
    expect(badges({ _id: 'a', userRef: 'you', validated: false })).toEqual([]);
    permissions = { canCreateFeedNoValidation: true };
    expect(badges({ _id: 'a', userRef: 'you', validated: false })).toEqual(['PENDINGVALIDATION']);
  });

  const poll = { pollTitle: 'Which day?', pollQuestion1: 'Monday', pollQuestion2: 'Friday' };
  const survey = { _id: 'a', validated: true, pollIsLong: true, poll: { title: 'Survey' } };
  // The last column is the pair of `description` and `pollTitle`. It shows which of the two fields
  // carries the title of a poll in each state.
  it.each<[string, PostRecord, boolean, (string | undefined)[]]>([
    ['a poll to answer', { _id: 'a', validated: true, ...poll }, false, ['Which day?', undefined]],
    ['a draft with a poll', { _id: 'draft', ...poll }, false, ['', 'Which day?']],
    ['a long poll in the list', survey, false, ['Survey', 'Survey']],
    ['an opened long poll', survey, true, ['Survey', undefined]],
  ])('tells %s', (_name, post, isOpened, expected) => {
    const { description, pollTitle } = feedToCardEntry(post, null, isOpened);
    expect([description, pollTitle]).toEqual(expected);
  });

  it('is scheduled until its moment has come, also in another time zone', () => {
    // The offset is larger than the half hour. At 12:00 UTC the start is 12:30 UTC, written as
    // 07:30-05:00; code that ignored the offset would read 07:30, take the moment for past and
    // miss 'SCHEDULED'.
    const soon = addToDate(new Date(), 'minute', 30);
    // The same moment, written by a clock that is five hours behind.
    const behind = new Date(soon.getTime() - 5 * 3_600_000).toISOString().replace('Z', '-05:00');
    const broadcast = { bambuserPayload: { type: 'live' } };
    const entry = feedToCardEntry({ postType: 'schedule', startDate: behind, broadcast });
    expect(entry.subheadings).toEqual(['SCHEDULED']);
    expect(entry.mediaBadges?.[0].tags?.map(({ text }) => text)).toEqual(['LIVE2']);
  });

  it('offers the translation of its own words alone', async () => {
    const foreign = { enableTranslation: true, userLanguage: 'fr', validated: true };
    const entry = feedToCardEntry({ ...foreign, description: 'Bonjour' });
    expect(await entry.translationCallback?.()).toBe('translated');
    // `pop` checks the request and also removes it from the shared list.
    expect(requests.pop()).toEqual({ type: 'translate-text', params: { text: 'Bonjour', userLanguage: 'fr' } });
    // Posts in 'en' or 'us' get no offer to translate, and neither does a poll without a
    // description or a text of 5000 characters.
    const english = ['en', 'us'].map((userLanguage) => ({ description: 'Hi', userLanguage }));
    for (const post of [poll, { description: 'x'.repeat(5000) }, ...english]) {
      expect(feedToCardEntry({ ...foreign, ...post }).translationCallback).toBeUndefined();
    }
  });

  it('has the film beside its photos among the documents', () => {
    // The photo stays the medium of the card, and the film moves to the documents under
    // `_downloadURL`.
    const { mediaSrc, documents } = feedToCardEntry({ photosSrc: ['a.jpg'], videoSrc: 'b.webm' } as object);
    expect([mediaSrc, documents]).toMatchObject([['a.jpg'], [{ _downloadURL: 'b.webm' }]]);
  });

  it('tells the page that its attachment was tapped, from where it was drawn', () => {
    const told: unknown[] = [];
    const host = document.createElement('div');
    // The listener sits on the host, so an event sent from elsewhere in the page would not be
    // recorded.
    host.addEventListener('_globalEvent', (event) => told.push((event as CustomEvent).detail));
    // An empty document is enough to give both cards their attachment icon. The same record serves
    // as post and as question; only the post asks to scroll to the comments.
    const post = { _id: 'a', document: {} };
    feedToCardEntry(post, host).mediaIcons?.[0].handler?.(new Event('click'));
    questionToCardEntry(post, host).mediaIcons?.[0].handler?.(new Event('click'));
    expect(told).toEqual([
      { type: 'feed-dialog', eventTarget: 'app-feeds', params: { feed: post, scrollToCommentOnOpen: true } },
      { type: 'question-dialog', eventTarget: 'app-questions', params: { feed: post } },
    ]);
  });
});

// Each row holds the comment, its expected subheadings and whether it counts as media alone. That
// flag is true only for a picture without text, of which just the first source is shown. Entities
// in stored text come out as plain characters.
it.each<[CommentRecord, unknown[], boolean]>([
  [{ text: 'Fine', mediaSrc: ['a.jpg'] }, ['Fine', 'a.jpg'], false],
  [{ text: '', mediaSrc: ['a.jpg', 'b.jpg'] }, ['a.jpg'], true],
  [{ text: null, mediaSrc: null }, [], false],
  [{ text: 'If stock&lt;min &amp; late' }, ['If stock<min & late'], false],
])('a comment %o shows %o', (comment, subheadings, isCommentMedia) => {
  expect(toCommentCardConfig(comment)).toMatchObject({ subheadings, isCommentMedia });
});

it.each([
  ['a colleague', { userRef: 'ann', user: ann }, 'Ann Lee'],
  ['somebody who has left', { userRef: 'gone' }, 'USERDEACTIVATED'],
  ['the user, before it is sent', { userRef: 'me' }, 'Me Self'],
])('what was written by %s says so', (_, written, name) =>
  expect([feedToCardEntry(written), toCommentCardConfig(written)].map(({ heading }) => heading)).toEqual([name, name]),
);

describe('a chat', () => {
  // A subheading may be a Lit template, so it is drawn into a loose element to read its text.
  const words = (value: unknown): string => {
    const box = document.createElement('div');
    render(value, box);
    return box.textContent?.trim() ?? '';
  };
  // Turns a chat into one line: the heading, then each prefix as its text or as '(icon colour)',
  // then the message. The last trim removes the space left by an empty message.
  const told = (channel: ChannelRecord, isTeam?: boolean): string => {
    const { heading, subheadingPrefixes, subheadings } = toChannelCardConfig(channel, isTeam);
    const signs = subheadingPrefixes?.map(({ icon, color, text }) => text ?? `(${icon} ${color})`) ?? [];
    return [`${heading as string}:`, ...signs, words(subheadings?.[0])].join(' ').trim();
  };
  const users = [me, ann, bob];

  // A single tick stands for a message not yet passed on, and the double tick changes colour once
  // there is receipt information. With `lastMessageAlternate` no ticks appear. A duration of 65.4
  // seconds is told as 01:05, and a photo ending in .gif as a GIF. Typing counts for those marked
  // true who are among the users, so 'gone' is ignored. The last row makes sure that null lists do
  // not throw.
  it.each<[string, ChannelRecord, boolean?]>([
    ['Ann Lee: (double-tick stable) Hi', { others: [ann], lastMessage: 'Hi' }],
    ['Ann Lee: (double-tick app-color) Hi', { others: [ann], lastMessage: 'Hi', options: { messageRecievedInfo: [{}] } }],
    ['Ann Lee: (tick stable) Hi', { others: [ann], lastMessage: 'Hi', options: { sentButNotPropagated: true } }],
    ['Ann Lee - Bob Ray: (double-tick app-color)', { users: [ann, bob] }],
    ['Team: ANN: Hi', { name: 'Team', users, lastMessage: 'Hi', lastMessageSenderId: 'ann', lastMessageAlternate: true }, true],
    [
      'Ann Lee: (microphone app-color) 01:05',
      { others: [ann], lastMessageAlternate: true, lastMessageExtraParams: { type: 'audio', duration: 65.4 } },
    ],
    [
      'Ann Lee: (gif app-color) GIF',
      { others: [ann], lastMessageAlternate: true, lastMessageExtraParams: { type: 'photo', mediaSrc: 'https://a/b.gif' } },
    ],
    ['Team: ISTYPINGUSER', { name: 'Team', users, chatStatus: { typing: { ann: true, bob: false, gone: true } } }, true],
    [':', { users: null, others: null, lastMessageExtraParams: null, lastMessageAlternate: true }],
  ])('is told as "%s"', (expected, channel, isTeam) => {
    expect(told(channel, isTeam)).toBe(expected);
  });
});

// `multiIndex` starts at 0 but is shown from 1, and it picks the address from the list separated
// by commas. In the first row the title of the photo is the headline; in fullscreen the form's
// title takes that place and the field's title moves below it.
it.each([
  [
    { type: 'multiphotos', multiIndex: 0, title: 'window', value: 'https://a/1.jpg,https://a/2.jpg' },
    'default',
    'Window - 1',
    '',
  ],
  [{ fieldTitle: 'shelf', missiondescription: { title: 'audit' }, value: 'https://a/1.jpg' }, 'fullscreen', 'Audit', 'Shelf'],
] as const)('a photo %o in the mode %s is headed "%s"', (photo, mode, headline, subheading) => {
  expect(toMediaCardConfig(photo, null, 'photos', mode)).toMatchObject({ src: 'https://a/1.jpg', headline, subheading });
});
