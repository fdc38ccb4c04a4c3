/** Lets staff enter how many customers are in the store now, including those without a visit. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { generateUniqueId } from '@helpers/ids';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import '@forms/choosing/zux-form-number-picker';
import type { Location } from '@models/location.model';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { PagePart } from '@shell/pages/page-part';

/**
 * The picker works on the total, but only the part without a visit can change here. So the total
 * is split on input, and on saving only the difference to the store's last known number is sent.
 */
@Component({
  selector: 'app-waitlist-serving-detail',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header closeIcon="close" (closed)="close()">{{ 'WAITLISTUNREGSERVINGTITLE' | translate }}</app-page-header>
    <div class="content">
      <p>{{ 'WAITLISTUNREGSERVINGDESCR1' | translate }}</p>
      <p>{{ 'WAITLISTUNREGSERVINGDESCR2' | translate }}</p>
      <h2 id="serving">{{ 'WAITLISTNBSERVING' | translate }}</h2>
      <zux-form-number-picker
        aria-labelledby="serving"
        [ariaLabel]="'WAITLISTNBSERVING' | translate"
        [useButtons]="true"
        [min]="minServing()"
        [max]="maxServing()"
        [value]="totalServing()"
        (inputChanged)="onInputChanged($event)"
      />
      <div role="status">
        @if (!validity()) {
          <p class="refusal">
            {{
              (unregServing() < 0 ? 'TYPENUMBERGREATERTHAN' : 'TYPENUMBERLOWERTHAN')
                | translate: { min: minServing(), max: maxServing() ?? 0 }
            }}
          </p>
        }
        @if (location()?.maxServingActive) {
          <p>{{ 'WAITLISTMAXOCCUPANCY' | translate: { count: maxServing() ?? 0 } }}</p>
        }
        <p>{{ 'WAITLISTNBREGSERVING' | translate: { count: totalServing() } }}</p>
        @if (unregServing()) {
          <p class="unregistered">{{ 'WAITLISTNBUNREGSERVING' | translate: { count: unregServing() } }}</p>
        }
      </div>
      <zux-button size="large" color="app-color" [disabled]="!validity() || isLoading()" (click)="onSave()">
        {{ 'ZUVEXASAVE' | translate }}
      </zux-button>
    </div>
  `,
  styles: `
    .content {
      display: grid;
      gap: var(--spacing-16);
      justify-items: center;
      overflow: auto;
      padding: var(--spacing-24) var(--spacing-16);
      text-align: center;
    }
    p,
    h2 {
      margin: 0;
    }
    p {
      color: var(--ink-soft);
    }
    h2 {
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    .unregistered {
      color: var(--app-color-ink);
      font-weight: var(--font-weight-700);
    }
    .refusal {
      color: var(--danger-ink);
    }
    zux-button {
      width: min(100%, 24rem);
    }
  `,
})
export class WaitlistServingDetailComponent extends PagePart implements OnInit {
  /** Input */
  readonly location = signal<Location | undefined>(undefined);

  /**
   * Below zero while the user has entered less than the registered customers: a total of 2 with 3
   * registered gives -1. The template needs the sign to choose the right message.
   */
  protected readonly unregServing = signal(0);
  /**
   * Customers with a visit cannot be removed here, so their number is the lowest total.
   */
  protected readonly minServing = computed(() => this.location()?.numServing ?? 0);
  /**
   * Undefined means no limit; the comparisons below replace it with Infinity.
   */
  protected readonly maxServing = computed(() => (this.location()?.maxServingActive ? this.location()?.maxServing : undefined));
  protected readonly totalServing = computed(() => this.minServing() + this.unregServing());
  /**
   * Set by hand and not computed, because refresh also has to reset it when the store changes.
   */
  protected readonly validity = signal(true);
  private readonly locations = inject(LocationsService);
  /** The change that was sent last. It may have arrived although its answer got lost. */
  private tried?: { inc: number; id: string };

  ngOnInit(): void {
    // Without a status there is nothing pending, so the entry starts at the store's own number.
    // The opener must have set location by now.
    this.refresh();
  }

  /** The store's status has changed. What the user has entered stays, as long as it is still possible. */
  refresh(status?: Location): void {
    // Must be worked out before location is replaced, because known reads from it. With 2 known
    // and 5 entered, 3 are pending; if the new status says 4, the entry becomes 7.
    const pending = status ? this.unregServing() - this.known : 0;
    if (status) this.location.set(status);
    const wanted = this.known + pending;
    const most = this.maxServing() ?? Infinity;
    // An entry that no longer fits gives way to the store's number. If 2 were known and 0 entered,
    // -2 is pending; a new status of 1 would lead to -1, so 1 is shown.
    this.unregServing.set(wanted < 0 || this.minServing() + wanted > most ? this.known : wanted);
    // The number is now either within the limits or the store's own, so an earlier refusal no
    // longer applies.
    this.validity.set(true);
  }

  /**
   * Follows location, so it changes with each new status, while unregServing holds what the user
   * has entered.
   */
  private get known(): number {
    return this.location()?.numNotRegisteredServing ?? 0;
  }

  protected onInputChanged(event: CustomEvent<{ value?: number | null } | number | null>): void {
    event.stopPropagation();
    const { detail } = event;
    // The detail may be a bare number or an object with a value. Null has the type object too,
    // hence the optional access.
    const total = typeof detail === 'object' ? detail?.value : detail;
    // An emptied field counts as 0. With 3 registered customers that gives -3, which is refused
    // below.
    this.unregServing.set((total ?? 0) - this.minServing());
    const unregistered = this.unregServing();
    const isTooMany = this.totalServing() > (this.maxServing() ?? Infinity);
    // If there are too many customers already, any lower number is accepted.
    this.validity.set(unregistered >= 0 && (!isTooMany || unregistered < this.known));
  }

  /**
   * The argument is true after a save and undefined when the header's close icon is used, so the
   * two can be told apart.
   */
  protected close(isSaved?: true): Promise<void> {
    return dismissTopModal(isSaved, this.el.nativeElement);
  }

  protected async onSave(): Promise<void> {
    // Stops a second click from sending the same change twice while the first is under way.
    if (this.isLoading()) return;
    this.setLoading(true);
    try {
      const inc = this.unregServing() - this.known;
      // Saving the same difference again after a failure reuses the id, so the repeat can be
      // recognised as the same change. Another difference is a new change and gets a new id.
      if (this.tried?.inc !== inc) this.tried = { inc, id: generateUniqueId() };
      await this.locations.incUnregisteredServingCustomer(this.location()?._id ?? '', inc, this.tried.id);
      await this.close(true);
    } catch (error) {
      this.log.error('How many are served is not saved.', error);
      // The sheet stays open with the number and the tried id intact, so the user can simply save
      // again.
      await this.dialog.alert('ERROR', 'ERRORHELP', 'rejected', 'danger');
    } finally {
      // Runs after the alert has been awaited, so the button stays disabled until then.
      this.setLoading(false);
    }
  }
}
