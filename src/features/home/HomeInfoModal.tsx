/*
 * Shows one topic of Home at a time in a modal, mixing fixed copy with a few facts handed in by
 * the screen. The topic picks the copy and the sections, and a null topic means closed. The modal
 * keeps no state: closing and the action button are both reported to the parent, which decides
 * what happens.
 */
import { HOME_COPY, HOME_MODAL_COPY } from '~/i18n/homeCopy';
import { Button, InfoModal, InfoModalBullet, InfoModalSection } from '~/ui';

/**
 * Taken from the keys of the copy, so a new topic there also needs a case in sectionsOf.
 */
export type HomeTopic = keyof typeof HOME_MODAL_COPY;
type Section = { title: string; lines: readonly string[] };
/**
 * Values that change while the app runs. An empty problem means there is none to tell.
 */
type Facts = {
  draftStatus: string;
  providers: { isLoading: boolean; status: string; problem: string; line: string };
};

/** The details that the cards leave out, one topic at a time. */
export function HomeInfoModal({
  topic,
  facts,
  onClose,
  onAction,
}: {
  topic: HomeTopic | null;
  facts: Facts;
  onClose: () => void;
  onAction: (topic: HomeTopic) => void;
}) {
  // Being open depends on the topic alone, which is why visible is simply set below.
  if (!topic) return null;
  // Not every copy has the same fields: without a description the state of the providers is told
  // instead, and without an action there is no button.
  const copy = HOME_MODAL_COPY[topic];
  return (
    <InfoModal
      visible
      title={copy.title}
      description={'description' in copy ? copy.description : describeProviders(facts)}
      onClose={onClose}
    >
      {sectionsOf(topic, facts).map(({ title, lines }) => (
        <InfoModalSection key={title} title={title}>
          {lines.map((line) => (
            <InfoModalBullet key={line}>{line}</InfoModalBullet>
          ))}
        </InfoModalSection>
      ))}
      {'action' in copy && <Button title={copy.action} fullWidth onPress={() => onAction(topic)} />}
    </InfoModal>
  );
}

const describeProviders = ({ providers }: Facts) =>
  providers.isLoading ? HOME_COPY.providers.loading : providers.status;

/**
 * Titles and lines serve as React keys above, so they must differ within a topic and within a
 * section.
 */
function sectionsOf(topic: HomeTopic, { draftStatus, providers }: Facts): Section[] {
  const { immediate, report, support, cases, learn, tips, privacy } = HOME_MODAL_COPY;
  switch (topic) {
    case 'immediate':
      return [{ title: immediate.tapTitle, lines: immediate.tapLines }];
    case 'report':
      return [
        { title: report.statusTitle, lines: [draftStatus, ...report.statusLines] },
        { title: report.pathsTitle, lines: report.pathsLines },
      ];
    case 'support':
      // The problem is added as a third line only when there is one; otherwise the list has two
      // lines and no empty bullet.
      return [
        {
          title: support.previewTitle,
          lines: [providers.line, support.consentLine, ...(providers.problem ? [providers.problem] : [])],
        },
        { title: support.fallbackTitle, lines: support.fallbackLines },
      ];
    case 'cases':
      return [{ title: cases.reviewTitle, lines: cases.reviewLines }];
    case 'learn':
      return [{ title: learn.insideTitle, lines: learn.insideLines }];
    case 'tips':
      return [{ title: tips.insideTitle, lines: tips.insideLines }];
    case 'privacy':
      return [
        { title: privacy.consentTitle, lines: privacy.consentLines },
        { title: privacy.caveatsTitle, lines: privacy.caveatsLines },
      ];
  }
}
