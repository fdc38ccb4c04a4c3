/** What pages can set for the composer, and what its events tell them. */
import type { ChatMessageType } from '@helpers/chat-media';
import type { Mention } from '@models/mention';
import type { AvatarUser } from '../../widgets/zux-avatar';
import type { Tab } from '../../widgets/tabs/zux-tabs';

/** "emoji" adds no button: the keyboards of all systems have emojis. */
export type InputBarInputType = 'audio' | 'video' | 'gif' | 'gallery' | 'camera' | 'document' | 'emoji';

export interface InputTypeSettings {
  /** How many files can be sent at a time. */
  maxSize?: number;
  /** The icon opens the choice of files at once, without a menu. */
  captureOnly?: boolean;
  /** The colour of the icon. */
  cssClass?: string;
}

export interface SecondaryActionSettings {
  allowInput?: Partial<Record<InputBarInputType, boolean>>;
  allowInputSettings?: Partial<Record<InputBarInputType, InputTypeSettings>>;
  maxMediaLimit?: number;
  /** Ways that have an icon of their own beside the text. */
  showAsSecondaryIcon?: InputBarInputType[];
  /** Buttons that stand beside the text while nobody types. */
  secondaryActions?: { icon: string; iconColor?: string; text?: string; handler(): unknown }[];
  secondaryIconSize?: string;
}

export interface CaptureIconSettings {
  icon?: string;
  iconSize?: string;
  /** Shown in place of the icon. */
  avatar?: AvatarUser | null;
}

export interface InputBarAdvancedOptions {
  allowMention?: boolean;
  /** The people who are named in a message that is being changed. */
  mentions?: Mention[] | null;
  /** Only people with these ids can be named. */
  otherIds?: string[];
  /** Shows a preview of the page behind the first address in the text. */
  allowUrlPreview?: boolean;
  /** Lets the user draw on photos before they are sent. */
  allowAnnotation?: boolean;
  /** Offers the photo library in place of the webcam. */
  showCaptureOption?: boolean;
  /** Sends several files as one message. */
  groupImport?: boolean;
  /** Hands pictures over as files. */
  useImageFile?: boolean;
  /** The purpose for which files are uploaded, such as "chat". */
  origin?: string;
  /** The greatest length of a sound, in seconds. */
  duration?: number;
  focusOnOpen?: boolean;
  keepFocusAfterAction?: boolean;
  blurAfterAction?: boolean;
  showQuickReaction?: boolean;
  /** A line above the text; a text key or a text. */
  topIndication?: string | null;
  /** The person whom the text answers. */
  replyToUser?: AvatarUser | null;
  extraBottomDialogTab?: (Tab & { value: string })[];
}

/** A file that was chosen or recorded, or one that is stored already. */
export type MediaPayload = string | File | Record<string, unknown>;

export interface MediaInputDetail {
  type: ChatMessageType;
  payload: MediaPayload | MediaPayload[];
  options: {
    /** The page has to upload the file before it sends the message. */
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

/** How many files of a type can be sent at a time; without a type, how many of any. */
export const maximumOf = ({ allowInputSettings, maxMediaLimit }: SecondaryActionSettings, type?: InputBarInputType): number =>
  (type && allowInputSettings?.[type]?.maxSize) || maxMediaLimit || DEFAULT_MAXIMUM;

/** Fire, heart, clapping hands, party, lightning, tears of joy, a tear, full marks. */
export const QUICK_REACTIONS = ['🔥', '❤️', '👏', '🎉', '⚡️', '😂', '😢', '💯'];
