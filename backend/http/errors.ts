/** A request that is answered with an error. Everything else that is thrown counts as a fault of the backend (500). */
import type { ErrorDetails, ErrorName } from '@contract/wire';
import { shortText } from '../work/short-text';

/** Some messages repeat what somebody has sent, and are kept for a while. */
const LONGEST_MESSAGE = 500;

export class Refusal extends Error {
  constructor(
    readonly status: number,
    override readonly name: ErrorName,
    message: string,
    /** Values that the client's text about the error names. */
    readonly details?: ErrorDetails,
  ) {
    super(shortText(message, LONGEST_MESSAGE));
  }
}

export const invalid = (message: string) => new Refusal(400, 'ValidationError', message);
export const forbidden = (message = 'MAYNOTDOTHIS') => new Refusal(403, 'AuthorizationRequired', message);
/** For something whose record was deleted meanwhile: nobody would ever see it. */
export const gone = () => new Refusal(410, 'NotFound', 'RECORDISGONE');
export const notFound = (message = 'There is no such record') => new Refusal(404, 'NotFound', message);

/** Says when it goes on. Clients keep what they have to send until then. */
export const tooMany = (ms: number): Refusal => {
  const seconds = Math.ceil(ms / 1000);
  return new Refusal(429, 'TooManyRequests', `This is too much at once, and goes on in ${seconds} s`, { seconds });
};
