/** Files leave part by part. Thousands who load them at the same moment, or never read them, keep nobody waiting. */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { pipeline, Readable, Transform } from 'node:stream';
import { rest } from '../work/turns';
import { LongText } from './answer-text';
import { givesSign } from './one-at-a-time';
import { askerOf } from './serve';

export function sendInTurns(app: FastifyInstance): void {
  app.addHook('onSend', (request, _reply, payload, done) => {
    const isFile = payload instanceof Readable && !(payload instanceof LongText);
    // Whoever goes away ends both.
    done(null, isFile ? pipeline(payload, takingTurns(request), () => undefined) : payload);
  });
}

function takingTurns(request: FastifyRequest): Transform {
  const share = askerOf(request);
  return new Transform({
    transform(part, _encoding, pass) {
      givesSign(request.socket);
      void share.run(rest).then(() => {
        pass(null, part);
      });
    },
  });
}
