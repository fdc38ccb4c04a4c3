/**
 * A question counts as answered as long as one of its answers is marked as right, whoever deletes or unmarks them. Documents that lead to
 * an article are deleted with it.
 */
import type { EntityBase } from '@contract/wire';
import type { BackendModule } from '../../backend';
import { archiveName } from '../../database/names';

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
    database.onChange('questions', ({ before, after, by }) => {
      // An article that went into the archive may come back, and keeps its documents.
      if (!before || after || database.collection(archiveName('questions')).get(before._id)) return undefined;
      const files = database.collection('files');
      const leading = files.find({ wikiRef: before._id }, before._tenantRef);
      return files.delete(leading.map(({ _id }) => _id), by); // prettier-ignore
    });
  },
};
