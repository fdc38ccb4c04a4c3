/*
 * Registers questions and wiki articles with the shell: their addresses, their card in the frame
 * and the ways to open a record. The flows and page components sit behind dynamic imports, so
 * registering the feature does not load them. A method of QuestionFlows can be called through
 * utils once its name is in the list given to flowsOf.
 */
import type { Question } from '@models/question.model';
import { cardEvents } from '@shell/frame/card-events';
import { type Feature, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./question.flows').then((m) => m.QuestionFlows),
  'showQuestionDetail', 'showQuestionDetailById', 'showQuestionUpsert', 'showWikiUpsert', 'onShowTranslateDescriptionError',
);

const opener: NonNullable<Feature['recordOpeners']>[string] = {
  open: (utils, question, host) => utils.showQuestionDetail(question, true, false, false, host),
  openById: (utils, id, _, host) => utils.showQuestionDetailById(id, host),
};

const loadComponent = pageOf(
  () => import('./questions.web').then((m) => m.QuestionsWebPageComponent),
  () => import('./questions.mobile').then((m) => m.QuestionsMobilePageComponent),
);

/** Questions that colleagues ask and answer, and the articles of the wiki. */
export const questionsFeature: Feature = {
  flows,
  pages: [
    { path: 'questions', loadComponent },
    { path: 'questions/:type', loadComponent },
  ],
  frame: cardEvents('app-questions', (utils, _, { feed: question }) => void utils.showQuestionDetail(question as Question)),
  recordOpeners: {
    question: opener,
    questions: opener,
    wiki: opener,
    wikis: opener,
    // An answer opens with its question.
    questionsanswers: {
      // The id belongs to the answer, so the questionRef of the answer is preferred. Without a
      // loaded answer, the id itself is looked up as a question.
      openById: (utils, id, answer: { questionRef?: string } | null | undefined, host) =>
        utils.showQuestionDetailById(answer?.questionRef ?? id, host),
    },
  },
};

/**
 * Affects types alone: it makes the flows listed above known to callers of utils.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
