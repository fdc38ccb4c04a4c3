/**
 * Opens overlays for elements and pages, and returns their answers. Whoever asks for a modal or a menu while another overlay
 * opens gets null, and for a dialog that an earlier tap has opened an answer without data.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import type { ButtonConfig } from '@helpers/actions';
import { isNativeShell, isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { translateKey } from '@helpers/texts';
import { computeContextMenuPosition } from './context-menu-position';
import { DismissDetail, Overlay, overlayParent, setMembers } from './overlay';
import { entrance } from './overlay-entrance';
import type {
  ActionSheetOptions,
  AlertOptions,
  ContextMenuOptions,
  MenuSelection,
  OverlayModalOptions,
  ToastOptions,
} from './overlay-options';
import type { ZuxIonModal } from './zux-ion-modal';

export { computeContextMenuPosition };

export async function presentModal<Data = unknown>(
  component: unknown,
  props?: object | null,
  cssClass?: string | null,
  enterAnimation = 'slideYEnterAnimation',
  leaveAnimation = 'slideYLeaveAnimation',
  showBackdrop = false,
  displayFullscreenButton = true,
  host?: Element | null,
  watermarkLogo?: string,
  swipeCloseToRight?: boolean,
  forceCustomAnimationOnWeb?: boolean,
  modalEnterAnimationDuration?: number,
  modalLeaveAnimationDuration?: number,
  navigable?: boolean,
  onPresented?: () => void,
  isDevice?: boolean,
): Promise<DismissDetail<Data> | null> {
  const options: OverlayModalOptions & { swipeCloseToRight?: boolean } = {
    component,
    componentProps: props ?? {},
    cssClass,
    enterAnimation,
    leaveAnimation,
    showBackdrop,
    displayFullscreenButton,
    host,
    watermarkLogo,
    swipeCloseToRight,
    forceCustomAnimationOnWeb,
    modalEnterAnimationDuration,
    modalLeaveAnimationDuration,
    navigable,
    isDevice,
  };
  const onCreated = (modal: Overlay): void => void (onPresented && modal.onDidPresent(onPresented));
  return (await entrance.openModal<Data>({ ...options, onCreated }))?.answer ?? null;
}

/** Opens a dialog whose answer must not get lost: while another overlay is being opened, it waits. */
export async function presentInTurn<Data>(present: () => Promise<DismissDetail<Data> | null>): Promise<DismissDetail<Data>> {
  for (;;) {
    const answer = await present();
    if (answer) return answer;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/**
 * Closes the modal around the element, and returns `data` to its opener. If that modal has gone, nothing happens: whatever is
 * open now belongs to somebody else.
 */
export async function dismissTopModal(data: unknown, element: Element, role?: string): Promise<void> {
  await closestElement<Overlay>(element, 'zux-ion-modal')?.dismiss(data, role);
}

/** Closes the modal around the element as Escape does, so that the user is asked about what he has typed. */
export async function leaveModal(element: Element): Promise<void> {
  await closestElement<ZuxIonModal>(element, 'zux-ion-modal')?.closeModal();
}

/** True for the second button, false for the first, null when the alert was closed without either. */
export async function showConfirm(
  header?: string | null,
  buttonTexts = [translateKey('CANCEL'), translateKey('CONFIRM')],
  message?: string | null,
  cssClass?: string | null,
  img?: string | null,
  force = false,
  badge?: AlertOptions['badge'],
  link?: AlertOptions['link'],
): Promise<boolean | null> {
  const [refuse = '', accept] = buttonTexts;
  return entrance.confirm({ header, message, cssClass, img, badge, link }, refuse, accept, force);
}

/** Resolves with the new name, or with null. */
export async function showRename(
  header?: string | null,
  message?: string | null,
  renameValue?: string,
  cssClass?: string | null,
): Promise<string | null> {
  return entrance.rename({ header, message, cssClass, renameValue });
}

/** Resolves with the toast, so that callers can close it with `dismiss()`. */
export async function presentToast(options: ToastOptions): Promise<Overlay> {
  return (await entrance.openToast(options)).toast;
}

/** On the desktop, a menu beside `hostElement` replaces the sheet, if there is one: then the answer is null. */
export async function openActionSheet(
  buttons: ButtonConfig[],
  cssClass = 'danger',
  options: ActionSheetOptions = {},
  hostElement?: Element | null,
  event?: Event | null,
  placement?: 'below' | 'above',
): Promise<DismissDetail | null> {
  if (hostElement && isWebHost(hostElement)) {
    void showContextMenu(event, { multipleSelection: false, contentButtons: buttons, placement, hostElement });
    return null;
  }
  return entrance.openActionSheet({ buttons, cssClass, ...options });
}

/** Opens a menu beside an element, and resolves when it has closed. The menu itself runs the handler of the chosen entry. */
export async function showContextMenu(event: Event | null | undefined, options: ContextMenuOptions): Promise<void> {
  event?.stopPropagation?.();
  // The second click of a double click opens no second menu: its caller would be told that it has closed while the first one opens.
  if (entrance.isBusy) return;
  const menu = document.createElement('zux-context-menu-dialog');
  const { left, top, height, placement } = computeContextMenuPosition(options.hostElement, options.placement, menu);
  const area = overlayParent(options.isDevice);
  const corner = area.matches('.device-content') ? area.getBoundingClientRect() : { left: 0, top: 0 };
  Object.assign(menu.style, { left: `${left - corner.left}px`, top: `${top - corner.top}px`, opacity: '0' });
  menu.style.maxHeight = `${height - 16}px`;
  setMembers(menu, { ...options, className: options.className ?? '', placement, xPosition: left });
  options.contextMenuOpened?.emit();

  if (options.multipleSelection) {
    setMembers(menu, { initialSelectedItems: options.selectedItems });
    menu.addEventListener('selectionChanged', (changed) => {
      changed.stopPropagation();
      options.selectedItems = (changed as CustomEvent<MenuSelection>).detail;
    });
  }
  await presentModal(
    menu,
    null,
    'context-menu',
    'scaleEnterAnimation',
    'fadeLeaveAnimation',
    false,
    true,
    null,
    undefined,
    false,
    false,
    0.15,
    0.25,
    false,
    undefined,
    options.isDevice,
  );
  options.contextMenuClosed?.emit(options.multipleSelection ? options.selectedItems : null);
}

/** A text that must be fetched first is given as a promise, as browsers let nobody copy any more once a tap is over. */
export async function copyTextToClipboard(text: string | Promise<string>): Promise<void> {
  // Pages without HTTPS have no clipboard, and browsers that ask first may have been refused. The page itself may still copy.
  const isCopied = await copy(text)
    .catch(async () => copyFromPage(await text))
    .catch(() => false);
  const color = isCopied ? 'app-color' : 'danger';
  await presentToast({
    message: translateKey(isCopied ? 'COPIEDTOCLIPBOARD' : 'COPYFAILED'),
    duration: isCopied ? 2000 : 4000,
    icon: isCopied ? 'check' : 'warning',
    iconColor: color,
    cssClass: `${color} header`,
    position: 'top',
    showBackdrop: false,
    closable: true,
  });
}

async function copy(text: string | Promise<string>): Promise<boolean> {
  if (isNativeShell()) await nativeBridge().clipboard.write(await text);
  else if (typeof text === 'string') return copyFromPage(text);
  else {
    const content = text.then((fetched) => new Blob([fetched], { type: 'text/plain' }));
    await navigator.clipboard.write([new ClipboardItem({ 'text/plain': content })]);
  }
  return true;
}

function copyFromPage(text: string): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const area = document.createElement('textarea');
  area.value = text;
  Object.assign(area.style, { position: 'fixed', left: '-99999px', top: '0', opacity: '0' });
  document.body.append(area);
  area.focus();
  area.select();
  const isCopied = document.execCommand('copy');
  area.remove();
  focused?.focus();
  return isCopied;
}
