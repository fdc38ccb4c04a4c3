/** Shown in the first days of a company: the things that its administrators make one after the other, until the first campaign is there. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import { roleTitle } from '@design-system/cards/entries/session-titles';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateStoredText, userDisplayName } from '@helpers/text';
import '@design-system/widgets/people/zux-welcome-banner';
import type { Filters } from '@models/filters';
import { PagePart } from '@shell/pages/page-part';
import { firstValueFrom } from 'rxjs';
import { ONLY_CAMPAIGNS } from './home-series';

interface Action {
  text: string;
  icon: string;
  /**
   * May return a promise, which `take` awaits before it reads the records again.
   */
  work(): unknown;
}

interface Step {
  /** The key of the title. The same key with "STEP" at its end says what to do. */
  title: string;
  collectionName: string;
  /**
   * Narrows the records that count for this step, where the collection also holds others.
   */
  filters?: Filters;
  /** How many of them a new company has from the start, such as the group of everybody. */
  given?: number;
  /**
   * The last one is the main action: a click on the step itself runs it, and its button is the
   * solid one. The list must not be empty, because the template takes `at(-1)` without a check.
   */
  actions: Action[];
}

/** How many records are shown by name. */
const NAMED = 4;

/**
 * The steps read different kinds of records, so three sources are tried in turn. `||` is used
 * instead of `??` so that an empty text also passes on to the next source.
 */
const nameOf = (record: EntityBase & { title?: string }): string =>
  translateStoredText(record.title ?? '') || userDisplayName(record as object) || roleTitle(record);

/**
 * Nothing is drawn until the first reading has set `made`, so no step appears as open by mistake
 * while loading. The template pairs `steps[at]` with `made[at]` by index. An empty list of names
 * means that the step is still open: it then shows its number and its hint instead of the check
 * mark and the names.
 */
@Component({
  selector: 'app-first-steps',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (made(); as made) {
      <header>
        <zux-welcome-banner [user]="session.user" [subText]="isForLearning ? 'FIRSTSTEPSLEARNING' : 'FIRSTSTEPS'" />
        <span class="progress">
          <i [style.--done]="done() / steps.length" aria-hidden="true"></i>
          {{ 'STEPSDONE' | translate: { done: done(), all: steps.length } }}
        </span>
      </header>
      <ol>
        @for (step of steps; track step.title; let at = $index) {
          @let names = made[at];
          <li [class.next]="at === next()">
            <button type="button" class="step" (click)="take(step.actions.at(-1)!)">
              <span class="mark" [class.done]="names.length">
                @if (names.length) {
                  <zux-icon name="check" size="small" />
                } @else {
                  {{ at + 1 }}
                }
              </span>
              <span class="words">
                <strong>{{ step.title | translate: { smart_count: 2 } }}</strong>
                <span>{{ names.length ? names.join(', ') : (step.title + 'STEP' | translate) }}</span>
              </span>
              @if (at !== next()) {
                <zux-icon name="right" size="small" />
              }
            </button>
            @if (at === next()) {
              @for (action of step.actions; track action.text) {
                <zux-button color="app-color" [fill]="$last ? 'solid' : 'outline'" (click)="take(action)">
                  <zux-icon slot="start" [name]="action.icon" size="small" />
                  {{ action.text | translate }}
                </zux-button>
              }
            }
          </li>
        }
      </ol>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border-radius: var(--border-radius-08);
      background: var(--surface);
      box-shadow: var(--card-shadow);
    }
    header,
    li,
    .step,
    .progress {
      display: flex;
      align-items: center;
      gap: var(--spacing-16);
    }
    header {
      flex-wrap: wrap;
      justify-content: space-between;
      padding: var(--spacing-24);
    }
    zux-welcome-banner {
      margin: 0;
    }
    .progress,
    .words span {
      color: var(--ink-soft);
    }
    i {
      width: 8rem;
      height: 0.25rem;
      border-radius: 0.125rem;
      background: linear-gradient(to right, var(--app-color-ink) calc(100% * var(--done)), var(--line) 0);
    }
    ol {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      flex-wrap: wrap;
      padding-inline-end: var(--spacing-24);
      border-top: 1px solid var(--line);
    }
    .next {
      background: color-mix(in srgb, var(--app-color) var(--tint), transparent);
    }
    .step {
      flex: 1 1 20rem;
      min-width: 0;
      padding: var(--spacing-24);
      padding-inline-end: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      cursor: pointer;
    }
    .words {
      display: grid;
      flex: 1;
      gap: var(--spacing-04);
      min-width: 0;
    }
    .mark {
      display: grid;
      flex: none;
      place-items: center;
      box-sizing: border-box;
      width: 2rem;
      height: 2rem;
      border: 1px solid var(--line);
      border-radius: 50%;
    }
    .next .mark {
      border-color: transparent;
      background: var(--app-color-ink);
      color: var(--surface);
    }
    .mark.done {
      border-color: transparent;
      background: color-mix(in srgb, var(--success) var(--tint), transparent);
      color: var(--success-ink);
    }
  `,
})
export class FirstStepsComponent extends PagePart implements OnInit {
  /**
   * Must stay above `steps`, whose initialiser reads it; fields are set in the order in which they
   * are written.
   */
  protected readonly isForLearning = this.coreConfig.getAppType() === 'quelm';
  /**
   * Built once, and its order counts: the index is the number on the page and the place in `made`.
   * The learning edition leaves out the stores and ends with a course, which makes four steps;
   * otherwise there are five and the last is a campaign.
   */
  protected readonly steps: readonly Step[] = [
    { title: 'GROUPS', collectionName: 'groups', given: 1, actions: [this.inConsole('NEWGROUP', 'groups')] },
    { title: 'ACLROLES', collectionName: 'aclRole', actions: [this.inConsole('NEWROLE', 'aclRole')] },
    ...(this.isForLearning ? [] : [this.stores]),
    {
      title: 'USERS',
      collectionName: 'user',
      actions: [{ text: 'INVITEUSER', icon: 'email', work: () => this.utils.inviteUsers() }],
    },
    this.isForLearning
      ? {
          title: 'FIRSTCOURSETITLE',
          collectionName: 'plans',
          actions: [{ text: 'COURSESMANAGER', icon: 'courses', work: () => this.goTo('coursesmanager') }],
        }
      : {
          title: 'FIRSTCAMPAIGNTITLE',
          collectionName: 'missiondescriptions',
          filters: ONLY_CAMPAIGNS,
          actions: [{ text: 'CAMPAIGNS', icon: 'campaign', work: () => this.goTo('campaigns') }],
        },
  ];
  /** For each step, the names of the records that exist. */
  protected readonly made = signal<string[][] | undefined>(undefined);
  /**
   * Counts finished steps wherever they stand. With `[['A'], [], ['B'], [], []]` this is 2, and
   * the progress bar is filled to 2 / 5.
   */
  protected readonly done = computed(() => this.made()?.filter((names) => names.length).length ?? 0);
  /**
   * The first open step, even if later ones are finished: 1 in the example above. It is -1 when
   * all are finished, so no step is highlighted, and undefined before the first reading.
   */
  protected readonly next = computed(() => this.made()?.findIndex((names) => !names.length));

  /**
   * Assigned in `ngOnInit`; `take` must not run before that. The template keeps to this, since its
   * buttons appear only after a reading.
   */
  private readAgain!: () => Promise<void>;

  ngOnInit(): void {
    const collections = this.steps.map(({ collectionName }) => collectionName);
    // `keepRead` gets the collections of the steps together with the way to read them. The
    // function it returns is kept, so that `take` can ask for a new reading.
    this.readAgain = this.keepRead(collections, () => this.read());
  }

  /**
   * The action is awaited first, so that a record it has made can show up in the reading. If it
   * fails, there is no new reading. `work` is taken out of its object, so it has to be an arrow
   * function that doesn't need the action as `this`.
   */
  protected async take({ work }: Action): Promise<void> {
    await work();
    await this.readAgain();
  }

  /**
   * A getter, because `steps` uses it while the fields are being set. A field declared down here
   * would still be undefined at that moment.
   */
  private get stores(): Step {
    return {
      title: 'LOCATIONPLURAL',
      collectionName: 'locations',
      actions: [
        this.inConsole('NEWSTORE', 'locations', true),
        { text: 'IMPORTSTORES', icon: 'file-upload', work: () => this.utils.importIntoList({ collectionName: 'locations' }) }, // prettier-ignore
      ],
    };
  }

  /**
   * Nothing opens when the action is built; `work` calls `showConfiguration` on the click. `isNew`
   * is passed on as it is, and of the steps only the stores set it.
   */
  private inConsole(text: string, list: string, isNew = false): Action {
    return { text, icon: 'plus', work: () => this.utils.showConfiguration(list, isNew) };
  }

  private async read(): Promise<void> {
    // The collections are read side by side. `Promise.all` returns the results in the order of
    // `steps`, whichever answer comes first, and the template's pairing by index depends on that.
    const made = this.steps.map(async ({ collectionName, filters, given = 0 }) => {
      const asked = { collectionName, filters, limit: NAMED, include: [], noCount: true as const };
      // Takes the first answer and then ends the subscription. A stream that closes without an
      // answer rejects, and so does the whole reading.
      const records = await firstValueFrom(this.broker.getAll(asked));
      // The user who reads this is not counted.
      const others = records.filter(({ _id }) => _id !== this.session.userId);
      // `others` decides whether the step is finished, but the names come from all `records`. One
      // group with `given: 1` leaves the step open; two groups finish it and both are named. In
      // the same way the reader alone doesn't finish the users' step, but is named as soon as
      // someone else is there.
      return others.length > given ? records.map(nameOf) : [];
    });
    // Set once for all steps, so the progress never shows a half-read state. If one request fails,
    // the earlier value stays.
    this.made.set(await Promise.all(made));
  }
}
