/*
 * Shows in a dialog which assistant answers now, how the model on the phone is doing and how
 * messages are handled. It keeps no state: everything comes from the setup object, and the caller
 * decides when it is open and closes it through onClose.
 */
import { InfoModal, InfoModalBullet, InfoModalSection } from '~/ui';
import { assistantSourceCard, localStatusText } from '../setup/localModelLabels';
import type { AssistantSetup } from '../useAssistantSetup';

type ChatStatusPanelProps = { isOpen: boolean; setup: AssistantSetup; onClose: () => void };

export function ChatStatusPanel({ isOpen, setup, onClose }: ChatStatusPanelProps) {
  const { copy, onlineCopy, model, setupState } = setup;
  const { modal } = copy;
  const { local, onlineAnswersNext } = setupState.choice;
  // Without a usable model its status, download and size lines are left out. The first line still
  // tells the source if online answers come next; only when neither is there does it say that the
  // phone can't run the model.
  const hasModel = local.status !== 'unavailable';
  const { detail } = assistantSourceCard(model, onlineAnswersNext, copy, onlineCopy);
  return (
    <InfoModal
      visible={isOpen}
      title={modal.chatStatusTitle}
      description={modal.chatStatusDescription}
      closeLabel={onlineCopy.chat.model.close}
      onClose={onClose}
    >
      <InfoModalSection title={modal.currentSetup}>
        <InfoModalBullet>
          {hasModel || onlineAnswersNext ? detail : onlineCopy.chat.model.localUnavailable}
        </InfoModalBullet>
        {hasModel && (
          <>
            <InfoModalBullet>{localStatusText(model, copy)}</InfoModalBullet>
            <InfoModalBullet>{modal.foregroundDownload}</InfoModalBullet>
            <InfoModalBullet>{modal.modelSize(model.descriptor.approximateSize)}</InfoModalBullet>
          </>
        )}
      </InfoModalSection>
      <InfoModalSection title={modal.messageHandling}>
        <InfoModalBullet>{modal.noProviderContact}</InfoModalBullet>
        <InfoModalBullet>{modal.offlineSync}</InfoModalBullet>
      </InfoModalSection>
    </InfoModal>
  );
}
