/** Lets a participant report his sales, product by product, for a running incentive. */
import { Injectable, inject } from '@angular/core';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import { NetworkService } from '@core/services/network.service';
import { DialogService } from '@core/ui/dialog.service';
import { endOfUnit, isDateBefore, parseDate, startOfUnit } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import type { FormQuestion } from '@forms/engine/form-options';
import { type SalesEntry, priceOf } from '@forms/goods/sales';
import type { IncentiveKpi } from '@models/incentive-kpi.model';
import type { Incentive } from '@models/incentive.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * The values of the form as `save` receives them. The lines keep the ids that `ask` gave them,
 * which is what makes a repeated save possible.
 */
interface Report {
  startDate: string;
  endDate: string;
  products: (SalesEntry & { _id: string })[];
}

/**
 * `ask` prepares one line per product and opens the form, and the form calls `save` with what was
 * entered. The only state between attempts is the set of sent ids, which belongs to a single call
 * of `ask` and is not kept in this service.
 */
@Injectable({ providedIn: 'root' })
export class SalesReports {
  private readonly incentives = inject(IncentivesService);
  private readonly utils = inject(UtilsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);

  /** True if sales were reported. */
  async ask(given: Incentive): Promise<boolean> {
    // The lines need the product records and not just their references. A reference whose product
    // was not loaded is left out below.
    const incentive = await this.incentives.withProducts(given);
    const today = new Date().toISOString();
    // Each line gets its id here, so that it counts once even if it is sent twice because an answer got lost.
    const products = (incentive.products ?? []).flatMap(({ productRef, product }) =>
      product ? { _id: newObjectId(), productRef, product, count: 0, value: 0, price: product.price ?? 0 } : [],
    );
    // No line can mean that the products could not be read, so the message depends on the network.
    // False tells the caller that nothing was reported.
    if (!products.length) {
      await this.dialog.alert(
        'SUBMITINCENTIVES',
        this.network.isOffline() ? 'NOTSENTOFFLINE' : 'PRODUCTSNOTREAD',
        'rejected',
        'danger',
      );
      return false;
    }
    // Shared by the attempts made from this form. Opening the form again starts with an empty set
    // and new line ids.
    const sent = new Set<string>();
    const options = {
      formDefinition: fieldsOf(incentive),
      title: 'SUBMITINCENTIVES',
      saveText: 'SENDSALES',
      showSaveAsFooter: true,
      footerButtons: [
        {
          text: () => 'PREVIOUSSUBMISSIONS',
          color: () => 'app-color',
          fill: () => 'transparent',
          isDisabled: () => false,
          handler: () => void this.utils.showIncentiveSubmissions(incentive),
        },
      ],
    };
    const saved = await this.formThenSave.open(
      { data: { startDate: today, endDate: today, products }, options },
      (report: Report) => this.save(incentive, report, sent),
    );
    const message = this.network.isOffline() ? 'SALESREPORTEDOFFLINE' : 'SALESREPORTED';
    if (saved) void this.dialog.toast({ message, icon: 'check', position: 'top', closable: false });
    // Null means that the form closed without a save.
    return saved !== null;
  }

  private async save(incentive: Incentive, { startDate, endDate, products }: Report, sent: Set<string>): Promise<IncentiveKpi[]> {
    // Widened to whole days, so a report for one day is valid: from the start of 5 May to the end
    // of 5 May.
    const [start, end] = [startOfUnit(startDate, 'day'), endOfUnit(endDate, 'day')];
    if (!start || !end || isDateBefore(end, start)) throw new NotAcceptable('PERIODENDSBEFORE');
    // Lines start with a value of 0 and count as sold once it is no longer 0. A count alone is not
    // enough.
    const sold = products.filter(({ value }) => value);
    if (!sold.length) throw new NotAcceptable('NOTHINGSOLD');
    // A failed attempt may have stored some lines. Those that the user has emptied since are deleted.
    await firstValueFrom(this.incentives.removeKPIs(products.flatMap(({ _id, value }) => (!value && sent.has(_id) ? _id : []))));
    // Noted before the request, because even a failed one may have stored them. Example: A and B
    // are sent and the answer is lost, then the user empties B. The next attempt deletes B and
    // sends A again under its old id.
    for (const { _id } of sold) sent.add(_id);
    // What is left in `entry` serves just to work out the price and is not sent. A missing weight
    // counts as 1.
    const lines = sold.map(({ _id, productRef, value, count, weight = 1, ...entry }) => ({
      _id,
      productRef,
      value,
      count,
      weight,
      price: priceOf(entry),
      startDate: start.toISOString(),
      endDate: end.toISOString(),
    }));
    return firstValueFrom(this.incentives.saveKPIs(incentive, lines));
  }
}

function fieldsOf({ startDate, endDate, unit, isUnitCurrency }: Incentive): FormQuestion[] {
  const latest = parseDate(endDate);
  // The last day to choose is the end of the incentive or today, whichever is earlier. With an end
  // on 10 June, that is 10 June when asked on 15 June, but today when asked on 5 June. Without a
  // readable end it is today.
  const period = { minDate: startDate, maxDate: latest && isDateBefore(latest, new Date()) ? endDate : new Date().toISOString() };
  // Both dates share these limits. That the period does not end before it starts is checked later,
  // in `save`.
  const day = { type: FormFieldType.date, required: true, clearable: false, ...period };
  return [
    { name: 'startDate', title: 'SOLDFROM', ...day },
    { name: 'endDate', title: 'SOLDUNTIL', ...day },
    {
      name: 'products',
      title: 'PRODUCTS',
      type: FormFieldType.productssales,
      hideLabel: true,
      required: true,
      unit,
      isUnitCurrency,
    },
  ] as FormQuestion[];
}
