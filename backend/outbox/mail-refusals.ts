/** What it means when a mail server does not take a mail. */
import type { NodemailerError } from 'nodemailer';

export interface Refusal {
  reason: string;
  /** The mail is not tried again. */
  isForGood: boolean;
  /** Nobody has this address; a message, a sender or a password that is refused says nothing about it. */
  isOfAddress: boolean;
  /** It is not about this mail: the server cannot be reached, or lets nobody in. */
  isUnreachable: boolean;
}

const OF_MAIL = ['EENVELOPE', 'EMESSAGE'];
/** "Too many connections", and "sign in first". */
const OF_SERVER = [421, 530];

/** Many servers say in three numbers what is wrong: 5.1 is about an address, and in 5.1.7 to 5.1.9 about the sender's. */
const IN_NUMBERS = /^5\d\d[ -]5\.\d+\.\d+/;
const NOBODY_IN_NUMBERS = /^5\d\d[ -]5\.(1\.([0-6]|10)|2\.1)\b/;
const NOBODY_IN_WORDS =
  /unrouteable|(no such|unknown|invalid) (user|recipient|mailbox|address)|(user|recipient|mailbox|address) (unknown|unavailable|not found|does)/i;

export function readRefusal({ code = '', command, message, response = '', responseCode, permanent }: NodemailerError): Refusal {
  const isOfMail = !code || OF_MAIL.includes(code);
  // A wrong sender in the settings is no reason to lose what people are waiting for.
  const isOfSender = command === 'MAIL FROM';
  if (!isOfMail || isOfSender || OF_SERVER.includes(responseCode ?? 0)) {
    return {
      reason: isOfSender ? response || message : 'The mail server cannot be reached',
      isForGood: false,
      isOfAddress: false,
      isUnreachable: true,
    };
  }
  const isForGood = !responseCode || permanent === true;
  const isNobody = IN_NUMBERS.test(response)
    ? NOBODY_IN_NUMBERS.test(response)
    : NOBODY_IN_WORDS.test(response) && !/sender|relay/i.test(response);
  return {
    reason: response || message,
    isForGood,
    isOfAddress: isForGood && command === 'RCPT TO' && isNobody,
    isUnreachable: false,
  };
}
