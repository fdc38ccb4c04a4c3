/**
 * Opens alerts, confirmations, prompts, toasts, action sheets and modals for pages and services. Only one overlay opens at a
 * time. Meanwhile, questions and messages wait; modals and sheets don't open, and answer null. After a double tap, a modal opens
 * only once.
 */
import { Injectable, Type, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { TranslateService } from '@core/services/translate.service';
import { isWebHost } from '@helpers/device';
import { queryShadowSelector } from '@helpers/dom';
import { openLink, safeAddress } from '@helpers/open-link';
import { actionSheets, alerts, modals, toasts } from '@design-system/foundation/overlays/controllers';
import type { DismissDetail, Overlay } from '@design-system/foundation/overlays/overlay';
import { entrance } from '@design-system/foundation/overlays/overlay-entrance';
import type {
  ActionSheetOptions,
  AlertOptions,
  LeaveReason,
  OverlayModalOptions,
  ToastOptions,
} from '@design-system/foundation/overlays/overlay-options';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { escapeMarkup } from '@helpers/escape-markup';
import { ComponentDelegate } from './component-delegate';

/** A text key or markup; plain texts come as a list of lines, which are shown as they stand. */
export type DialogText = string | readonly string[] | null;

export interface ConfirmOptions extends Pick<
  AlertOptions,
  'icon' | 'cssClass' | 'img' | 'overlayId' | 'pinned' | 'isDevice' | 'signal'
> {
  header?: DialogText;
  message?: DialogText;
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
  private readonly delegate = inject(ComponentDelegate);

  /** True while an overlay opens. */
  get loading(): boolean {
    return entrance.isBusy;
  }

  /** Resolves when no overlay is being opened. Wait for it before a modal that must open. */
  whenFree(): Promise<void> {
    return entrance.whenFree();
  }

  /** Resolves with true when the user has pressed the button. */
  alert(
    header?: DialogText,
    message?: DialogText,
    icon: string | null = null,
    cssClass: string | null = null,
    img: string | null = null,
    isDevice?: boolean,
    signal?: AbortSignal,
  ): Promise<true | null> {
    return entrance.ask<true>({ ...this.texts({ header, message }), icon, cssClass, img, isDevice, signal }, (answer) => [
      { text: this.text('ZUVEXAOK'), handler: () => answer(true) },
    ]);
  }

  alertDismiss(): Promise<void> {
    return alerts.dismiss();
  }

  alertGetOpened(): Promise<Map<number, Overlay>> {
    return alerts.getOpened();
  }

  /** Asks for a new name; null when the user cancels. */
  rename(header?: string | null, message?: string | null, renameValue?: string): Promise<string | null> {
    return entrance.rename({ ...this.texts({ header, message }), renameValue });
  }

  renameDismiss(): Promise<void> {
    return alerts.dismiss();
  }

  /**
   * Resolves with true for yes and false for no. For actions that delete something set the class "danger": the button to
   * refuse then stands out.
   */
  confirm(options: ConfirmOptions): Promise<boolean | null> {
    const { acceptText, cancelText, cssClass, ...others } = options;
    return entrance.confirm(
      { pinned: false, ...others, ...this.texts(options), cssClass: `confirm ${cssClass ?? ''}` },
      this.text(cancelText || 'ZUVEXANO'),
      this.text(acceptText || 'ZUVEXAYES'),
    );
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
    return toasts.dismiss();
  }

  toastGetOpened(): Promise<Map<number, Overlay>> {
    return toasts.getOpened();
  }

  /** Opens an action sheet. On the desktop, with an anchor and its event, a menu opens instead, and there is no answer. */
  actionsheet(
    options: ActionSheetOptions,
    hostElement?: Element | null,
    event?: Event | null,
  ): Promise<DismissDetail | null> | undefined {
    if (!hostElement || !event || !isWebHost(hostElement)) return entrance.openActionSheet(options);
    event.stopPropagation();
    void this.openMenu(options, hostElement, event);
    return undefined;
  }

  actionsheetDismiss(): Promise<void> {
    return actionSheets.dismiss();
  }

  actionsheetDismissLatest(): Promise<void> {
    return actionSheets.closeLastOpened();
  }

  actionsheetGetOpened(): Promise<Map<number, Overlay>> {
    return actionSheets.getOpened();
  }

  /** Shows a component or an element in a modal, and answers with what the modal was dismissed with. */
  async modal<Data = unknown>(options: ModalOptions): Promise<DismissDetail<Data> | null> {
    const { enterAnimation = 'slideYEnterAnimation', leaveAnimation = 'slideYLeaveAnimation' } = options;
    const { currentModalContext, scrollTop = 0, ...others } = options;
    const data = { ...options.data, ...(options.host && { customHost: true }) };
    const opened = await this.openModal<Data>({ ...others, enterAnimation, leaveAnimation, data }, (modal) => {
      if (currentModalContext) currentModalContext.modal = modal;
      if (scrollTop > 0) void modal.onDidPresent(() => setTimeout(() => scrollInside(modal, scrollTop), 500));
    });
    return opened?.modal ? opened.answer : null;
  }

  /** Shows a modal and answers the modal itself, through which the caller reaches the component inside. */
  async modalRaw(options: RawModalOptions): Promise<ZuxIonModal | null> {
    return (await this.openModal(options))?.modal ?? null;
  }

  /** Dismisses the modal with this id without asking. Pages use their `closeModal`, which closes the modal around them. */
  modalDismiss(data: unknown, role: string | undefined, overlayId: number): Promise<void> {
    return modals.dismiss(data, role, overlayId);
  }

  modalDismissLatest(): Promise<void> {
    return modals.closeLastOpened();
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
    return modals.getOpened();
  }

  updateOverlayId(newId: number, oldId: number): void {
    modals.updateOverlayId(newId, oldId);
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
      [...(await modals.getOpened()).values()].filter(isMeant).sort((one, other) => other.overlayId - one.overlayId)[0];
    for (let top = await findTop(); top; top = await findTop()) {
      await top.closeModal(undefined, false, why);
      if ((await findTop()) === top) return false;
    }
    return true;
  }

  private text(text?: DialogText): string {
    if (typeof text === 'string') return text && this.translate.get(text);
    return (text ?? []).map(escapeMarkup).join('<br>');
  }

  private texts({ header, message }: Pick<ConfirmOptions, 'header' | 'message'>): { header: string; message: string } {
    return { header: this.text(header), message: this.text(message) };
  }

  private async openToast(options: ToastOptions): Promise<{ toast: Overlay; outcome: Promise<DismissDetail> }> {
    const { duration = -1, progressEvent = null, closable = true } = options;
    const opened = await entrance.openToast({
      ...options,
      message: this.text(options.message),
      closeButtonText: this.text(options.closeButtonText || 'ZUVEXAVIEW'),
      duration: progressEvent ? 0 : duration >= 0 ? duration : 3000,
      showCloseButton: options.showCloseButton ?? closable,
      progressEvent,
    });
    this.toastPresented$.next(opened.toast);
    return opened;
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

  private async openModal<Data>(options: RawModalOptions, onCreated?: (modal: ZuxIonModal) => void) {
    const { component, data, ignoreLoading: isUrgent, ...others } = options;
    if (!component) return null;
    return entrance.openModal<Data>({
      ...others,
      component,
      componentProps: { ...data, isModal: true },
      delegate: this.delegate,
      isUrgent,
      onCreated: (modal) => {
        this.modalOpened$.next(modal);
        void modal.onDidDismiss(() => this.modalClosed$.next(modal));
        onCreated?.(modal);
      },
    });
  }
}

function scrollInside(modal: ZuxIonModal, top: number): void {
  const area = queryShadowSelector<HTMLElement & { scrollToPoint?(x: number, y: number): unknown }>(modal, 'zux-ion-scroll');
  area?.scrollToPoint?.(0, top);
}
