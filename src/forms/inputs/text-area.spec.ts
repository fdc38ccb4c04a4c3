import { holdsFieldContract } from '@design-system/testing/field-contract';
import './zux-form-text-area';

holdsFieldContract('zux-form-text-area', { value: 'Two posters are missing' });
