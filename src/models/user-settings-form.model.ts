/*
 * Declares the inputs of the settings form as metadata on its properties. Language has to keep a
 * value, whereas the currency may be cleared to null. Some toggles carry no condition, while
 * others are tied by a role condition to the web or to phones.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { currencyPicker, languagePicker } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const { toggle, number } = FormFieldType;
/**
 * Because the settings hold for all devices, a form opened in a browser hides the camera fields of
 * a user who also has a phone. `deleteOnHidden: false` keeps their values from being dropped along
 * with the hidden inputs.
 */
const onPhones = { section: 'CAMERA', condition: RoleCondition.isMobile, deleteOnHidden: false } as const;

/** The personal settings of a user, which apply on all of his devices. They are stored in his `User` record. */
@Model({ className: 'UserSettingsForm' })
export class UserSettingsForm {
  @Field({ ...languagePicker, required: true, clearable: false, helpBeneath: 'SETTINGSLANGUAGEHELP' })
  language?: string;

  /** The currency into which prices are converted. */
  @Field({ ...currencyPicker, clearable: true })
  currency?: { _id: string } | null;

  @Field({ type: toggle, icon: 'text' })
  useBigFonts?: boolean;

  @Field({ type: toggle, helpBeneath: 'ENABLEVIRTUALSCROLLHELP' })
  enableVirtualScroll?: boolean;

  /**
   * The reverse of the camera fields: this one is hidden on phones, and its value has to outlast
   * that too.
   */
  @Field({
    type: toggle,
    helpBeneath: 'USEAUTOSAVEHELP',
    condition: RoleCondition.isWeb,
    deleteOnHidden: false,
  })
  useAutosave?: boolean;

  @Field({
    type: toggle,
    helpBeneath: 'DISABLEDATABASESYNCHELP',
    condition: RoleCondition.isMobile,
    deleteOnHidden: false,
  })
  disableDatabaseSync?: boolean;

  @Field({ type: toggle, ...onPhones, helpBeneath: 'ENABLELOWPERFORMANCECAMERAHELP' })
  enableLowPerformanceCamera?: boolean;

  @Field({ type: toggle, ...onPhones, helpBeneath: 'DELETEPHOTOSHELP' })
  deletePhotos?: boolean;

  @Field({ type: toggle, ...onPhones, helpBeneath: 'DISABLEPHOTOORIENTATIONAUTOFIXHELP' })
  disablePhotoOrientationAutoFix?: boolean;

  /** In pixels. With 0, the client decides. */
  @Field({ type: number, min: 0, ...onPhones, helpBeneath: 'PHOTOMAXWIDTHHELP' })
  photoMaxWidth?: number;
}
