/**
 * Opens alerts, confirmations, prompts, toasts, action sheets and modals for pages and services. One is opened at a time.
 * What is told or asked waits meanwhile. A sheet or a modal answers null, which is neither yes nor no, and so does whatever an
 * earlier tap has asked for already.
 */
import { Injectable, Type, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { TranslateService } from '@core/services/translate.service';
import { isWebHost } from '@helpers/device';
import { queryShadowSelector } from '@helpers/dom';
import { openLink, safeAddress } from '@helpers/open-link';
import { askedTwice } from '@design-system/foundation/overlays/asked-twice';
import type { DismissDetail, Overlay } from '@design-system/foundation/overlays/overlay';
import { OverlayEntrance } from '@design-system/foundation/overlays/overlay-entrance';
import type {
  ActionSheetOptions,
  AlertButton,
  AlertOptions,
  LeaveReason,
  OverlayModalOptions,
  ToastOptions,
} from '@design-system/foundation/overlays/overlay-options';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { ModalController, OverlayController } from './overlay-controller';

export interface ConfirmOptions extends Pick<
  AlertOptions,
  'header' | 'message' | 'icon' | 'cssClass' | 'img' | 'overlayId' | 'pinned' | 'isDevice'
> {
  acceptText?: string;
  cancelText?: string;
}

export interface RawModalOptions extends Omit<OverlayModalOptions, 'component' | 'componentProps' | 'delegate'> {
  component: Type<object> | string | HTMLElement | null | undefined;
  /** Values for the inputs and members of the component. */
  data?: object;
  /** Opens even while another overlay is being opened. */
  ignoreLoading?: boolean;
}

export interface ModalOptions extends RawModalOptions {
  /** Gets the opened modal as its member `modal`. */
  currentModalContext?: { modal?: ZuxIonModal } | null;
  /** The scroll position, in pixels, at which the modal's first scroll area begins. */
  scrollTop?: number;
}

@Injectable({ providedIn: 'root' })
export class DialogService {
  readonly toastPresented$ = new Subject<Overlay>();
  readonly modalOpened$ = new Subject<ZuxIonModal>();
  readonly modalClosed$ = new Subject<ZuxIonModal>();

  private readonly translate = inject(TranslateService);
  private readonly modalCtrl = inject(ModalController);
  private readonly toastCtrl = new OverlayController('zux-ion-toast-controller');
  private readonly actionsheetCtrl = new OverlayController('zux-action-sheet-controller');
  private readonly alertCtrl = new OverlayController('zux-ion-alert-controller');
  private readonly entrance = new OverlayEntrance();
  /** Toasts keep nothing waiting, and wait for nothing. */
  private readonly toastEntrance = new OverlayEntrance();
  /** Action sheets don't stop other dialogs from opening, but a double tap opens only one sheet. */
  private readonly sheetEntrance = new OverlayEntrance();

  /** True while this service is opening an overlay. */
  get loading(): boolean {
    return this.entrance.isBusy;
  }

  /** Resolves when no overlay is being opened. Wait for it before a modal that must open. */
  whenFree(): Promise<void> {
    return this.entrance.whenFree();
  }

  /** Resolves with true when the user has pressed the button. */
  alert(
    header?: string | null,
    message?: string | null,
    icon: string | null = null,
    cssClass: string | null = null,
    img: string | null = null,
    isDevice?: boolean,
  ): Promise<true | null> {
    return this.ask<true>({ header, message, icon, cssClass, img, isDevice }, (answer) => [
      { text: this.text('ZUVEXAOK'), handler: () => answer(true) },
    ]);
  }

  alertDismiss(): Promise<void> {
    return this.alertCtrl.dismiss();
  }

  alertGetOpened(): Promise<Map<number, Overlay>> {
    return this.alertCtrl.getOpened();
  }

  /** Asks for a new name; null when the user cancels. */
  rename(header?: string | null, message?: string | null, renameValue?: string): Promise<string | null> {
    return this.ask<string>({ header, message, rename: true, renameValue }, (answer) => [
      { text: this.text('CANCEL'), cancel: true, cssClass: 'danger', handler: () => answer(null) },
      { text: this.text('ZUVEXAOK'), handler: ({ newName }) => answer(newName?.trim() ?? null) },
    ]);
  }

  renameDismiss(): Promise<void> {
    return this.alertCtrl.dismiss();
  }

  /**
   * Resolves with true for yes and false for no. For actions that delete something set the class "danger": the button to
   * refuse then stands out.
   */
  confirm(options: ConfirmOptions): Promise<boolean | null> {
    const { acceptText, cancelText, cssClass, ...others } = options;
    return this.ask<boolean>({ pinned: false, ...others, cssClass: `confirm ${cssClass ?? ''}` }, (answer) => [
      { text: this.text(cancelText || 'ZUVEXANO'), cancel: true, cssClass: 'danger', handler: () => answer(false) },
      { text: this.text(acceptText || 'ZUVEXAYES'), handler: () => answer(true) },
    ]);
  }

  /** Shows a toast. Its `dismiss()` ends it. */
  async createToast(options: ToastOptions): Promise<Overlay> {
    return (await this.openToast(options)).toast;
  }

  /** Shows a toast and answers how it ended; `data` is set when the user has tapped on it. */
  async toast(options: ToastOptions): Promise<DismissDetail | null> {
    return (await this.openToast(options)).outcome;
  }

  toastRaw(options: ToastOptions): Promise<Overlay> {
    return this.createToast(options);
  }

  toastDismiss(): Promise<void> {
    return this.toastCtrl.dismiss();
  }

  toastGetOpened(): Promise<Map<number, Overlay>> {
    return this.toastCtrl.getOpened();
  }

  /** Opens an action sheet. On the desktop, with an anchor and its event, a menu opens instead, and there is no answer. */
  actionsheet(
    options: ActionSheetOptions,
    hostElement?: Element | null,
    event?: Event | null,
  ): Promise<DismissDetail | null> | undefined {
    if (!hostElement || !event || !isWebHost(hostElement)) return this.openActionSheet(options);
    event.stopPropagation();
    void this.openMenu(options, hostElement, event);
    return undefined;
  }

  actionsheetDismiss(): Promise<void> {
    return this.actionsheetCtrl.dismiss();
  }

  actionsheetDismissLatest(): Promise<void> {
    return this.actionsheetCtrl.closeLastOpened();
  }

  actionsheetGetOpened(): Promise<Map<number, Overlay>> {
    return this.actionsheetCtrl.getOpened();
  }

  /** Shows a component or an element in a modal, and answers with what the modal was dismissed with. */
  async modal<Data = unknown>(options: ModalOptions): Promise<DismissDetail<Data> | null> {
    const { enterAnimation = 'slideYEnterAnimation', leaveAnimation = 'slideYLeaveAnimation' } = options;
    const { currentModalContext, scrollTop = 0, ...others } = options;
    const opened = await this.openModal<Data>({
      ...others,
      enterAnimation,
      leaveAnimation,
      data: { ...options.data, ...(options.host && { customHost: true }) },
    });
    if (!opened) return null;
    const { modal, outcome } = opened;
    if (currentModalContext) currentModalContext.modal = modal;
    if (scrollTop > 0) void modal.onDidPresent(() => setTimeout(() => scrollInside(modal, scrollTop), 500));
    return outcome;
  }

  /** Shows a modal and answers the modal itself, through which the caller reaches the component inside. */
  async modalRaw(options: RawModalOptions): Promise<ZuxIonModal | null> {
    return (await this.openModal(options))?.modal ?? null;
  }

  /** Dismisses the modal with this id without asking. Pages use their `closeModal`, which closes the modal around them. */
  modalDismiss(data: unknown, role: string | undefined, overlayId: number): Promise<void> {
    return this.modalCtrl.dismiss(data, role, overlayId);
  }

  modalDismissLatest(): Promise<void> {
    return this.modalCtrl.closeLastOpened();
  }

  /** Closes all modals, the top one first. Answers false when one stays open because its work would be lost. */
  modalCloseAll(): Promise<boolean> {
    return this.closeEach('logout', () => true);
  }

  /**
   * Closes the modals that cover the page, as another page is about to open. Floating windows stay, and so do modals that
   * belong to a part of a page.
   */
  modalUncoverPage(): Promise<boolean> {
    return this.closeEach('page', (modal) => modal.takesFocus());
  }

  /**
   * Closes the modals inside a part of the page, as another page or record is about to open there. Answers false when one
   * stays because its work would be lost: then nothing else must open.
   */
  leave(place: Element | null | undefined): Promise<boolean> {
    return this.closeEach('page', (modal) => Boolean(place?.contains(modal)));
  }

  modalGetOpened(): Promise<Map<number, ZuxIonModal>> {
    return this.modalCtrl.getOpened();
  }

  updateOverlayId(newId: number, oldId: number): void {
    this.modalCtrl.updateOverlayId(newId, oldId);
  }

  /**
   * Shows a web page: in the system's browser, inside the client when the page can be embedded, or otherwise in a window of
   * its own, as most pages refuse to be embedded.
   */
  async frame(url: string, title = '', openExternally = false, isEmbeddable = false): Promise<void> {
    const source = safeAddress(url);
    if (!source) return;
    if (openExternally || !isEmbeddable) return void openLink(source, openExternally ? '_system' : '_blank');
    await this.modal({
      component: 'zux-form-iframe-dialog',
      data: { source, heading: this.text(title) },
      cssClass: 'fullscreen',
      enterAnimation: 'fadeEnterAnimation',
      leaveAnimation: 'fadeLeaveAnimation',
    });
  }

  private async closeEach(why: LeaveReason, isMeant: (modal: ZuxIonModal) => boolean): Promise<boolean> {
    const findTop = async (): Promise<ZuxIonModal | undefined> =>
      [...(await this.modalCtrl.getOpened()).values()].filter(isMeant).sort((one, other) => other.overlayId - one.overlayId)[0];
    for (let top = await findTop(); top; top = await findTop()) {
      await top.closeModal(undefined, false, why);
      if ((await findTop()) === top) return false;
    }
    return true;
  }

  private text(key?: string | null): string {
    return key ? this.translate.get(key) : '';
  }

  private ask<Answer>(
    options: AlertOptions,
    buttonsFor: (answer: (value: Answer | null) => void) => AlertButton[],
  ): Promise<Answer | null> {
    const texts = { header: this.text(options.header), message: this.text(options.message) };
    return this.entrance.ask(this.alertCtrl, { ...options, ...texts }, buttonsFor);
  }

  private async openToast(options: ToastOptions): Promise<{ toast: Overlay; outcome: Promise<DismissDetail> }> {
    const { duration = -1, progressEvent = null, closable = true } = options;
    const toast = await this.toastCtrl.create({
      ...options,
      message: this.text(options.message),
      closeButtonText: this.text(options.closeButtonText || 'ZUVEXAVIEW'),
      duration: progressEvent ? 0 : duration >= 0 ? duration : 3000,
      showCloseButton: options.showCloseButton ?? closable,
      progressEvent,
    });
    const outcome = this.toastEntrance.present(toast);
    this.toastPresented$.next(toast);
    return { toast, outcome };
  }

  private async openActionSheet(options: ActionSheetOptions): Promise<DismissDetail | null> {
    if (this.loading || this.sheetEntrance.isBusy) return null;
    return this.sheetEntrance.present(await this.sheetEntrance.create(this.actionsheetCtrl, { cssClass: 'danger', ...options }));
  }

  private async openMenu(options: ActionSheetOptions, hostElement: Element, event: Event): Promise<void> {
    const { showContextMenu } = await import('@design-system/foundation/overlays/presenters');
    await showContextMenu(event, {
      hostElement,
      contentButtons: options.buttons,
      multipleSelection: false,
      selectedItems: null,
      placement: options.placement,
      dialogTitle: null,
      className: options.cssClass,
      isDevice: options.isDevice,
    });
  }

  private async openModal<Data>(
    options: RawModalOptions,
  ): Promise<{ modal: ZuxIonModal; outcome: Promise<DismissDetail<Data>> } | null> {
    const { component, data, ignoreLoading, ...others } = options;
    if (!component || (this.loading && !ignoreLoading) || askedTwice.isAnswered(options)) return null;
    const componentProps = { ...data, isModal: true };
    const settings = { ...others, component, componentProps };
    const modal = await askedTwice.keep(options, () => this.entrance.create<ZuxIonModal>(this.modalCtrl, settings));
    if (!modal) return null;
    this.modalOpened$.next(modal);
    void modal.onDidDismiss(() => this.modalClosed$.next(modal));
    return { modal, outcome: this.entrance.present<Data>(modal) };
  }
}

function scrollInside(modal: ZuxIonModal, top: number): void {
  const area = queryShadowSelector<HTMLElement & { scrollToPoint?(x: number, y: number): unknown }>(modal, 'zux-ion-scroll');
  area?.scrollToPoint?.(0, top);
}
