/*
 * Shows the broadcast element in three phases: before it begins, while it runs and after its end.
 * The entries differ only in the parameters they hand to `view`, which adds the shared messages
 * and a frame. The messages appear only in the running example, since a broadcaster who isn't live
 * and a finished broadcast get no list of comments.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { type BroadcastParams, BroadcastType } from './broadcast-params';
import './zux-broadcast-chat';

const user = { _id: 'a', firstName: 'Victor', lastName: 'Rousseau' };
const messages = [
  { content: 'Good morning from Lyon!', timetoken: '1', author: { _id: 'b', firstName: 'Samir', lastName: 'Barbier' } },
  {
    content: 'Does the candle come without a scent?',
    timetoken: '2',
    author: { _id: 'c', firstName: 'Mei', lastName: 'Kerbrat' },
  },
];
/**
 * The element takes the full height of its parent, so the frame needs a fixed one. Its colour
 * shows through, as no example has a stream or a recording.
 */
const view = (broadcastParams: BroadcastParams) => html`
  <div style="height:36rem;width:23rem;background:#557">
    <zux-broadcast-chat .messages=${messages} .broadcastParams=${broadcastParams}></zux-broadcast-chat>
  </div>
`;
/**
 * `as const` keeps 'badge' a literal type instead of a string. It also makes the list readonly, so
 * it is spread into a new array below.
 */
const badges = [
  { actionType: 'badge', text: 'Live', color: 'danger' },
  { actionType: 'badge', text: '14', icon: 'eye', color: 'dark' },
] as const;

export default examples('zux-broadcast-chat', {
  'Before it begins': () =>
    view({
      broadcastType: BroadcastType.broadcaster,
      // Does nothing, but must be there: the button that closes is drawn only with a handler.
      closeHandler: () => undefined,
      broadcastStatus: { users: [user], text: 'Victor and 11 others are online' },
      footerAction: { text: 'Start live video', color: 'app-color', size: 'large', cssClass: 'expanded' },
    }),
  'While it runs': () =>
    view({ user, title: 'Victor Rousseau', broadcastType: BroadcastType.watcher, isLive: true, statusActions: [...badges] }),
  'After its end': () =>
    view({
      broadcastType: BroadcastType.broadcaster,
      finished: true,
      broadcastStatus: { users: [user], text: '1 person watched you' },
      shareOptions: {
        text: 'Share it for 24 hours only',
        shareButtons: [{ text: 'Delete' }, { text: 'Share', color: 'app-color' }],
      },
    }),
});
