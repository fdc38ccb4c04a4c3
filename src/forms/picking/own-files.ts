/**
 * Prepares files from the user's own computer that are added in a picker of documents: gives them safe names, and crops
 * pictures or makes them smaller.
 */
import { safeFileName } from '@helpers/files';
import { isImageFile } from '@helpers/file-types';
import { asDrawable, damageText, isDamage, withType } from '@helpers/phone-photos';
import { resizeImageFile } from '@helpers/resize-image';
import { translateKey } from '@helpers/texts';
import { presentInTurn, presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { loadElement } from '@design-system/element-registry';

export interface FileRules {
  multiple?: boolean;
  max?: number | null;
  /** The permitted file types, as in the `accept` attribute of an `<input>`: "image/*,.pdf". */
  accept?: string;
  crop?: string;
  maxWidth?: number;
  maxHeight?: number;
}

/**
 * Undefined when one of the files cannot be used, which the user is told, or when he cancels the cropping of a picture. Damaged pictures are
 * only left out.
 */
export async function prepareFiles(chosen: readonly File[], rules: FileRules): Promise<File[] | undefined> {
  const most = rules.multiple ? rules.max || Infinity : 1;
  const prepared: File[] = [];
  const damaged: string[] = [];
  const tell = (text: string) => showConfirm(translateKey('FILE'), [translateKey('ZUVEXAOK')], text);
  try {
    // One file after the other, because for each picture a dialog for cropping may open.
    for (const file of chosen.slice(0, most)) {
      const ready = await prepare(file, rules).catch((error: unknown) => {
        if (!isDamage(error)) throw error;
        damaged.push(file.name);
      });
      if (ready === 'cancelled') return undefined;
      if (ready) prepared.push(ready);
    }
  } catch {
    await tell(translateKey('FILEERROR'));
    return undefined;
  }
  if (damaged.length) await tell(damageText(damaged));
  return prepared.length ? prepared : undefined;
}

async function prepare(given: File, { accept, crop, maxWidth, maxHeight }: FileRules): Promise<File | 'cancelled'> {
  const file = withType(given);
  if (!fits(file, accept)) throw new Error('Such files are not taken');
  const sent = new File([file], safeFileName(file.name), { type: file.type });
  if (!isImageFile(sent) || !(crop || maxWidth || maxHeight)) return sent;
  const named = await asDrawable(sent);
  if (!crop) return resizeImageFile(named, maxWidth, maxHeight);
  await loadElement('zux-image-cropper-dialog');
  const props = { heading: translateKey('RESIZE'), file: named, crop, imageWidth: maxWidth, imageHeight: maxHeight };
  const { data } = await presentInTurn(() => presentModal<Blob>('zux-image-cropper-dialog', props, 'fullscreen'));
  return data ? new File([data], named.name, { type: data.type || named.type }) : 'cancelled';
}

function fits({ name, type }: File, accept = ''): boolean {
  const kinds = accept
    .split(',')
    .map((kind) => kind.trim().toLowerCase())
    .filter(Boolean);
  return !kinds.length || kinds.some((kind) => (kind.startsWith('.') ? name.toLowerCase().endsWith(kind) : matches(type, kind)));
}

const matches = (type: string, kind: string): boolean =>
  kind.endsWith('/*') ? type.startsWith(kind.slice(0, -1)) : type === kind || kind === '*';
