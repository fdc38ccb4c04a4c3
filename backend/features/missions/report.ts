/** Mails the report of a finished mission. Whoever gets it reads it without an account. */
import type { EntityBase } from '@contract/wire';
import { publicAddress } from '../../accounts/public-address';
import type { Backend } from '../../backend';
import { setterOf } from '../../database/setters';
import { wordsFor } from '../../outbox/dictionary';
import { isKnownAddress, mayMail } from '../../outbox/mail-rights';
import { isObject } from '../../query/paths';
import { answersOf } from './mission-answers';
import { fieldsOf, formOf } from './mission-form';
import { addressesIn, MOST_ADDRESSES, namedIn } from './report-guard';

/** Mails the report to everybody who has asked for it. The mission stays finished when that fails. */
export async function mailReport(backend: Backend, mission: EntityBase): Promise<void> {
  try {
    const to = addressesFor(backend, mission);
    if (to.length) await sendReport(backend, mission, to);
  } catch (error) {
    backend.app.log.error(error);
  }
}

function addressesFor({ accounts, database }: Backend, mission: EntityBase): string[] {
  const form = formOf(database, mission);
  const answers = answersOf(database, mission);
  const store = database.collection('locations').get(String(mission['locationRef']));
  const contacts = store
    ? database.collection('contacts').find({ locationRef: store._id, sendFinishedEmail: true }, mission._tenantRef)
    : [];
  const asked = fieldsOf(form).filter(({ type }) => type === 'emailreport');
  const isKnown = (email: string): boolean => isKnownAddress(database, mission._tenantRef, email, store?._id);
  /** Of these addresses, those that get the report. Strangers get it only if the author of the form may share by mail. */
  const wanted = (authorId: string | undefined, ...given: unknown[]): string[] => {
    const addresses = addressesIn(...given);
    const author = authorId ? accounts.callerOfUser(authorId, mission._tenantRef) : undefined;
    return author && !mayMail(author) ? addresses.slice(0, MOST_ADDRESSES).filter(isKnown) : addresses;
  };
  const forms = database.collection('missiondescriptions');
  const setter = (field: string) => form && setterOf(forms, form, [field]);
  const { notificationemail } = isObject(mission['todo']) ? mission['todo'] : {};
  const all = [
    ...wanted(setter('notificationemail'), form?.['notificationemail']),
    ...wanted(undefined, form?.['disableLocationNotificationemail'] === true ? [] : store?.['notificationemail']),
    // `guardAddresses` and `guardNamed` have checked who entered these.
    ...wanted(undefined, notificationemail),
    ...wanted(setter('slides'), namedIn(answers, asked)).slice(0, MOST_ADDRESSES),
    ...wanted(undefined, contacts.map(({ email }) => email)).slice(0, MOST_ADDRESSES), // prettier-ignore
  ];
  return [...new Set(all)];
}

/**
 * Mails the report to each in his own language, and to people without an account in the language of whoever has done the mission. Answers
 * to how many: blocked addresses get none.
 */
export async function sendReport(backend: Backend, mission: EntityBase, to: readonly string[], comment = ''): Promise<number> {
  const { database, outbox } = backend;
  const tenantId = String(mission._tenantRef);
  const blocked = database.collection('emailSuppressionList').find({ email: { inq: [...to] } }, tenantId);
  const people = database.collection('user').find({ email: { inq: [...to] } }, tenantId);
  const author = database.collection('user').get(String(mission['ownerRef']));
  const languageOf = (address: string): string =>
    String((people.find(({ email }) => email === address) ?? author)?.['language'] ?? 'en');
  const open = to.filter((each) => !blocked.some(({ email }) => email === each));
  if (!open.length) return 0;

  const aisle = database.collection('aisles').get(String(mission['aisleRef']));
  const address = await publicAddress(backend, tenantId, 'mission', { collectionName: 'missions', id: mission._id });
  for (const language of new Set(open.map(languageOf))) {
    const say = wordsFor(backend, tenantId, language);
    const params = { mission_name: say(String(mission['title'] ?? '')), user_fullname: mission['ownerDisplayName'] ?? '' };
    const title = say('%MISSIONREPORT%', params);
    const place = [mission['address'], aisle?.['title']].map((part) => String(part ?? ''));
    // Whoever has come by a link has no name.
    const who = mission['ownerDisplayName'] ? say('%MISSIONREPORTBODY%', params) : '';
    const body = [who, ...place, comment].filter(Boolean).join('\n');
    const content = { title, body, actionURL: address, actionText: say('%OPENREPORT%') };
    await outbox.send({
      kind: 'mail',
      to: open.filter((each) => languageOf(each) === language),
      subject: title,
      content,
      links: [address],
      tenantId,
    });
  }
  return open.length;
}
