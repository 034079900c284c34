/*
 * Explains one card in a modal with three sections: what it opens, how its steps stand, and how
 * the draft is saved.
 */
import { DRAFT_OVERVIEW_COPY as COPY } from '~/i18n/reportCopy';
import { InfoModal, InfoModalBullet, InfoModalSection } from '~/ui';
import type { OverviewCard } from './draftOverview';

type OverviewExplanationProps = { card: OverviewCard; details: string[]; saved: string; onClose: () => void };

export function OverviewExplanation({ card, details, saved, onClose }: OverviewExplanationProps) {
  const { title, description, detail } = COPY.cards[card.id];
  // Section titles and lines also serve as React keys below, so titles must differ from each
  // other, and so must the lines within one section.
  const sections = [
    { title: COPY.opensTitle, lines: [description, COPY.opensLine] },
    { title: COPY.stepsTitle, lines: details },
    { title: COPY.saveTitle, lines: [saved, COPY.consentLine] },
  ];
  // Always visible once mounted: the parent closes it by no longer rendering it.
  return (
    <InfoModal visible title={title} description={detail} closeLabel={COPY.close} onClose={onClose}>
      {sections.map((section) => (
        <InfoModalSection key={section.title} title={section.title}>
          {section.lines.map((line) => (
            <InfoModalBullet key={line}>{line}</InfoModalBullet>
          ))}
        </InfoModalSection>
      ))}
    </InfoModal>
  );
}
