/** What a user can do with an answer or a reply. Both are rows of the same list. */
import type { QuestionAnswer } from '@models/question-answer.model';
import type { EntityAction } from '@helpers/actions';
import { marked } from '@shell/pages/question-actions';

/**
 * What depends on the state or the services of the page comes in through these functions. The code
 * below only decides which action appears on which row.
 */
interface AnswerHandlers {
  vote(answer: QuestionAnswer): unknown;
  reply(answer: QuestionAnswer): unknown;
  edit(answer: QuestionAnswer): unknown;
  remove(answer: QuestionAnswer): unknown;
  verify(answer: QuestionAnswer): unknown;
  showVoters(answer: QuestionAnswer): unknown;
  voteCount(votes?: number): string;
  isOwn(answer: QuestionAnswer): boolean;
  /** Whether the user may edit and delete the answers of others. */
  isManager(): boolean;
  mayVerify(): boolean;
  translate(key: string): string;
}

/**
 * The result is spread into the settings of the grid, so the three names returned have to be names
 * of such settings.
 */
export function answerActions(does: AnswerHandlers, isWeb: boolean) {
  // A row with isChild is a reply. It can be voted on, but has no reply action of its own, which
  // keeps threads one level deep.
  const icons: EntityAction<QuestionAnswer>[] = [
    { icon: 'like', cssClass: 'like', color: ({ isLikedByMe }) => marked(isLikedByMe), handler: (answer) => does.vote(answer) },
    { icon: 'comment', cssClass: 'reply', isVisible: ({ isChild }) => !isChild, handler: (answer) => does.reply(answer) },
    {
      icon: 'verified',
      cssClass: 'verified',
      color: 'app-color',
      isVisible: ({ isVerified }) => isVerified === true,
    },
  ];
  const bottomActions: EntityAction<QuestionAnswer>[] = [
    {
      text: ({ likesCount }) => does.voteCount(likesCount),
      // A missing count becomes NaN, which is not greater than 0, so the text is hidden as it is
      // for 0 votes.
      isVisible: ({ isChild, likesCount }) => !isChild && Number(likesCount) > 0,
      handler: (answer) => does.showVoters(answer),
    },
  ];
  const secondaryActions: EntityAction<QuestionAnswer>[] = [
    {
      text: () => does.translate('ZUVEXAEDIT'),
      icon: 'pen',
      iconColor: isWeb ? undefined : 'light',
      cssClass: isWeb ? 'dark-hover' : 'bg-stable',
      // Only isOwn counts here, not isManager as for deleting. An answer with an image or a video
      // offers no editing.
      isVisible: (answer) => does.isOwn(answer) && !answer.imageData && !answer.videoData,
      handler: (answer) => does.edit(answer),
    },
    {
      text: () => does.translate('DELETE'),
      icon: 'delete',
      iconColor: isWeb ? 'text-color' : 'light',
      cssClass: isWeb ? 'danger-hover' : 'bg-danger light',
      isVisible: (answer) => does.isOwn(answer) || does.isManager(),
      handler: (answer) => does.remove(answer),
    },
    {
      // One action sets and removes the mark, and its text names what the next click will do.
      text: ({ isVerified }) => does.translate(isVerified ? 'UNVERIFYANSWER' : 'VERIFYANSWER'),
      icon: 'verified',
      isVisible: ({ isChild }) => !isChild && does.mayVerify(),
      handler: (answer) => does.verify(answer),
    },
  ];
  return { icons, bottomActions, secondaryActions };
}
