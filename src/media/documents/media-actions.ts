/** The actions for a photo, video or sound that is shown over the whole screen. */
import { saveFileToDevice } from '@design-system/foundation/documents';
import type { ButtonConfig } from '@helpers/actions';
import { readPermissions, readSession, sendHostRequest } from '@helpers/host-bridge';
import { isSecuredDocTenant } from '@helpers/secured-media';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { DocumentRecord } from './document-record';

/** An address, the record of a file, or a list whose first entry counts. */
export type MediaEntry = string | DocumentRecord | (string | DocumentRecord)[] | null | undefined;

/**
 * Wrapping and flattening treats a single entry and a list alike. Null, undefined and an empty
 * list all end up as undefined.
 */
export const firstOf = (entry: MediaEntry): string | DocumentRecord | undefined => [entry].flat()[0] ?? undefined;

/**
 * Gives an empty string when there is no address, so callers needn't check for undefined.
 */
export function addressOf(entry: MediaEntry): string {
  const first = firstOf(entry);
  return (typeof first === 'string' ? first : first?._downloadURL) ?? '';
}

/**
 * A bare address becomes a record with only that field. No entry gives a record without an
 * address, which hides both actions below.
 */
const recordOf = (entry: MediaEntry): DocumentRecord => {
  const first = firstOf(entry);
  return typeof first === 'object' ? first : { _downloadURL: first };
};

export async function showMediaActions(entry: MediaEntry, host: Element, event?: Event): Promise<void> {
  const record = recordOf(entry);
  const url = record._downloadURL;
  // All three have to hold: the user is not external, has the permission to share by email, and
  // the tenant's documents are not secured.
  const canSend =
    !readSession<{ isExternal?: boolean }>()?.isExternal && readPermissions()['canShareByEmail'] && !isSecuredDocTenant();
  const buttons: ButtonConfig[] = [
    {
      text: translateKey('EMAIL'),
      icon: 'email',
      isVisible: () => Boolean(url && canSend),
      handler: () => sendHostRequest({ type: 'email-dialog', params: { item: record } }),
    },
    {
      text: translateKey('DOWNLOAD'),
      icon: 'download',
      isVisible: () => Boolean(url),
      // A bare address has no _filename, so the name is then passed as undefined.
      handler: () => url && saveFileToDevice(url, record._filename),
    },
  ];
  // The conditions are evaluated once, at this point, so the sheet gets only the buttons that
  // apply.
  await openActionSheet(
    buttons.filter(({ isVisible }) => isVisible?.()),
    undefined,
    undefined,
    host,
    event,
  );
}
