import type { ReferralChannel, ReferralSelection } from '~/features/drafts/record/draftRecord';
import type { HelpLabel } from './kindsOfHelp';

/** Where the listings came from: built into the app, saved, saved before that, or fetched just now. */
export type CatalogSource = ReferralSelection['catalogSource'];

/** One listing of the directory as the app shows it. */
export type SupportProvider = {
  id: string;
  name: string;
  type: HelpLabel;
  distance: string;
  hours: string;
  isOpen: boolean;
  /** As "EN". */
  languages: string[];
  services: string[];
  /** The checked number of each way to reach it; no way uses the number of another. */
  channels: Partial<Record<ReferralChannel, string>>;
  /** The number to call. */
  phone?: string;
  address: string;
  contactStatus: ReferralSelection['contactStatus'];
  packVersion: string;
  expiresAt: string;
  eligibility: string;
  safetyPhrase?: string;
  metadata: {
    reviewStatus: string;
    notes: string;
    /** One without an address is shown without a link. */
    sources: { title: string; url?: string }[];
    recordStatus: string;
    declaredChannels: string[];
  };
};

/** How far the provider pack behind the listings can be trusted. */
export type ProviderPackSummary = {
  version: string | null;
  integrity: 'verified' | 'invalid';
  freshness: 'current' | 'stale' | 'expired' | 'unknown';
  trust: 'approved' | 'pending' | 'revoked' | 'invalid';
  expiresAt: string | null;
  rollbackUsed: boolean;
};
