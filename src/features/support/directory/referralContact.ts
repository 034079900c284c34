// The ways to contact a listed provider. An unverified listing offers none, even if it has numbers.

import type { ReferralChannel } from '~/features/drafts/record/draftRecord';
import { normalizeKenyanMobile } from '~/i18n/kenyanMobile';
import type { SupportProvider } from './supportProvider';

const CHANNELS: readonly ReferralChannel[] = ['call', 'whatsapp', 'sms'];

export function getAvailableReferralChannels({ contactStatus, channels }: SupportProvider): ReferralChannel[] {
  return contactStatus === 'verified' ? CHANNELS.filter((channel) => channels[channel]) : [];
}

export function isProviderContactActionable(provider: SupportProvider): boolean {
  return getAvailableReferralChannels(provider).length > 0;
}

/** The link that opens the dialler, the messages or WhatsApp; `null` when the number can't be one. */
export function buildReferralContactUrl(
  channel: ReferralChannel,
  phoneNumber: string | null | undefined,
): string | null {
  const number = phoneNumber?.trim() ?? '';
  const digits = number.replace(/[^0-9]/g, '');
  if (digits.length < 3 || digits.length > 15) return null;
  if (channel === 'whatsapp') {
    // WhatsApp needs the international number without "+".
    const international = normalizeKenyanMobile(number)?.slice(1) ?? digits;
    return digits.length < 7 ? null : `https://wa.me/${international}`;
  }
  return `${channel === 'sms' ? 'sms' : 'tel'}:${number.startsWith('+') ? '+' : ''}${digits}`;
}
