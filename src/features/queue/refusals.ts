/** The texts that explain why the backend refuses a visit, for all pages that add or change visits. */
import { REFUSED } from '@contract/waitlist';

const SENTENCES: [start: string, key: string][] = [
  [REFUSED.duplicate, 'WAITLISTVISITALREADYEXIST'],
  [REFUSED.servingFull, 'WAITLISTISSERVINGFULL'],
  [REFUSED.tooShort, 'WAITLISTDURATIONTOOSHORT'],
  [REFUSED.noSpot, 'WAITLISTNOAVAILABLESPOTS'],
  [REFUSED.phone, 'WAITLISTPHONENUMBERINVALID'],
  [REFUSED.email, 'WAITLISTEMAILINVALID'],
  [REFUSED.closed, 'WAITLISTSTORECLOSED'],
  [REFUSED.queueFull, 'WAITLISTQUEUEFULL'],
  [REFUSED.off, 'WAITLISTQUEUEOFF'],
  [REFUSED.noContact, 'WAITLISTNEEDSCONTACT'],
  [REFUSED.noPhone, 'WAITLISTNEEDSPHONE'],
  [REFUSED.tooMany, 'WAITLISTTOOMANY'],
  [REFUSED.movedOn, 'WAITLISTMOVEDON'],
];

interface Failure {
  status?: number;
  error?: { message?: unknown; error?: { message?: unknown } } | null;
}

/** Returns the key of a text, or the message of the backend if there is no text for it. */
export function refusalText(failure: unknown): string {
  const { error, status } = (failure ?? {}) as Failure;
  if (status === 0) return 'NOTSENTOFFLINE';
  const said = error?.error?.message ?? error?.message;
  if (typeof said !== 'string' || !said || (status ?? 0) >= 500) return 'UNKNOWN_ERROR';
  return SENTENCES.find(([start]) => said.startsWith(start))?.[1] ?? said;
}
