import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { choice } from './shared/pickers';

const { text, toggle, url, textarea } = FormFieldType;
const whenOn = { required: true, condition: 'enabled == 1', deleteOnHidden: false } as const;

/** The settings by which people sign in with the account of their company. */
@Model({ className: 'SamlSettingsForm' })
export class SamlSettingsForm {
  @Field({ type: toggle, title: 'SAMLENABLED' })
  enabled?: boolean;

  @Field({ type: text, title: 'SAMLISSUER', help: 'SAMLISSUERHELP', ...whenOn })
  issuer?: string;

  @Field({ type: url, title: 'SAMLENTRYPOINT', ...whenOn })
  entryPoint?: string;

  @Field({ type: textarea, title: 'SAMLCERTIFICATE', help: 'SAMLCERTIFICATEHELP', ...whenOn })
  certificate?: string;

  /** The attribute of a user that the answer of the company's login contains. */
  @Field({ ...choice('username', 'email'), title: 'SAMLLINK', clearable: false, ...whenOn })
  idpLinkPropertyName?: 'username' | 'email';
}
