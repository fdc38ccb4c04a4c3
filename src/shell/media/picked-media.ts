/** Brings chosen media into one form for all callers. */
import type { EntityBase } from '@contract/wire';
import { mediaEndings } from '@helpers/file-types';
import { type Filters, is, oneOf } from '@models/filters';
import type { MediaMode } from './media-picker.flows';

/** Stands beside the fields of the original file or GIF. */
export interface PickedMedia extends Partial<EntityBase> {
  _downloadURL: string;
  value: string;
  mediaDimension?: unknown;
}

interface Chosen extends Partial<EntityBase> {
  _downloadURL?: string;
  embed_url?: string;
  url?: string;
  value?: string;
  mediaDimension?: unknown;
}

export function asPicked(item: Chosen | string): PickedMedia {
  if (typeof item === 'string') return { _downloadURL: item, value: item };
  const address = item._downloadURL || item.embed_url || item.url || item.value || '';
  const dimension = Array.isArray(item.mediaDimension) ? (item.mediaDimension as unknown[])[0] : item.mediaDimension;
  return { ...item, _downloadURL: address, value: address, mediaDimension: dimension };
}

/**
 * Conditions for stored files of the wanted kinds. For pictures only types that browsers can show; sounds and videos have
 * many names for their types.
 */
export function filesFilter(modes: readonly MediaMode[]): Filters {
  const pictures = mediaEndings('image').map((ending) => `image/${ending}`);
  const played = (['video', 'audio'] as const).filter((kind) => modes.includes(kind));
  return [
    ...(modes.includes('image') ? [[oneOf('mimeType', pictures)]] : []),
    ...played.map((kind) => [is('mimeType', 'like', `${kind}/`)]),
  ];
}
