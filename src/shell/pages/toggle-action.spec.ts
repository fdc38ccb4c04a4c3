/*
 * Checks the like toggle by the sequence of states it shows, with the backend call replaced by a
 * function that each test supplies. Every `show` stores the record, and the next tap starts from
 * it, as on a real page. So the tests cover the early display, the answer, the refusal and two
 * quick taps.
 */
import { TestBed } from '@angular/core/testing';
import { ActivityService } from '@core/services/activity.service';
import { Subject, of } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { ActionToggle } from './toggle-action';

interface Post {
  _id: string;
  isLikedByMe?: boolean;
  likesCount?: number;
}

describe('A like', () => {
  const setUp = (perform: (action: { actionType: string }) => unknown) => {
    const showGenericError = vi.fn().mockResolvedValue(undefined);
    TestBed.configureTestingModule({
      providers: [
        { provide: ActivityService, useValue: { performEntityAction: perform } },
        { provide: UtilsService, useValue: { showGenericError } },
      ],
    });
    let shown: Post = { _id: 'post', likesCount: 3 };
    const states: string[] = [];
    const show = (post: Post): void => {
      shown = post;
      states.push(`${post.isLikedByMe ? 'liked' : 'not liked'} ${post.likesCount}`);
    };
    const tap = () =>
      TestBed.inject(ActionToggle).toggleAction(shown as never, 'like', { entityName: 'feeds', show: show as never });
    return { tap, states, showGenericError };
  };

  // From 3 likes the first tap shows 4, then the answer 7. The second tap counts down from 7 to 6,
  // and the answer 6 shows the same state again.
  it('is shown at once, then with the number that the backend knows', async () => {
    const { tap, states } = setUp(({ actionType }) => of(actionType === 'like' ? 7 : 6));
    await tap();
    await tap();
    expect(states).toEqual(['liked 4', 'liked 7', 'not liked 6', 'not liked 6']);
  });

  it('turns back when it is refused', async () => {
    const answer = new Subject<number>();
    const { tap, states, showGenericError } = setUp(() => answer);
    const tapped = tap();
    await Promise.resolve();
    // The timer fires after the pending promise steps, so the request is already waiting when it
    // fails.
    setTimeout(() => answer.error(new Error('No network')));
    await tapped;
    expect(states).toEqual(['liked 4', 'not liked 3']);
    expect(showGenericError).toHaveBeenCalled();
  });

  it('that is taken back before the answer counts as the last tap says', async () => {
    const asked: string[] = [];
    const { tap, states } = setUp(({ actionType }) => {
      asked.push(actionType);
      return of(actionType === 'like' ? 4 : 3);
    });
    // The second tap starts before any answer, but already sees 'liked 4', so it asks for
    // 'unlike'.
    await Promise.all([tap(), tap()]);
    expect([asked, states.at(-1)]).toEqual([['like', 'unlike'], 'not liked 3']);
  });
});
