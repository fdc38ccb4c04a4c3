/**
 * Actions on questions and articles, for lists and for their own page. Each change is reported on the event hub, where
 * everything that shows the question follows it.
 */
import { Injectable, inject } from '@angular/core';
import { NetworkService } from '@core/services/network.service';
import { QuestionNotices } from '@core/services/question-notices';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { EntityAction } from '@helpers/actions';
import type { Question } from '@models/question.model';
import { UtilsService } from '../utils/utils.service';
import { ActionToggle } from './toggle-action';

type QuestionAction = EntityAction<Question>;

/**
 * A missing flag counts as off, so a question that lacks `isLikedByMe` gets 'stable-alt', the same
 * as one with false.
 */
export const marked = (isOn: boolean | undefined): string => (isOn ? 'app-color' : 'stable-alt');

@Injectable({ providedIn: 'root' })
export class QuestionActions {
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly notices = inject(QuestionNotices);
  private readonly toggle = inject(ActionToggle);

  readonly vote: QuestionAction = {
    icon: 'like',
    color: ({ isLikedByMe }) => marked(isLikedByMe),
    isVisible: () => !this.network.offline(),
    // Goes through `onVote` rather than straight to the toggle as the bookmark does, because a new
    // vote also sends a notification.
    handler: (question) => this.onVote(question),
  };
  readonly bookmark: QuestionAction = {
    icon: 'bookmark',
    color: ({ isBookmarkedByMe }) => marked(isBookmarkedByMe),
    isVisible: () => !this.network.offline(),
    // The toggle calls `show` with the changed copy at once, and again when the answer arrives or
    // the change is taken back. Each call goes out through `tell`, so the question passed in is
    // never altered itself.
    handler: (question) =>
      this.toggle.toggleAction(question, 'bookmark', { entityName: 'questions', show: (item) => this.tell(item) }),
  };
  readonly verified: QuestionAction = {
    icon: 'verified',
    color: 'app-color',
    // Has no handler, so it is only a mark. An undefined `isVerified` hides it.
    isVisible: ({ isVerified }) => isVerified === true,
  };

  /** The number of votes; a tap shows who has voted. */
  readonly topActions: QuestionAction[] = [
    {
      text: ({ likesCount }) => this.voteCount(likesCount),
      // Zero and a missing count both hide the row, so nobody is offered an empty list of voters.
      isVisible: ({ likesCount }) => !!likesCount && !this.network.offline(),
      handler: (question) => this.showVoters(question),
    },
  ];

  /** Copies on the device don't say how many answers there are. */
  private readonly isUnanswered = ({ answersCount }: Question): boolean =>
    answersCount === undefined ? !this.network.offline() : !answersCount;

  /** Opens the answers, or writes the first one. */
  readonly bottomActions: QuestionAction[] = [
    {
      color: 'app-color',
      // With 5 answers the text is VIEWALLANSWERS with the number 5. With 0 it is FIRSTANSWERS.
      // With no count it depends on the network: FIRSTANSWERS online, the neutral ANSWERS offline,
      // where the number is unknown.
      text: (question) => {
        const { answersCount: count } = question;
        if (count) return this.translate.get('VIEWALLANSWERS', { count, smart_count: count });
        return this.translate.get(this.isUnanswered(question) ? 'FIRSTANSWERS' : 'ANSWERS');
      },
      isVisible: ({ isWiki }) => !isWiki,
      // `isUnanswered` is worked out again at the tap, so a connection lost since the text was
      // drawn can change what is passed on.
      handler: (question) => this.utils.showQuestionDetail(question, true, this.isUnanswered(question), true),
    },
  ];

  readonly rowActions: QuestionAction[] = [
    {
      icon: 'pen',
      actionType: 'edit',
      text: () => this.translate.get('ZUVEXAEDIT'),
      // Client admins may edit the questions of others, but `isVisible` of the delete action
      // doesn't ask for that role; there the permission `canDeleteQuestion` counts instead.
      isVisible: ({ userRef }) => this.isOwn(userRef) || this.authentication.isAdmin() || this.authentication.isClientAdmin(),
      handler: (question) => this.edit(question),
    },
    {
      icon: 'share',
      actionType: 'post',
      text: () => this.translate.get('POSTABOUT'),
      isVisible: ({ isWiki }) => isWiki === true && this.utils.getPermissions().canCreateFeed === true,
      handler: (question) => this.utils.postAbout({ question }),
    },
    {
      icon: 'delete',
      actionType: 'delete',
      cssClass: 'danger',
      text: () => this.translate.get('DELETE'),
      isVisible: ({ userRef }) =>
        this.isOwn(userRef) || this.authentication.isAdmin() || this.utils.getPermissions().canDeleteQuestion === true,
      handler: (question) => this.remove(question),
    },
  ];

  edit(question: Question): Promise<unknown> {
    return question.isWiki ? this.utils.showWikiUpsert(question) : this.utils.showQuestionUpsert(question);
  }

  remove(item: Question, actionCallback?: () => unknown): Promise<unknown> {
    return this.utils.onUpdateEntity({ item, collectionName: 'questions', type: 'delete', actionCallback });
  }

  /**
   * Only numbers above 1 take the plural key: 0 and 1 use ZUVEXAVOTE, 2 uses ZUVEXAVOTES. A
   * missing count reads as 0.
   */
  voteCount(votes = 0): string {
    return `${votes} ${this.translate.get(votes > 1 ? 'ZUVEXAVOTES' : 'ZUVEXAVOTE')}`;
  }

  showVoters(record: object): Promise<unknown> {
    return this.utils.showEntityActionPage(record as Question, 'like', this.translate.get('ZUVEXAVOTES'));
  }

  /**
   * The cast lets callers pass a part of a question, so listeners can't rely on every member being
   * there.
   */
  tell(question: Partial<Question>): void {
    this.utils.questionUpsert$.emit(question as Question);
  }

  /**
   * `toggleAction` gives true only if the vote is now on and no later tap has replaced it. A vote
   * that is withdrawn, refused or overtaken therefore sends no notification. `question` is still
   * the record from before the tap, with the old count.
   */
  private async onVote(question: Question): Promise<void> {
    const options = { entityName: 'questions', show: (item: Question) => this.tell(item) };
    if (await this.toggle.toggleAction(question, 'like', options)) this.notices.sendLikeNotification(question);
  }

  /**
   * The check for an empty `userRef` comes first, as a question without an author would otherwise
   * match a session without a user id.
   */
  private isOwn(userRef: string | undefined): boolean {
    return !!userRef && userRef === this.session.userId;
  }
}
