import { takes } from './takes';

/** Payments for missions, through outside services. */
export interface PaymentAnswer {
  /** Contains "Success" when the payment went well. */
  details: string;
}

export const paymentProcedures = {
  /** Pays a user everything that is due. Nothing is paid twice. */
  masspay: takes({ userId: 'text' }).answers<PaymentAnswer>(),
  /** Stores the address to which the caller's own money is paid. */
  verifyPaypalEmail: takes({ userId: 'text', paypalEmail: 'text' }).answers<PaymentAnswer>(),
  stripeCharge: takes({
    clientToken: 'text',
    amount: 'number',
    currency: 'text',
    email: 'text',
    metadata: 'record?',
  }).answers<PaymentAnswer>(),
};
