import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { currencyPicker, languagePicker } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const { toggle, number } = FormFieldType;
const onPhones = { section: 'CAMERA', condition: RoleCondition.isMobile, deleteOnHidden: false } as const;

/** What people decide about the client for themselves, on every device that they use. Their `User` record keeps it. */
@Model({ className: 'UserSettingsForm' })
export class UserSettingsForm {
  @Field('UserSettingsForm', { ...languagePicker, required: true, clearable: false, helpBeneath: 'SETTINGSLANGUAGEHELP' })
  language?: string;

  /** Prices are converted into it. */
  @Field('UserSettingsForm', { ...currencyPicker, clearable: true })
  currency?: { _id: string } | null;

  @Field('UserSettingsForm', { type: toggle, icon: 'text' })
  useBigFonts?: boolean;

  @Field('UserSettingsForm', { type: toggle, helpBeneath: 'ENABLEVIRTUALSCROLLHELP' })
  enableVirtualScroll?: boolean;

  @Field('UserSettingsForm', {
    type: toggle,
    helpBeneath: 'USEAUTOSAVEHELP',
    condition: RoleCondition.isWeb,
    deleteOnHidden: false,
  })
  useAutosave?: boolean;

  @Field('UserSettingsForm', {
    type: toggle,
    helpBeneath: 'DISABLEDATABASESYNCHELP',
    condition: RoleCondition.isMobile,
    deleteOnHidden: false,
  })
  disableDatabaseSync?: boolean;

  @Field('UserSettingsForm', { type: toggle, ...onPhones, helpBeneath: 'ENABLELOWPERFORMANCECAMERAHELP' })
  enableLowPerformanceCamera?: boolean;

  @Field('UserSettingsForm', { type: toggle, ...onPhones, helpBeneath: 'DELETEPHOTOSHELP' })
  deletePhotos?: boolean;

  @Field('UserSettingsForm', { type: toggle, ...onPhones, helpBeneath: 'DISABLEPHOTOORIENTATIONAUTOFIXHELP' })
  disablePhotoOrientationAutoFix?: boolean;

  /** In pixels; 0 leaves it to the client. */
  @Field('UserSettingsForm', { type: number, min: 0, ...onPhones, helpBeneath: 'PHOTOMAXWIDTHHELP' })
  photoMaxWidth?: number;
}
