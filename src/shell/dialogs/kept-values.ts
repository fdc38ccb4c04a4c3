/** The values that some fields had when their dialog was last saved, as the next record often begins with the same ones. */
import type { FormData } from '@forms/engine/form-options';

/** Removed when the user logs out (`user-storage.ts`). */
const KEY = 'forms.keptValues';

function read(): FormData {
  try {
    return (JSON.parse(localStorage.getItem(KEY) ?? '{}') as FormData | null) ?? {};
  } catch {
    return {};
  }
}

export function readKeptValues(names: readonly string[] = []): FormData {
  const kept = names.length ? read() : {};
  return Object.fromEntries(names.filter((name) => name in kept).map((name) => [name, kept[name]]));
}

export function writeKeptValues(names: readonly string[] = [], data: FormData): void {
  if (!names.length) return;
  const values = Object.fromEntries(names.map((name) => [name, data[name] ?? null]));
  try {
    localStorage.setItem(KEY, JSON.stringify({ ...read(), ...values }));
  } catch {
    // When the device is full, the values are not kept.
  }
}
