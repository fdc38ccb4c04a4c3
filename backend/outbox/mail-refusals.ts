/** What it means when a mail server does not take a mail. */
import type { NodemailerError } from 'nodemailer';

export interface MailRefusal {
  reason: string;
  /** The same mail is refused again. */
  isForGood: boolean;
  /** Nobody has this address; a message, a sender or a password that is refused says nothing about it. */
  isOfAddress: boolean;
  /** The server refuses the sender, or passes nothing on for him: a setting is wrong, here or there. */
  isOfSettings: boolean;
  /** It takes no mail at all: it cannot be reached, or lets nobody in. */
  isUnreachable: boolean;
}

const OF_MAIL = ['EENVELOPE', 'EMESSAGE'];
/** "Too many connections", and "sign in first". */
const OF_SERVER = [421, 530];
const TOO_LARGE = 552;

/** Many servers say in three numbers what is wrong: 5.1 is about an address, and in 5.1.7 to 5.1.9 about the sender's. */
const IN_NUMBERS = /^5\d\d[ -]5\.\d+\.\d+/;
const NOBODY_IN_NUMBERS = /^5\d\d[ -]5\.(1\.([0-6]|10)|2\.1)\b/;
const NOBODY_IN_WORDS =
  /unrouteable|(no such|unknown|invalid) (user|recipient|mailbox|address)|(user|recipient|mailbox|address) (unknown|unavailable|not found|does)/i;
/** Servers agree on no number for it. */
const SETTINGS_IN_WORDS =
  /^[45]\d\d[ -][45]\.1\.[789]\b|\bsender\b|\brelay(?! recipient)|send ?(as|from)\b|from( header)? address|authenticat|not verified|(client host|helo command) rejected/i;
const ADDRESSES = /[^\s<>]+@[^\s<>]+/g;

/** What a reason says: servers put addresses, times and numbers of their own into it, which change with each try. */
export const wordsOf = (reason: string): string =>
  reason
    .replace(/\S*[\d@]\S*/g, '')
    .trim()
    .slice(0, 40);

export function readRefusal({
  code = '',
  command,
  message,
  response = '',
  responseCode,
  permanent,
}: NodemailerError): MailRefusal {
  const isOfMail = !code || OF_MAIL.includes(code);
  const isTooLarge = isOfMail && (responseCode ?? TOO_LARGE) === TOO_LARGE;
  // A wrong sender in the settings is no reason to lose what people are waiting for.
  const isOfSender = command === 'MAIL FROM' && !isTooLarge;
  if (!isOfMail || isOfSender || OF_SERVER.includes(responseCode ?? 0)) {
    const reason =
      response || (code === 'ETLS' ? 'The mail server offers no safe connection' : 'The mail server cannot be reached');
    return { reason, isForGood: false, isOfAddress: false, isOfSettings: false, isUnreachable: true };
  }
  const isForGood = !responseCode || permanent === true;
  const isOfSettings = SETTINGS_IN_WORDS.test(response.replace(ADDRESSES, ''));
  const isNobody = (IN_NUMBERS.test(response) ? NOBODY_IN_NUMBERS : NOBODY_IN_WORDS).test(response);
  return {
    reason: response || message,
    isForGood: isForGood && !isOfSettings,
    isOfAddress: isForGood && !isOfSettings && command === 'RCPT TO' && isNobody,
    isOfSettings,
    isUnreachable: false,
  };
}
