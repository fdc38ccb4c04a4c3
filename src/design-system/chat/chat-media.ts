/** Shows the photos and videos of a conversation over the whole screen. The user can draw on a photo there, and send it back. */
import { ChatMessageType } from '@helpers/chat-media';
import { isGifUrl, isVideoFile } from '@helpers/file-types';
import { storedNotes } from '@helpers/stored-notes';
import { openPhotoEditor, openSlidesMedia } from '../foundation/overlays/media-viewers';
import { dismissTopModal } from '../foundation/overlays/presenters';
import type { ChatMessageDisplay } from './chat-message-display';
import type { MediaInputDetail } from './composer/composer-settings';

/**
 * What the photo editor returns and takes again: the drawing is kept apart from the photo, whose
 * own file stays as it is.
 */
interface Notes {
  drawings?: string | null;
  annotations?: unknown;
}

/**
 * The wide element type lets `includes` take a message type that is null or missing.
 */
const SHOWN: (string | null | undefined)[] = [ChatMessageType.photo, ChatMessageType.video, ChatMessageType.gif];

/**
 * Takes the payload's address first, then `img` of older messages, then an empty string. The `?.`
 * is needed because `typeof null` is also `object`. An empty string as payload counts as an
 * address and doesn't fall back to `img`.
 */
export const addressOfMedium = ({ payload, img }: ChatMessageDisplay): string =>
  (typeof payload === 'object' ? payload?._downloadURL : payload) ?? img ?? '';

const notesOf = ({ options }: ChatMessageDisplay): Notes =>
  storedNotes<Notes['drawings'], unknown>(options?.annotationData as Notes | undefined);

/** `send` gets the photo on which the user has drawn. */
export async function openChatMedia(
  messages: readonly ChatMessageDisplay[],
  tapped: ChatMessageDisplay,
  send: (photo: MediaInputDetail) => unknown,
): Promise<void> {
  // Messages without an address are left out, so positions count the media alone: of a text, a
  // photo and a video, the video has index 1.
  const media = messages.filter((message) => SHOWN.includes(message.type) && addressOfMedium(message));
  // Compares by identity, so `tapped` must be one of the objects in `messages`; for a copy nothing
  // opens.
  const index = media.indexOf(tapped);
  if (index < 0) return;
  // One item for each medium in the same order, so that a slide's index fits both `items` and
  // `media`.
  const items = media.map((message) => {
    const value = addressOfMedium(message);
    return {
      value,
      src: value,
      type: message.type === ChatMessageType.video ? 'video' : 'photo',
      control: true,
      ...notesOf(message),
    };
  });
  // GIFs have the type `photo` in `items`, so only their address tells them apart.
  const canDraw = (at: number): boolean =>
    !isVideoFile(items[at].value) && items[at].type !== 'video' && !isGifUrl(items[at].value);
  const draw = async (button: Element, at: number): Promise<void> => {
    const { value, drawings, annotations } = items[at];
    const notes = await openPhotoEditor<Notes>({
      src: value,
      drawings,
      annotations,
      isReadonly: false,
      submitButton: { text: 'ZUVEXASEND', shape: 'rectangular', color: 'success', size: 'large' },
    });
    // No notes means nothing to send, and the viewer stays open.
    if (!notes) return;
    await dismissTopModal(undefined, button);
    const { dimensionData } = media[at].options ?? {};
    // The payload is the address already shown, so nothing needs uploading; the drawing travels
    // beside it as `annotationData`.
    const options = { requireUpload: false, annotationData: notes, dimensionData: dimensionData ?? undefined };
    send({ type: ChatMessageType.photo, payload: value, options });
  };
  const secondaryActions = [
    {
      icon: 'photo-annotated',
      text: 'ANNOTATE',
      isVisible: canDraw,
      // The element is read at once, since `currentTarget` is null after the dispatch and `draw`
      // waits for the editor first.
      handler: (event: Event, at: number) => draw(event.currentTarget as Element, at),
    },
    { icon: 'download', text: 'DOWNLOAD', handler: (_: Event, at: number) => downloadMedium(items[at].value) },
  ];
  await openSlidesMedia({ items, currentSlideIndex: index, isReadonly: true, showBottomContainer: false, secondaryActions });
}

/** Without a name the file gets that of its address. */
export async function downloadMedium(address: string, name?: string): Promise<void> {
  if (!address) return;
  // Loaded on the first download, so that opening the viewer doesn't need this module.
  const { saveFileToDevice } = await import('../foundation/documents');
  await saveFileToDevice(address, name);
}
