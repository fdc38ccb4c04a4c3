/** The demo's operator. */
import type { Seed } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { drawingName } from '../drawings/drawing-names';
import { operatorCompany } from '../../features/tenants/operator-company';

/**
 * Hands one fixed person to operatorCompany and returns its result; only the address, password and
 * picture location depend on the context, and the username is the same as the email address.
 */
export const seed: Seed = ({ tenant, demoPassword }) =>
  operatorCompany({
    username: `operator@${tenant.domain}`,
    email: `operator@${tenant.domain}`,
    password: demoPassword,
    firstName: 'Olivia',
    lastName: 'Perrin',
    timezone: 'Europe/Paris',
    imageData: fileAddress(tenant._id, `${drawingName('portrait', 'f', '7')}.jpg`),
  });
