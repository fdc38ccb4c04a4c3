/** Draws an element anew after each change of its draft. It also works when the element is removed from the page and added again. */
import type { ReactiveController, ReactiveControllerHost } from 'lit';
import type { CreatorDraft } from './creator-draft';

export class DraftFollower implements ReactiveController {
  private followed?: CreatorDraft;
  private unfollow?: () => void;

  constructor(private readonly host: ReactiveControllerHost & { readonly draft: CreatorDraft }) {
    host.addController(this);
  }

  hostConnected(): void {
    this.host.requestUpdate();
  }

  hostDisconnected(): void {
    this.unfollow?.();
    this.followed = undefined;
  }

  hostUpdate(): void {
    const { draft } = this.host;
    if (draft === this.followed) return;
    this.unfollow?.();
    this.unfollow = draft.follow(() => this.host.requestUpdate());
    this.followed = draft;
  }
}
