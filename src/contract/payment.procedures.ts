/** Money for missions, by services of outside. */
export interface PaymentAnswer {
  /** Holds "Success" when it went well. */
  details: string;
}

export interface PaymentProcedures {
  /** Pays a user all that is due, once. */
  masspay: { params: { userId: string }; data: PaymentAnswer };
  /** Keeps the address to which the caller's own money goes. */
  verifyPaypalEmail: { params: { userId: string; paypalEmail: string }; data: PaymentAnswer };
  stripeCharge: {
    params: { clientToken: string; amount: number; currency: string; email: string; metadata?: Record<string, unknown> };
    data: PaymentAnswer;
  };
}
