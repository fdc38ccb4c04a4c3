/*
 * Works out balances by having the backend add up one field of the records that match a filter,
 * and hands payouts, charges and the check of a PayPal address to server procedures. The balances
 * share the private `sum`, and differ in the collection, the field and the filter they give it.
 * The service keeps no amounts itself.
 */
import { Injectable, inject } from '@angular/core';
import type { PaymentAnswer } from '@contract/payment.procedures';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { type Filters, is, oneOf } from '@models/filters';
import { type Observable, forkJoin, map } from 'rxjs';

const among = (field: string, ...values: unknown[]) => oneOf(field, values);
/** A type of payments that is counted separately. */
const MEDAVREL = 'medavrel';

/** What people have earned with missions, and what was paid to them. */
@Injectable({ providedIn: 'root' })
export class PaymentsService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);

  /**
   * A missing answer, or one without details, counts as not valid.
   */
  isValid(answer?: Partial<PaymentAnswer> | null): boolean {
    return Boolean(answer?.details?.includes('Success'));
  }

  /** What a user has earned with missions and not got yet: payments are added to it, as payouts are stored as negative amounts. */
  getBalance(userId: string): Observable<number> {
    const earned = [[among('status', 'finished'), among('ownerRef', userId), among('validated', true)]];
    // Both sums must arrive before there is a balance, and if one fails, the whole fails. Missions
    // worth 50 and a payout stored as -35 give 15.
    return forkJoin([
      this.sum('missions', 'price', earned as Filters),
      this.sum('payments', 'amount', this.getUserFilter(userId)),
    ]).pipe(map(([missions, payments]) => missions + payments));
  }

  getBalanceMedavrel(userId: string): Observable<number> {
    return this.sum('payments', 'amount', this.getUserFilter(userId, MEDAVREL));
  }

  getUserFilter(userId: string, type?: string): Filters {
    // Without a type the payments of all types match, so `getBalance` includes those that
    // `getBalanceMedavrel` adds up alone.
    return [[is('userId', 'eq', userId), ...(type ? [is('type', 'eq', type)] : [])]] as Filters;
  }

  getMedavrelFilter(): Filters {
    return [[is('type', 'eq', MEDAVREL)]] as Filters;
  }

  massPay(userId: string): Observable<PaymentAnswer> {
    return this.procedures.call('masspay', { userId });
  }

  verifyPaypalEmail(userId: string, paypalEmail: string): Observable<PaymentAnswer> {
    return this.procedures.call('verifyPaypalEmail', { userId, paypalEmail });
  }

  stripeCharge(
    clientToken: string,
    amount: number,
    currency: string,
    email: string,
    metadata?: Record<string, unknown>,
  ): Observable<PaymentAnswer> {
    return this.procedures.call('stripeCharge', { clientToken, amount, currency, email, metadata });
  }

  private sum(collectionName: string, field: string, filters: Filters): Observable<number> {
    // The constant `_id` puts all matching records into one group, so there is at most one row
    // with the total.
    const aggregateOptions = [{ $group: { _id: 0, total: { $sum: `$${field}` } } }];
    // When nothing matches, no row comes back, and the sum is 0.
    return this.broker
      .aggregateQuery<{ total: number }>({ collectionName, filters, aggregateOptions, includeCount: false })
      .pipe(map((rows) => rows[0]?.total ?? 0));
  }
}
