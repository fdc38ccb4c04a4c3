/** What a tap on a tile offers, depending on the device, the layout and the settings of the field. */
import type { Webcam } from '@design-system/foundation/overlays/device-media';

export type CaptureType = 'photo' | 'video' | 'audio';
export type ImportKind = 'file-uploader' | 'gif' | 'unsplash' | 'user-images';
export type SourceAction = 'capture' | 'library' | 'view' | 'annotate' | 'delete' | 'tag' | Exclude<ImportKind, 'file-uploader'>;

export interface Source {
  action: SourceAction;
  /** A text key. */
  text: string;
  icon: string;
  webcam?: Webcam;
}

export interface SourceSituation {
  type: CaptureType;
  isNative: boolean;
  isWeb: boolean;
  hasItem: boolean;
  /** Whether this browser can't draw the photo, which becomes a picture when it is sent. */
  isUnseen?: boolean;
  allowLibrary?: boolean;
  allowAnnotate?: boolean;
  allowGif?: boolean;
  allowUnsplash?: boolean;
  allowUserImages?: boolean;
  asksTags?: boolean;
  hasTags?: boolean;
  webcams?: readonly Webcam[];
}

const VIEW = { photo: 'VIEWPHOTO', audio: 'LISTEN', video: 'ZUVEXAVIEW' };
export const TYPE_ICONS = { photo: 'camera', video: 'video', audio: 'microphone' };

export function sourcesOf(situation: SourceSituation): Source[] {
  const { type, isNative, isWeb, hasItem, isUnseen, asksTags, hasTags, webcams = [] } = situation;
  const isPhoto = type === 'photo';
  const text = `TAKEANEW${type.toUpperCase()}`;
  const taken: Source[] = isNative
    ? [{ action: 'capture', text, icon: TYPE_ICONS[type] }]
    : webcams.map((webcam) => ({ action: 'capture', text, icon: 'webcam', webcam }));
  const imported: [allowed: boolean | undefined, source: Source][] = [
    [situation.allowGif, { action: 'gif', text: 'IMPORTGIF', icon: 'gif' }],
    [situation.allowUnsplash, { action: 'unsplash', text: 'IMPORTUNSPLASH', icon: 'image' }],
    [situation.allowUserImages, { action: 'user-images', text: 'IMPORTUSERIMAGES', icon: 'import' }],
  ];
  const rows: [allowed: boolean | undefined, ...sources: Source[]][] = [
    [hasItem && !isUnseen, { action: 'view', text: VIEW[type], icon: 'eye' }],
    [!hasItem, ...taken],
    [
      situation.allowLibrary || (!hasItem && !isPhoto && !isNative),
      { action: 'library', text: 'IMPORTFROMLIBRARY', icon: 'photo-library' },
    ],
    [hasItem && isPhoto && !isUnseen && situation.allowAnnotate, { action: 'annotate', text: 'ANNOTATE', icon: 'pen' }],
    [hasItem, ...taken],
    [hasItem, { action: 'delete', text: isPhoto ? 'DELETEPHOTO' : 'DELETE', icon: 'delete' }],
    // On the desktop, the dialog for the library offers these.
    ...imported.map(([allowed, source]) => [isPhoto && !isWeb && allowed, source] as [boolean, Source]),
    [hasItem && asksTags, { action: 'tag', text: hasTags ? 'EDITTAG' : 'ADDNEWTAG', icon: 'tag' }],
  ];
  return rows.flatMap(([allowed, ...sources]) => (allowed ? sources : []));
}

/** If there is only one way, it is taken at once. Exceptions are webcams, whose names people should see first. */
export const needsMenu = (sources: readonly Source[], { type, isNative }: SourceSituation): boolean =>
  sources.length > 1 || (type === 'photo' && !isNative);
