/** A question has a right answer as long as one of its answers is right, whoever deletes them or thinks again. */
import type { EntityBase } from '@contract/wire';
import type { BackendModule } from '../backend';

const isRight = ({ isVerified }: Partial<EntityBase>): boolean => isVerified === true;

export const questionsModule: BackendModule = {
  name: 'questions',
  start({ database }) {
    database.onChange('questionsAnswers', ({ before, after }) => {
      if (!before || !isRight(before) || (after && isRight(after))) return undefined;
      const questions = database.collection('questions');
      const question = questions.get(String(before['questionRef']));
      if (!question || !isRight(question)) return undefined;
      const others = database.collection('questionsAnswers').find({ questionRef: question._id }, question._tenantRef);
      if (others.some(isRight)) return undefined;
      return questions.put([{ ...question, isVerified: false, verifiedByRef: null }], { operation: 'unverify' });
    });
  },
};
