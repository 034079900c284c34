// What the texts take from the build. Both stay empty until a release gives them: a made-up number would ring at a
// stranger's.
import { z } from 'zod';
import { device } from '../phone/device';

const { website, partner } = z
  .object({
    website: z.object({ baseUrl: z.string() }).catch({ baseUrl: '' }),
    partner: z.object({ phone: z.string() }).catch({ phone: '' }),
  })
  .parse(device.buildSettings());

/** The privacy policy's address as people read it, without its scheme. */
export const PRIVACY_PAGE = `${website.baseUrl.replace(/^https?:\/\/|\/+$/g, '')}/privacy`;

/** The partner's number as "0712 345 678", or empty. */
export const PARTNER_PHONE = /^07\d{8}$/.test(partner.phone.replace(/\s/g, ''))
  ? partner.phone.replace(/\s/g, '').replace(/^(\d{4})(\d{3})/, '$1 $2 ')
  : '';
