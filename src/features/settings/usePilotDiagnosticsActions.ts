/*
 * Offers two actions on the diagnostics of the on-device assistant: handing them to the share
 * sheet as text, and deleting them. Both ask first and do nothing when the answer is no, and both
 * report failures in a toast. They share no state, so either can be used without the other.
 */
import { isDecoyHeld } from '~/core/decoyHold';
import { getLocalAssistantDescriptor } from '~/features/localAi/assistant/activeModel';
import { deleteAiPilotDiagnostics } from '~/features/localAi/pilot/pilotDiagnostics';
import { createAiPilotDiagnosticsExport } from '~/features/localAi/pilot/pilotExport';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import { device } from '~/phone/device';
import { sharing } from '~/phone/sharing';
import { useToast } from '~/ui';
import { confirmSettingsAction } from './confirmSettingsAction';

const COPY = getLocalAiPilotCopy().export;

/** What testers of the on-device assistant can do with the notes it kept: share them, or delete them. */
export function usePilotDiagnosticsActions() {
  const { show } = useToast();

  async function handleExportAiPilotDiagnostics() {
    const { consentTitle, consentMessage, consentCancel, consentConfirm } = COPY;
    // Asked before anything is collected, so a refusal means that no export is ever put together.
    // The time of consent noted below is therefore taken after the yes.
    if (!(await confirmSettingsAction(consentTitle, consentMessage, consentCancel, consentConfirm))) return;
    try {
      // The descriptor may lack either value; the export is then given null in place of undefined.
      const { manifestId, artifactSha256 } = getLocalAssistantDescriptor();
      const text = await createAiPilotDiagnosticsExport({
        consentConfirmedAt: new Date(),
        appVersion: device.appVersion(),
        manifestId: manifestId ?? null,
        artifactSha256: artifactSha256 ?? null,
      });
      // Checked after the export is ready and right before sharing, because the hold may have
      // begun during the wait. The function then ends without a share sheet or a toast.
      if (isDecoyHeld()) return;
      const outcome = await sharing.text(text, COPY.shareTitle);
      // Only a completed share is confirmed; any other outcome that isn't an error passes in
      // silence.
      if (outcome === 'shared') show({ title: COPY.shared, variant: 'success' });
    } catch {
      show({ title: COPY.failed, variant: 'error' });
    }
  }

  async function handleDeleteAiPilotDiagnostics() {
    const { deleteConfirmTitle, deleteConfirmMessage, consentCancel, deleteConfirm } = COPY;
    // The last argument marks the question as destructive, which the export question leaves at its
    // default of false.
    if (!(await confirmSettingsAction(deleteConfirmTitle, deleteConfirmMessage, consentCancel, deleteConfirm, true))) {
      return;
    }
    try {
      await deleteAiPilotDiagnostics();
      show({ title: COPY.deleted, variant: 'success' });
    } catch {
      show({ title: COPY.deleteFailed, variant: 'error' });
    }
  }

  return { handleExportAiPilotDiagnostics, handleDeleteAiPilotDiagnostics };
}
