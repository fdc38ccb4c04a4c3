/*
 * Plays battles between two people through the procedures that a client calls, and checks the
 * sides, the stakes and the mails that follow. Each test gets a fresh backend with a course, its
 * lessons and four people, of whom ada and ben have the course and 30 earned points each. A
 * challenge creates a plan for the battle and one course per player under it; these two courses
 * carry the status of either side. Results go in through `play`, other changes of status through
 * `turn`, and the tests then read both sides and the point transactions from the database.
 */
import type { EntityBase } from '@contract/wire';
import { countCorrectAnswers } from '@forms/rules/lesson-outcome';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';
import { newId } from '../../database/ids';

const own = { _tenantRef: 'garden' };
/**
 * The name equals the title unless `more` says otherwise: `question('one', { title: 'changed' })`
 * is still named one.
 */
const question = (title: string, more: object = {}) => ({ name: title, title, type: 'text', answer: 'yes', ...more });
const STAKE = 20;

describe('battles', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const person = (_id: string, role = 'academy') => ({
      _id,
      ...own,
      username: _id,
      firstName: _id,
      roles: [role],
      _acl: acl(['all']),
    });
    // Only two of these five can be asked: the second "one" is a repeat, "if" depends on another
    // answer, and "read" has no right answer.
    const slides = [{ items: [question('one'), question('two'), question('one'), question('if', { condition: 'one == 1' }), question('read', { answer: null })] }]; // prettier-ignore
    await backend.fill({
      user: [person('ada'), person('ben'), person('eve'), person('till', 'store')] as EntityBase[],
      plans: [
        { _id: 'course', ...own, title: 'Shelves', missiondescriptionsRef: ['quiz', 'text'], _acl: acl([], 'office') },
      ] as EntityBase[],
      missiondescriptions: [
        { _id: 'quiz', ...own, type: 'lesson', lessonType: 'quizz', slides, plansRef: ['course'], _acl: acl([], 'office') },
        {
          _id: 'text',
          ...own,
          type: 'lesson',
          lessonType: 'document',
          slides: [{ items: [question('three')] }],
          plansRef: ['course'],
        },
      ] as EntityBase[],
      courses: ['ada', 'ben'].map((ownerRef) => ({
        _id: `of-${ownerRef}`,
        ...own,
        planRef: 'course',
        ownerRef,
        earnedPoints: 30,
      })) as EntityBase[],
      translations: [{ _id: 'words', ...own, missionDescriptionRef: 'quiz', _acl: acl([], 'office') }] as EntityBase[],
    });
  });
  afterEach(() => backend.stop());

  // Gives the data of a successful call, or else the bare status, so that refusals can be compared
  // as numbers.
  const run = async (who: string, name: string, params: object) => {
    const { status, body } = await backend.call(who as PersonName, 'POST', `/api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };
  // Every call gets a new id and thus makes a battle of its own, unless a test passes the same id
  // again.
  const challenge = (battlePoints = STAKE, opponentRef = 'ben', who = 'ada', challengeId = newId()) =>
    run(who, 'battleCreate', { challengeId, opponentRef, planRef: 'course', battlePoints });
  // The answers are made to fit the score, so both tell the same story: a score of 1 sends the
  // right answer to "one" alone.
  const play = (who: string, planId: string, score: number, duration: number) =>
    run(who, 'saveBattleResult', { planId, score, duration, answers: rightOnes(score) });
  const rightOnes = (count: number) => Object.fromEntries(['one', 'two'].slice(0, count).map((name) => [name, { value: 'yes' }]));
  // A side is the course that a player has under the plan of the battle. The search covers all
  // companies.
  const sideOf = (planRef: string, ownerRef: string) =>
    backend.database.collection('courses').find({ planRef, ownerRef }, EVERY_COMPANY)[0]!;
  // `of` names the owner of the side, so that a test can let one person try to change the side of
  // another.
  const turn = (who: string, planId: string, status: string, of = who) =>
    run(who, 'changeBattleStatus', { courseId: sideOf(planId, of)._id, status });
  // Holds one entry for each person, the last transaction found; an empty object means that no
  // transaction is left.
  const stakes = () =>
    Object.fromEntries(
      backend.database
        .collection('pointtransactions')
        .all()
        .map(({ userRef, amount, status }) => [userRef, [amount, status]]),
    );
  const statusOf = (planId: string) => ['ada', 'ben'].map((who) => sideOf(planId, who)['battleStatus']);

  it('are played by two with the same questions, out of the quizzes of a course', async () => {
    // The challenger has accepted by challenging, while the opponent still has to answer.
    const { planRef, plan, opponent, battleStatus } = await challenge();
    expect([plan.battlePoints, opponent.firstName, battleStatus]).toEqual([STAKE, 'ben', 'accepted']);
    expect(statusOf(planRef)).toEqual(['accepted', 'pending']);
    const seen = async (who: string) => (await backend.call(who as PersonName, 'GET', '/api/battledescriptions')).body;
    const [[asked], [same], none] = [await seen('ada'), await seen('ben'), await seen('eve')];
    // Sorted, because the order of the questions is not part of what is checked here.
    expect(asked.slides.map(({ items }: { items: EntityBase[] }) => items[0]!['title']).sort()).toEqual(['one', 'two']);
    // Both players must get the very same description, and somebody outside the battle none.
    expect([same, none]).toEqual([asked, []]);
    // The mail goes out after the challenge was answered, hence the wait.
    await vi.waitFor(() => expect(backend.mails.at(-1)?.to).toEqual(['ben']));
    expect(backend.database.collection('user').get('ben')!['pendingBadges']).toEqual({ courses: { battle: 1 } });
  });

  // The copy brings two questions named "one". The first has another title and is a question in
  // its own right, so it needs a new name beside the "one" of the quiz. The second reads "one"
  // after translation, which makes it a repeat.
  it('ask the changed question of a copied lesson under a name of its own, and a translated one once', async () => {
    const copy = { ...backend.database.collection('missiondescriptions').get('quiz')!, _id: 'copy' };
    const slides = [{ items: [question('one', { title: 'changed' }), question('one', { title: '%ONE_1%' })] }];
    const text = { _id: 'one', ...own, key: 'ONE_1', value: 'one' } as EntityBase;
    const course = { ...backend.database.collection('plans').get('course')!, missiondescriptionsRef: ['quiz', 'copy'] };
    await backend.fill({ missiondescriptions: [{ ...copy, slides } as EntityBase], plans: [course], translations: [text] });
    await challenge();
    const [asked] = (await backend.call('ada' as PersonName, 'GET', '/api/battledescriptions')).body;
    const names: string[] = asked.slides.map(({ items }: { items: EntityBase[] }) => items[0]!['name']);
    const [name, ...others] = names.filter((each) => !['one', 'two'].includes(each));
    // One new name and no more: the translated title has not become a third question.
    expect(others).toEqual([]);
    // Scoring must still count an answer under the new name as a question.
    expect(countCorrectAnswers({ [name!]: { fieldValidity: true } })).toBe(1);
  });

  it('are made once when the challenge is sent again, as its answer was lost', async () => {
    const send = (stake: number) => challenge(stake, 'ben', 'ada', 'tried');
    // Two challenges with one id at the same moment, and a third later, must all lead to the first
    // battle. The stake is taken once: -20 each, not -40 or -60.
    const [first, second] = await Promise.all([send(STAKE), send(STAKE)]);
    expect([second._id, (await send(STAKE))._id]).toEqual([first._id, first._id]);
    expect(stakes()).toEqual({ ada: [-STAKE, 'pending'], ben: [-STAKE, 'pending'] });
    // The same id with another stake is not taken for a repeat: the answer carries 5, not the 20
    // of the first battle.
    expect((await send(5)).plan.battlePoints).toBe(5);
  });

  // prettier-ignore
  it.each<[what: string, ada: [number, number], ben: [number, number], outcome: string[], stakes: object]>([
    ['the better one', [2, 60], [1, 5], ['won', 'lost'], { ada: [STAKE, 'done'], ben: [-STAKE, 'done'] }],
    ['the faster one', [2, 60], [2, 59], ['lost', 'won'], { ada: [-STAKE, 'done'], ben: [STAKE, 'done'] }],
    ['not who gives up', [0, 0], [0, 90], ['lost', 'won'], { ada: [-STAKE, 'done'], ben: [STAKE, 'done'] }],
    ['nobody when all is equal', [1, 30], [1, 30], ['lost', 'lost'], {}],
  ])('are won by %s, also when both finish in the same moment', async (_, ada, ben, outcome, after) => {
    // Each pair is the score and the seconds. With 2 right answers each, 59 seconds beat 60; but 0
    // right in 0 seconds loses to 0 right in 90, as that is giving up. Equal results leave two
    // losers and no transactions.
    const { planRef } = await challenge();
    // Both stakes are held back from the start, before anybody has played.
    expect(stakes()).toEqual({ ada: [-STAKE, 'pending'], ben: [-STAKE, 'pending'] });
    await Promise.all([play('ada', planRef, ...ada), play('ben', planRef, ...ben)]);
    // Both send a result again after the end, which must change neither the outcome nor the
    // stakes.
    await Promise.all([play('ada', planRef, 2, 1), play('ben', planRef, 2, 1)]);
    expect([statusOf(planRef), stakes()]).toEqual([outcome, after]);
  });

  it('wait for the second, and keep the first result', async () => {
    const { planRef } = await challenge();
    expect(await play('ada', planRef, 1, 30)).toMatchObject({ battleStatus: 'waiting', battleScore: 1, battleQuestions: 2 });
    // The first result stands: 2 right answers in 3 seconds do not replace 1 in 30.
    expect(await play('ada', planRef, 2, 3)).toMatchObject({ battleStatus: 'waiting', battleScore: 1 });
    // Whoever plays second can see the score of the first on his own side.
    expect(await turn('ben', planRef, 'toplay')).toMatchObject({ battleStatus: 'toplay', battleResults: [{ score: 1 }] });
    // A negative score or duration is refused and does not use up the turn, so the next line can
    // still play and win by 2 to 1.
    expect([await play('ben', planRef, -1, 9), await play('ben', planRef, 2, -1)]).toEqual([400, 400]);
    expect(await play('ben', planRef, 2, 40)).toMatchObject({ battleStatus: 'won' });
  });

  it('end for both when one declines or withdraws, with their points back; who has played is not left alone', async () => {
    // Three stakes of 5 make 15, which the 30 points of each player cover.
    const [declined, withdrawn, begun] = [await challenge(5), await challenge(5), await challenge(5)].map(
      ({ planRef }) => planRef,
    );
    expect(await turn('ben', declined, 'declined')).toMatchObject({ battleStatus: 'declined' });
    // Declining again gives the same answer instead of an error, as a client may repeat its
    // request.
    expect(await turn('ben', declined, 'declined')).toMatchObject({ battleStatus: 'declined' });
    await turn('ada', withdrawn, 'deleted');
    await play('ben', begun, 1, 9);
    // Ben has played the third battle, so ada can no longer withdraw from it; and a declined
    // battle takes no results.
    expect([await turn('ada', begun, 'deleted'), await play('ada', declined, 2, 1)]).toEqual([400, 400]);
    expect([declined, withdrawn, begun].map(statusOf)).toEqual([
      ['declined', 'declined'],
      ['deleted', 'deleted'],
      ['accepted', 'waiting'],
    ]);
    // The battle that has begun still holds its stake of 5 from each.
    expect(stakes()).toEqual({ ada: [-5, 'pending'], ben: [-5, 'pending'] });
  });

  it('end when a player leaves the company, with the points back and a word to the other', async () => {
    const { planRef } = await challenge();
    await play('ada', planRef, 2, 9);
    // Leaving means that the person moves to the archive; the battle ends in reaction to that, so
    // the checks below poll.
    await backend.database.move(['ben'], 'user', 'user_archive', {});
    // Ada has played with the best score, yet she does not win: both sides are declined and both
    // stakes are gone.
    await expect.poll(() => [statusOf(planRef), stakes()]).toEqual([['declined', 'declined'], {}]);
    await vi.waitFor(() => expect(backend.mails.at(-1)?.to).toEqual(['ada']));
  });

  it('refuse stakes that nobody has, and whoever it does not concern', async () => {
    // With 30 points, 31 is too much, and a stake must be a whole number that is not negative. Eve
    // fails both ways: without the course she cannot challenge, and without points she cannot
    // match a stake of 1.
    expect([await challenge(31), await challenge(-5), await challenge(0.5), await challenge(1, 'ada'), await challenge(1, 'till'), await challenge(1, 'stranger'), await challenge(0, 'ada', 'eve'), await challenge(1, 'eve')]).toEqual([400, 400, 400, 404, 400, 404, 404, 400]); // prettier-ignore
    const both = await Promise.all([challenge(20), challenge(20)]);
    // Two stakes of 20 would need 40 of the 30 points, so one is refused even when both arrive
    // together.
    expect(both.filter((answer) => answer === 400)).toHaveLength(1);
    const { planRef } = both.find((answer) => answer !== 400);
    const change = async (path: string, body: object) =>
      (await backend.call('ada' as PersonName, 'PATCH', `/api/${path}`, body)).status;
    // In order: neither ada nor eve may change the side of ben, no player can declare a win, eve
    // has no side to play, the stake in the plan is fixed, and the procedures for ordinary courses
    // do not find the plan of a battle.
    expect([
      await turn('ada', planRef, 'declined', 'ben'),
      await turn('eve', planRef, 'toplay', 'ben'),
      await turn('ada', planRef, 'won'),
      await play('eve', planRef, 1, 1),
      await change(`plans/${planRef}`, { battlePoints: 500 }),
      await run('ada', 'courseDelete', { planId: planRef, userIds: ['ada'] }),
      await run('eve', 'courseCreate', { planIds: [planRef], userIds: ['eve'] }),
    ]).toEqual([403, 403, 400, 404, 403, 404, 404]);
    // The status of this request is not compared; what counts is that neither field has reached
    // the stored course.
    await change(`courses/${sideOf(planRef, 'ada')._id}`, { battleStatus: 'won', earnedPoints: 500 });
    expect(sideOf(planRef, 'ada')).toMatchObject({ battleStatus: 'accepted' });
    expect(sideOf(planRef, 'ada')).not.toHaveProperty('earnedPoints');
  });

  // The words belong to the quiz, which eve cannot read at first; being challenged opens them to
  // her.
  it('show their texts to an opponent who does not have the course', async () => {
    const words = async () => (await backend.call('eve' as PersonName, 'GET', '/api/translations/words')).status;
    expect(await words()).not.toBe(200);
    // A stake of 0, since eve has earned no points that she could set.
    await challenge(0, 'eve');
    expect(await words()).toBe(200);
  });
});
