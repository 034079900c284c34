/*
 * Gathers the fixed texts of the about and legal screen, adding its own to the reviewed `about`
 * texts of the support copy.
 */
import { SUPPORT_CONTENT_COPY } from './supportCopy';

/**
 * The shared texts are spread first, so a key written below wins over one of the same name. Moving
 * the spread to the end would turn that round.
 */
export const ABOUT_COPY = {
  ...SUPPORT_CONTENT_COPY.about,
  eyebrow: 'KoraLune',
  title: 'About and legal',
  description: 'Clear boundaries for reports, support resources, privacy, and release notices.',
  purposeTitle: 'What KoraLune is for',
  purposeBadge: 'Local first',
  purpose:
    'KoraLune helps document incidents, organize evidence, review rights information, and choose support routes. Reports stay controlled by consent steps before export, referral, escalation, or sharing.',
  noticesTitle: 'Notices',
  notices:
    'KoraLune provides information and workflow support. It is not a lawyer, clinician, counsellor, emergency responder, or provider. For legal or medical guidance, contact a qualified professional or support organization.',
  terms: 'Terms',
  privacy: 'Privacy',
  supportTitle: 'Support',
  catalogTitle: 'Catalog status',
  providers: 'Providers',
  legalTags: 'Legal tags',
  tips: 'Tips',
  bundled: 'Bundled',
} as const;
