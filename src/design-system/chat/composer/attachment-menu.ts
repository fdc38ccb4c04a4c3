/** The menu of the icon beside the text. */
import type { InputBarInputType, SecondaryActionSettings } from './composer-settings';

export type AttachmentWay = 'photo' | 'video' | 'gallery' | 'document' | 'audio' | 'gif';

export interface AttachmentOption {
  way: AttachmentWay;
  /** A text key. */
  text: string;
  description: string;
  icon: string;
}

/**
 * The order here is the order in the menu. `input` names the switch in `allowInput` that an entry
 * needs; the photo has none, so no switch can hide it.
 */
const OPTIONS: (AttachmentOption & { input?: InputBarInputType; isForPhones?: true })[] = [
  { way: 'photo', text: 'PHOTO', description: 'TAKEANEWPHOTO', icon: 'camera', isForPhones: true },
  { way: 'video', text: 'VIDEO', description: 'TAKEANEWVIDEO', icon: 'videocamera', isForPhones: true, input: 'video' },
  { way: 'gallery', text: 'GALLERY', description: 'PICKFROMLIBRARY', icon: 'photo-library', input: 'gallery' },
  { way: 'document', text: 'DOCUMENT', description: 'ADDAFILE', icon: 'file', input: 'document' },
  { way: 'audio', text: 'AUDIO', description: 'TAKEANEWAUDIO', icon: 'microphone', input: 'audio' },
  { way: 'gif', text: 'GIF', description: 'SELECTGIF', icon: 'gif', input: 'gif' },
];

/**
 * A switch counts only when it is exactly true, so a missing one hides its entry just as false
 * does. With `{ gallery: true }` the web offers the gallery alone, and phones offer photo and
 * gallery. The last step drops `input` and `isForPhones` from the result.
 */
export const attachmentOptions = ({ allowInput = {} }: SecondaryActionSettings, isWeb: boolean): AttachmentOption[] =>
  OPTIONS.filter(({ input, isForPhones }) => (!input || allowInput[input] === true) && !(isForPhones && isWeb)).map(
    ({ way, text, description, icon }) => ({ way, text, description, icon }),
  );
