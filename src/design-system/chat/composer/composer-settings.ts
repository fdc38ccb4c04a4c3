/** What pages may ask of the composer, and what it tells them. */
import type { ChatMessageType } from '../../foundation/helpers/chat-media';
import type { Mention } from '@models/mention';
import type { AvatarUser } from '../../widgets/zux-avatar';
import type { Tab } from '../../widgets/tabs/zux-tabs';

/** "emoji" adds nothing: the keyboards of all systems have them. */
export type InputBarInputType = 'audio' | 'video' | 'gif' | 'gallery' | 'camera' | 'document' | 'emoji';

export interface InputTypeSettings {
  /** How many files at a time. */
  maxSize?: number;
  /** Its icon opens the files at once. */
  captureOnly?: boolean;
  /** The colour of its icon. */
  cssClass?: string;
}

export interface SecondaryActionSettings {
  allowInput?: Partial<Record<InputBarInputType, boolean>>;
  allowInputSettings?: Partial<Record<InputBarInputType, InputTypeSettings>>;
  maxMediaLimit?: number;
  /** Have an icon of their own beside the text. */
  showAsSecondaryIcon?: InputBarInputType[];
  /** Buttons that stand there while nobody types. */
  secondaryActions?: { icon: string; iconColor?: string; text?: string; handler(): unknown }[];
  secondaryIconSize?: string;
}

export interface CaptureIconSettings {
  icon?: string;
  iconSize?: string;
  /** Stands in place of the icon. */
  avatar?: AvatarUser | null;
}

export interface InputBarAdvancedOptions {
  allowMention?: boolean;
  /** Those named in the text that is changed. */
  mentions?: Mention[] | null;
  /** Only they can be named. */
  otherIds?: string[];
  /** Shows the page behind the first address. */
  allowUrlPreview?: boolean;
  /** Photos can be drawn on before they go. */
  allowAnnotation?: boolean;
  /** The library takes the place of the webcam. */
  showCaptureOption?: boolean;
  /** Several files go as one message. */
  groupImport?: boolean;
  /** Pictures stay files. */
  useImageFile?: boolean;
  /** What the files are kept for, such as "chat". */
  origin?: string;
  /** Of a sound, in seconds. */
  duration?: number;
  focusOnOpen?: boolean;
  keepFocusAfterAction?: boolean;
  blurAfterAction?: boolean;
  showQuickReaction?: boolean;
  /** Stands above the text; a key or a text. */
  topIndication?: string | null;
  /** Whom the text answers. */
  replyToUser?: AvatarUser | null;
  extraBottomDialogTab?: (Tab & { value: string })[];
}

/** A file that is chosen, recorded or stored already. */
export type MediaPayload = string | File | Record<string, unknown>;

export interface MediaInputDetail {
  type: ChatMessageType;
  payload: MediaPayload | MediaPayload[];
  options: {
    /** The page sends the file first. */
    requireUpload: boolean;
    annotationData?: unknown;
    dimensionData?: { width: number; height: number };
  };
}

export const DEFAULT_INPUTS: SecondaryActionSettings = {
  allowInput: { audio: false, video: true, gif: true, gallery: true, camera: true },
};

export const INPUT_ICONS: Partial<Record<InputBarInputType, string>> = {
  video: 'videocamera',
  audio: 'microphone',
  document: 'attachment',
  gif: 'gif',
  gallery: 'photo-library',
  camera: 'camera',
};

const DEFAULT_MAXIMUM = 1;

/** How many files of a type go at a time; without a type, of any. */
export const maximumOf = ({ allowInputSettings, maxMediaLimit }: SecondaryActionSettings, type?: InputBarInputType): number =>
  (type && allowInputSettings?.[type]?.maxSize) || maxMediaLimit || DEFAULT_MAXIMUM;

/** Fire, heart, clapping hands, party, lightning, tears of joy, a tear, full marks. */
export const QUICK_REACTIONS = ['🔥', '❤️', '👏', '🎉', '⚡️', '😂', '😢', '💯'];
