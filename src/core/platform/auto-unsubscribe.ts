/** Releases the subscriptions that a page or directive keeps in its properties when it is destroyed. */
type Constructor = abstract new (...args: never[]) => object;
interface Destroyable {
  ngOnDestroy?: (...args: unknown[]) => void;
}

/** When the instance is destroyed, unsubscribes every property that can be. Name in `excluded` the streams that others use as well. */
export function AutoUnsubscribe(excluded: string[] = []) {
  return (target: Constructor): void => {
    const prototype = target.prototype as Destroyable;
    const destroy = prototype.ngOnDestroy;
    prototype.ngOnDestroy = function (this: Record<string, unknown>, ...args: unknown[]) {
      for (const name in this) {
        const member = excluded.includes(name) ? undefined : (this[name] as { unsubscribe?: unknown } | null | undefined);
        if (typeof member?.unsubscribe === 'function') member.unsubscribe();
      }
      destroy?.apply(this, args);
    };
  };
}
