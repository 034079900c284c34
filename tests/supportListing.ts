import type { SupportProvider } from '~/features/support/directory/supportProvider';

/** A listing that can be contacted. */
export const listing = (changes: Partial<SupportProvider> = {}): SupportProvider => ({
  id: 'ke-nairobi-help',
  name: 'Help Centre',
  type: 'Legal aid',
  distance: '—',
  hours: ' Open 24/7 ',
  isOpen: true,
  languages: ['EN', 'SW'],
  services: ['Legal advice', 'Counselling'],
  channels: { call: '0712 345 678', whatsapp: '0733 345 678' },
  phone: '0712 345 678',
  address: 'Nairobi',
  contactStatus: 'verified',
  packVersion: '1.0.0',
  expiresAt: '2027-02-01T00:00:00.000Z',
  eligibility: 'Anyone',
  metadata: {
    reviewStatus: 'Checked',
    notes: 'A note',
    sources: [{ title: 'Page', url: 'https://example.org/' }],
    recordStatus: 'active',
    declaredChannels: ['call'],
  },
  ...changes,
});
