/** A function that loads at its first call and then keeps the result. A failure is not kept: the next call loads again. */
export function once<T, Args extends unknown[]>(load: (...args: Args) => Promise<T>): (...args: Args) => Promise<T> {
  let loading: Promise<T> | undefined;
  const forget = (error: unknown): never => {
    loading = undefined;
    throw error;
  };
  return (...args) => (loading ??= load(...args).catch(forget));
}
