/** Payments for missions, through outside services. */
export interface PaymentAnswer {
  /** Contains "Success" when the payment went well. */
  details: string;
}

export interface PaymentProcedures {
  /** Pays a user everything that is due. Nothing is paid twice. */
  masspay: { params: { userId: string }; data: PaymentAnswer };
  /** Stores the address to which the caller's own money is paid. */
  verifyPaypalEmail: { params: { userId: string; paypalEmail: string }; data: PaymentAnswer };
  stripeCharge: {
    params: { clientToken: string; amount: number; currency: string; email: string; metadata?: Record<string, unknown> };
    data: PaymentAnswer;
  };
}
