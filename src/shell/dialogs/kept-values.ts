/** What some fields held when their dialog was saved last: the next record often begins with the same. */
import type { FormData } from '@forms/engine/form-options';

/** Goes with the user. */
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
    // A full device has no room for what is only convenient.
  }
}
