/*
 * Shows a row that opens a dialog with one switch for each privacy setting whose feature is
 * visible. The parent owns the settings: a switch hands `onChange` a full copy with one key
 * changed, and its new position shows once the parent passes that copy back as `settings`. The
 * component itself remembers just whether the dialog is open.
 */
import { useState } from 'react';
import { type FeatureKey, isFeatureVisible } from '~/core/config/featureVisibility';
import type { EvidencePrivacySettings } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_STEP_COPY } from '~/i18n/reportCopy';
import { InfoModal, InfoModalSection, ListRow, Switch } from '~/ui';

const COPY = EVIDENCE_STEP_COPY.privacy;

type PrivacySetting = keyof EvidencePrivacySettings;
/**
 * As a full Record it makes the compiler demand a feature for each setting added to the draft. Its
 * order is also the order of the switches, because `Object.keys` keeps it.
 */
const FEATURE_OF: Record<PrivacySetting, FeatureKey> = {
  blurFaces: 'evidenceFaceBlur',
  removeMetadata: 'evidenceMetadataRemoval',
  encryptFiles: 'evidenceEncryptionSwitch',
};

export function getVisiblePrivacyRequestSwitches(): PrivacySetting[] {
  return (Object.keys(FEATURE_OF) as PrivacySetting[]).filter((key) => isFeatureVisible(FEATURE_OF[key]));
}

type EvidencePrivacyRequestsProps = {
  settings: EvidencePrivacySettings;
  onChange: (settings: EvidencePrivacySettings) => void;
};

/** What the person wants to be done to the files. Shown only if this build offers something. */
export function EvidencePrivacyRequests({ settings, onChange }: EvidencePrivacyRequestsProps) {
  const [isOpen, setOpen] = useState(false);
  const switches = getVisiblePrivacyRequestSwitches();
  // Stays below `useState`, as React needs the same hooks to run on each render.
  if (switches.length === 0) return null;
  return (
    <>
      <ListRow
        title={COPY.title}
        description={COPY.caption}
        leadingIcon="shield-outline"
        tone="privacy"
        accessibilityLabel={COPY.label}
        accessibilityHint={COPY.hint}
        onPress={() => setOpen(true)}
      />
      <InfoModal
        visible={isOpen}
        title={COPY.title}
        description={COPY.description}
        closeLabel={COPY.done}
        onClose={() => setOpen(false)}
      >
        <InfoModalSection title={COPY.section}>
          {switches.map((key) => (
            <Switch
              key={key}
              {...COPY.switches[key]}
              value={settings[key]}
              onValueChange={(value) => onChange({ ...settings, [key]: value })}
            />
          ))}
        </InfoModalSection>
      </InfoModal>
    </>
  );
}
