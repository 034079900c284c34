// One incident report while it lives on the phone. Apart from its identity every field may be missing: a person may
// stop anywhere, and each screen writes only what it asks for.
import type { CompiledPart } from './ownWords';
import type { PartnerSharing } from './partnerSharing';
import type { PrefilledAnswer } from './reportFacts';

/** The finished steps of a report, named after their screens. */
export type IncidentStep =
  'WhatHappened' | 'WhereWhen' | 'EvidenceDetail' | 'ReferralPicker' | 'EscalationForm' | 'ConsentGate';

export type IncidentPattern =
  | 'verbal_harassment'
  | 'sexual_harassment'
  | 'physical_threat'
  | 'stalking'
  | 'discrimination'
  | 'unsafe_transport'
  | 'property_damage'
  | 'other';

export type IncidentLocation = {
  address?: string;
  description?: string;
  type?: string;
  coordinates?: { latitude: number; longitude: number };
};

/** Local date ("2026-12-22") and time ("18:05") as the person remembers them. */
export type IncidentDateTime = {
  date: string;
  time: string;
  accuracy?: 'exact' | 'approximate' | 'estimated' | undefined;
};

export type EvidenceAnnotation = {
  id: string;
  /** In percent of the picture. */
  x: number;
  y: number;
  label: string;
  type: 'blur' | 'highlight' | 'note';
};

export type EvidencePrivacyFeature = 'faceBlur' | 'metadataRemoval' | 'fileEncryption';
export type EvidencePrivacyStatusWord =
  'not_requested' | 'requested' | 'unavailable' | 'processing' | 'processed' | 'failed';
export type EvidencePrivacyFeatureStatus = { status: EvidencePrivacyStatusWord; reason: string; updatedAt?: string };
export type EvidencePrivacyStatus = Record<EvidencePrivacyFeature, EvidencePrivacyFeatureStatus>;
export type EvidencePrivacySettings = { blurFaces: boolean; removeMetadata: boolean; encryptFiles: boolean };

export type EvidenceCaptureSource =
  'camera' | 'media_library' | 'screenshot_import' | 'microphone' | 'document_picker' | 'stealth_auto';

export type EvidenceMediaFile = {
  id: string;
  type: 'photo' | 'video' | 'audio' | 'document';
  uri: string;
  fileName: string;
  /** 0 when it was never measured. */
  size: number;
  timestamp: Date;
  mimeType?: string;
  captureSource?: EvidenceCaptureSource;
  isFromStealth?: boolean;
  /** SHA-256 of the file, lower-case hex. */
  checksum?: string;
  description?: string;
  transcript?: string;
  annotations?: EvidenceAnnotation[];
  privacyStatus?: EvidencePrivacyStatus;
  uploadStatus?: 'pending' | 'uploaded' | 'failed';
  uploadedAt?: Date;
  uploadError?: string;
  /** It isn't on this phone, and has not arrived: it can't be sent. */
  isMissing?: boolean;
  attachmentId?: string;
  storagePath?: string;
};

export type ReportPathway = 'save-private' | 'anonymous-map' | 'referral' | 'escalate';
export type DraftStatus = 'draft' | 'queued' | 'submitted' | 'closed' | 'archived';

/** The consent under which a report is sent. */
export type PathwayConsentCheckpoint = {
  /** The record in the consent ledger. */
  recordId: string;
  purpose: 'pathway_submission';
  version: string;
  pathway: ReportPathway;
  grantedAt: string;
  /**
   * What the person was told: that it is sent, or only saved, because sending was off or another next step takes its place. Absent in
   * older reports.
   */
  agreedTo?: 'send' | 'save';
  /** It is to be sent, and the sending queue may not know that yet. */
  isToBeQueued?: boolean;
  /** Its person chose to connect without an account for it. It may take until there is a signal. */
  isToConnect?: boolean;
  withdrawnAt?: string;
};

/** The consent for anonymous map signals. */
export type AnonymousAggregateConsentCheckpoint = {
  recordId: string;
  purpose: 'anonymous_aggregate';
  version: string;
  grantedAt: string;
  /** The id of the signals at the server. It doesn't lead back to the record. */
  ingestionId: string;
};

export type ReferralChannel = 'call' | 'whatsapp' | 'sms';

/** A copy of the listing from when the person chose it, so that later steps don't need the directory. */
export type ReferralSelection = {
  providerId: string;
  providerName: string;
  providerType: string;
  selectedChannel?: ReferralChannel;
  contactStatus: 'verified' | 'pending' | 'expired' | 'revoked';
  includeBrief: boolean;
  phone?: string;
  address?: string;
  serviceScope: string[];
  coverage?: string;
  availability?: string;
  safetyPhrase?: string;
  reviewStatus?: string;
  catalogSource: 'seed' | 'cache' | 'rollback' | 'remote';
  catalogLastUpdated?: string;
  catalogPackVersion?: string;
  listingExpiresAt?: string;
  selectedAt: string;
};

export type RedactionLevel = 'none' | 'light' | 'heavy';

export type EscalationData = {
  redactionLevel?: RedactionLevel;
  vehiclePlate?: string;
  saccoOperator?: string;
  contactPreference?: 'none' | 'alias';
  alias?: string;
};

export type ReportDraft = {
  id: string;
  createdAt: Date;
  updatedAt: Date;
  lastAutoSave?: Date;
  status?: DraftStatus;
  /** The screen the draft resumes at, or "completed", "queued" or "submitted". */
  currentStep?: string;
  completedSteps?: IncidentStep[];
  autoSaveEnabled?: boolean;

  patterns?: string[];
  incidentDescription?: string;
  impactSummary?: string;
  impactLevel?: 'low' | 'medium' | 'high';
  witnesses?: boolean;
  witnessDetails?: string;
  immediateHelp?: boolean;
  followUpAnswers?: Record<string, string>;

  location?: IncidentLocation;
  datetime?: IncidentDateTime;
  /** Which of the answers that a form begins with the person gave. Absent in reports of older versions. */
  answered?: PrefilledAnswer[];
  duration?: 'seconds' | '1-5min' | '5-15min' | '15-60min' | 'over_hour' | 'ongoing' | 'unsure';
  isOngoing?: boolean;

  mediaFiles?: EvidenceMediaFile[];
  /** How many files were chosen, and how many of them are not there yet: the app may be closed meanwhile. */
  addingFiles?: { chosen: number; left: number };
  textEvidence?: string;
  /** What the app put into that text each time it made a statement of the report, which was then saved. */
  compiledParts?: CompiledPart[];
  /** What is being written in the statement, and not saved yet. */
  unsavedStatement?: string;
  /** What the app put into it: the report may change before it is saved. */
  unsavedCompiledParts?: CompiledPart[];
  privacySettings?: EvidencePrivacySettings;

  selectedPathway?: ReportPathway;
  pathwayConsent?: PathwayConsentCheckpoint;
  /** A fingerprint of the report as it was when the consent was given. */
  consentedReport?: string;
  anonymousAggregateConsent?: AnonymousAggregateConsentCheckpoint;
  selectedProvider?: string;
  selectedChannel?: ReferralChannel;
  includeBrief?: boolean;
  referralSelection?: ReferralSelection;
  fallbackNumber?: string;
  escalationData?: EscalationData;
  /** What the escalation form says and nobody has saved yet. It counts for nothing but that form. */
  unsavedEscalation?: string;
  partnerSharing?: PartnerSharing;
  selectedTags?: string[];
  acceptedSuggestions?: string[];
  customTags?: string[];

  caseId?: string;
  /** The next step that the case was made for. Absent in older reports. */
  casePathway?: ReportPathway;
  /** Cases for next steps that were chosen before. */
  earlierCases?: { caseId: string; pathway: ReportPathway }[];
  /** The consent under which a case was asked for, as long as no answer says whether there is one. */
  unansweredConsentId?: string;
  caseSubmissionError?: string;
};
