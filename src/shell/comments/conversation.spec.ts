/*
 * Checks that Conversation loses nothing a user has written when a tab changes, a sending fails or
 * an upload breaks off. The function begin builds a conversation over plain objects that play the
 * list, the composer and the store of kept work. The tests then call its public methods and look
 * at what reached save, what stands in the composer and what is kept.
 */
import { provideHttpClient } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { DialogService } from '@core/ui/dialog.service';
import { ChatMessageType } from '@helpers/chat-media';
import type { Comment } from '@models/comment.model';
import type { AppGridComponent } from '../lists/app-grid.component';
import { KeptWork } from '../pages/kept-work';
import { UtilsService } from '../utils/utils.service';
import { Conversation } from './conversation';
import { AppInputBarComponent } from './input-bar.component';
import { Writing } from './thread';

/**
 * The one comment that the list can find by its id, which makes it the parent in the test of
 * replies.
 */
const asked = { _id: 'asked', text: 'Who has the key?' } as Comment;

/** A conversation with one comment. `save` answers what happens to what is sent. */
function begin(save: () => Promise<unknown>) {
  const sent: unknown[] = [];
  const kept = signal<unknown>(undefined);
  const composer = {
    text: '',
    updateValueAndFocus: async (text: string) => void (composer.text = text),
    focusInputField: () => {},
    withSince: AppInputBarComponent.prototype.withSince,
  };
  const list = { getById: (id: string) => (id === asked._id ? asked : undefined), insert: () => {}, insertAfter: () => {} };
  const place = {
    find: async () => undefined,
    keep: async (work: unknown) => kept.set(work),
    forget: async () => kept.set(undefined),
  };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideRouter([]),
      { provide: KeptWork, useValue: { at: () => place } },
      { provide: UtilsService, useValue: { showGenericError: async () => undefined } },
    ],
  });
  const writing = new Writing<Comment>({});
  // Conversation calls inject in its field initializers, which throws outside an injection
  // context.
  const conversation = TestBed.runInInjectionContext(
    () =>
      new Conversation<Comment>(writing, {
        list: () => list as unknown as AppGridComponent,
        composer: () => composer as unknown as AppInputBarComponent,
        save: async (comment, parent) => {
          // Noted before save can fail, so sent counts the tries and not the successes.
          sent.push([comment.text, parent?._id]);
          // Runs while the comment is on its way, so a test can type into the composer or refuse
          // the comment at that moment.
          await save();
          return comment as Comment;
        },
        remove: async () => undefined,
        mediaFields: () => ({}),
        onCount: () => undefined,
      }),
  );
  conversation.start('missions/one');
  return { conversation, composer, writing, sent, kept };
}

it('A reply is still one after its author has looked at another tab', async () => {
  const { conversation, composer, sent, kept } = begin(async () => undefined);
  conversation.onReply(asked);
  composer.text = 'Me';
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(() => expect(kept()).toMatchObject({ text: 'Me', purpose: { replyTo: asked } }));
  // Emptied by hand, since this composer doesn't clear itself when its text is sent.
  composer.text = '';
  await conversation.onSendText('Me');
  expect(sent).toEqual([['Me', 'asked']]);
  expect(kept()).toBeUndefined();
});

it('A comment that could not be sent comes back before what was written meanwhile', async () => {
  const { conversation, composer } = begin(async () => {
    composer.text = 'And who';
    throw new Error('refused');
  });
  await conversation.onSendText('Me');
  // The text is put back in an afterNextRender callback; no component is drawn here, so the tick
  // brings that render about.
  TestBed.tick();
  await vi.waitFor(() => expect(composer.text).toBe('Me\nAnd who'));
});

it('A film can be sent again after each failure, and is uploaded once', async () => {
  const { conversation, sent } = begin(vi.fn().mockRejectedValueOnce(new Error('refused')));
  const onProcessMediaData = vi.fn().mockRejectedValueOnce(new Error('cut off')).mockResolvedValue({ url: 'film.mp4' });
  const showGenericError = vi.fn();
  Object.assign(TestBed.inject(UtilsService), { onProcessMediaData, showGenericError });
  const ask = vi.spyOn(TestBed.inject(DialogService), 'confirm').mockResolvedValue(true);
  await conversation.onMedia({ payload: 'blob:film', type: ChatMessageType.video, options: { requireUpload: true } });
  // The first upload is cut off, which asks once. The second gives film.mp4, but save refuses it,
  // which asks again. The third round reuses the address and is saved. That makes two questions,
  // two uploads begun, two tries to save and no general error message.
  expect(
    [ask, onProcessMediaData, sent, showGenericError].map((each) => ('mock' in each ? each.mock.calls : each).length),
  ).toEqual([2, 2, 2, 0]);
});
