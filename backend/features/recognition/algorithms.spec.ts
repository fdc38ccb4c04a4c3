/*
 * Asks for analyses over HTTP as a seller and watches what is published and what is stored. The
 * timers are faked to skip the wait before an analysis, while the analysis itself runs in real
 * time. One request succeeds, one names a photo of another company, and one names a channel that
 * is refused. At the end the stored record is looked up as two users.
 */
import { fileAddress } from '../../media/addresses';
import { startTestBackend, type TestBackend } from '../../testing/test-backend';

describe('the analysis of photos', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    backend = await startTestBackend();
  });
  afterAll(async () => {
    vi.useRealTimers();
    await backend.stop();
  });

  it('answers in the channel and in a record that only its user reads', async () => {
    const publish = vi.spyOn(backend.realtime, 'publish');
    const ask = (photos: string | string[], channel: string) => {
      // The body names another company, yet the results below arrive at "garden": the company of
      // the caller counts.
      const body = { image_url: photos, algorithm_id: 'shelf', tenant_id: 'paper', question_id: 'photos', channel };
      return backend.call('seller', 'POST', '/api/algorithm/publishQueue', body);
    };
    const photo = fileAddress('garden', 'drawn-shelf-7577ff-coffee.jpg');
    expect((await ask([photo, photo], 'algorithmprocess_1')).body).toEqual({});
    await ask(fileAddress('paper', 'secret.jpg'), 'algorithmprocess_2');
    // Refused before a timer is set, so just two results are published below.
    expect((await ask(photo, 'feeds_stranger')).status).toBe(400);
    await vi.advanceTimersByTimeAsync(3000);
    await vi.waitFor(() => expect(publish).toHaveBeenCalledTimes(2), { timeout: 60_000 });
    // The same photo was sent twice, and is marked twice.
    const markup = [expect.stringContaining('/garden/upload/'), expect.stringContaining('/garden/upload/')];
    const results = { results: expect.objectContaining({ allproducts: expect.any(Number), markup_image: markup }) };
    expect(publish).toHaveBeenCalledWith('garden', 'algorithmprocess_1', results);
    expect(publish).toHaveBeenCalledWith('garden', 'algorithmprocess_2', { error: expect.any(String) });

    const find = (who: 'seller' | 'manager') =>
      backend.records.find(backend.caller(who), 'algorithmResults', { where: { channel: 'algorithmprocess_1' } });
    expect(find('seller')).toEqual([expect.objectContaining(results)]);
    expect(find('manager')).toEqual([]);
  });
});
