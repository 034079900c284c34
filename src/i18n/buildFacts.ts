// Facts that differ between builds and stand in texts. A release without a number shows none: an invented one would
// ring at a stranger's.
import { z } from 'zod';
import { device } from '~/phone/device';
import { formatKenyanMobileForDisplay, normalizeKenyanMobile } from './kenyanMobile';

const { website, support, partner } = z
  .object({
    website: z.object({ baseUrl: z.string() }).catch({ baseUrl: '' }),
    support: z.object({ email: z.string() }).catch({ email: '' }),
    partner: z.object({ phone: z.string() }).catch({ phone: '' }),
  })
  .parse(device.buildSettings());

const site = website.baseUrl.replace(/\/+$/, '');
export const LEGAL_LINKS = { terms: `${site}/terms`, privacy: `${site}/privacy` };
export const SUPPORT_CONTACT_EMAIL = support.email;

/** The privacy policy's address as people read it, without its scheme. */
export const PRIVACY_PAGE = LEGAL_LINKS.privacy.replace(/^https?:\/\//, '');

/** The partner's number as "0712 345 678", or empty. */
export const PARTNER_PHONE = formatKenyanMobileForDisplay(normalizeKenyanMobile(partner.phone) ?? '');
