import type { FormPage } from '@forms/engine/form-options';
import { ModelRegistry } from '@models';

/** The form of a to-do, or of one of its tasks. */
export const todoPages = (name: 'Todo' | 'TodoTask'): FormPage[] => [{ items: ModelRegistry.getModel(name)?.formFields ?? [] }];
