/*
 * Tests what follows by itself when questions, answers, posts and articles change. Each test fills
 * a backend of its own, makes the change through the API as the administrator, and polls for the
 * consequence, which may come after the answer to the request.
 */
import { acl, startTestBackend } from '../../testing/test-backend';

it('a question has a right answer until the last one is deleted or thought over, and old posts are new when released', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
  // Both answers start as right, so the question must outlast the loss of the first.
  const answer = (_id: string) => ({ _id, ...own, questionRef: 'q', isVerified: true });
  await backend.fill({
    questions: [{ _id: 'q', ...own, isVerified: true }],
    questionsAnswers: [answer('a'), answer('b')],
    feeds: [{ _id: 'post', ...own, validated: false, startDate: new Date(0) }],
  });
  const isRight = async () => (await backend.call('admin', 'GET', '/api/questions/q')).body.isVerified as boolean;
  await backend.call('admin', 'DELETE', '/api/questionsAnswers/a');
  // Answer b is still marked as right, so deleting a changes nothing.
  expect(await isRight()).toBe(true);
  await backend.call('admin', 'PATCH', '/api/questionsAnswers/b', { isVerified: false });
  await expect.poll(isRight).toBe(false);

  // The post started in 1970; releasing it must set its start to the present, so that its age
  // falls below a minute.
  await backend.call('admin', 'PATCH', '/api/feeds/post', { validated: true });
  const age = async () =>
    Date.now() - Date.parse((await backend.call('admin', 'GET', '/api/feeds/post')).body.startDate as string);
  await expect.poll(age).toBeLessThan(60_000);
  await backend.stop();
});

it('documents that lead to an article are called like it, and go with it', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
  // The file is tied to the article by wikiRef alone; its name is a copy of the title that has to
  // be kept up.
  await backend.fill({
    questions: [{ _id: 'article', ...own, isWiki: true, title: 'Orchids' }],
    files: [{ _id: 'leaf', ...own, origin: 'document', mimeType: 'wiki', wikiRef: 'article', _filename: 'Orchids' }],
  });
  // Also undefined once the file is gone, which is how the deletion is seen below.
  const nameOfFile = () => backend.database.collection('files').get('leaf')?.['_filename'];
  await backend.call('admin', 'PATCH', '/api/questions/article', { title: 'Orchids and ferns' });
  await expect.poll(nameOfFile).toBe('Orchids and ferns');
  await backend.call('admin', 'DELETE', '/api/questions/article');
  await expect.poll(nameOfFile).toBeUndefined();
  await backend.stop();
});
