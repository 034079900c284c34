// Takes a tuned model off the phone when the maker's controls withdraw it, also while the assistant is switched off.
import { getRuntimeConfigSnapshot, type LocalAiRuntimeControl } from '~/core/config/runtimeConfig';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { LOCAL_ASSISTANT_STATUS_COPY } from '~/i18n/localAiCopy';
import { removeModelArtifacts } from '../files/removeModelArtifacts';
import type { LocalModelConfig } from '../models/localModels';
import {
  getBundledTunedArtifactRemovalCandidate,
  resolveTunedArtifactRuntimeSelection,
  type TunedArtifactRemovalReason,
  tunedArtifactRemovalReason,
} from '../models/tunedModelSelection';
import { getRememberedTunedModel, rememberTunedModel, unloadLocalAssistantRuntime } from './activeModel';
import { emitWithheld } from './assistantStatus';
import { clearReadyState } from './readyState';

/**
 * Config updates pass through this queue whole, so the remembered model and the withdrawal check
 * of one update are not mixed with those of the next.
 */
const inTurn = createWriteQueue();

/** Runs at each change of the remote control, one after the other. */
export function handleLocalAssistantRuntimeConfigUpdate(runtime: LocalAiRuntimeControl): Promise<void> {
  return inTurn(async () => {
    const { config } = resolveTunedArtifactRuntimeSelection({ runtime });
    // Remembering comes before the check, so a model that the new control selects is itself the
    // candidate. If nothing is selected, the model remembered earlier stays and is checked against
    // the control.
    if (config) rememberTunedModel(config);
    await removeIfWithdrawn(getRememberedTunedModel() ?? getBundledTunedArtifactRemovalCandidate(), runtime);
  });
}

/** Returns a message if a model had to be removed. */
export async function enforceTunedArtifactRuntimeControl(active: LocalModelConfig): Promise<string | null> {
  const isTuned = active.lifecycleStatus === 'release-ready' || active.qaOnly === true;
  // The remembered model goes first. The active one is used only if it is tuned, so an ordinary
  // active model falls through to the bundled candidate and is not offered for removal.
  const candidate = getRememberedTunedModel() ?? (isTuned ? active : getBundledTunedArtifactRemovalCandidate());
  return removeIfWithdrawn(candidate, getRuntimeConfigSnapshot().localAi);
}

async function removeIfWithdrawn(
  candidate: LocalModelConfig | null,
  control: LocalAiRuntimeControl,
): Promise<string | null> {
  const reason = candidate && tunedArtifactRemovalReason(candidate, control);
  return reason ? removeTunedArtifactForRuntimeControl(candidate, reason) : null;
}

async function removeTunedArtifactForRuntimeControl(
  entry: LocalModelConfig,
  reason: TunedArtifactRemovalReason,
): Promise<string> {
  // The runtime lets go of the model before its files are deleted.
  await unloadLocalAssistantRuntime('tuned local assistant runtime unload failed');
  // A failed deletion is only noted. The ready state is still cleared and the message still goes
  // out.
  await removeModelArtifacts(entry).catch((error) =>
    warnOfFailure('tuned local assistant artifact cleanup failed', error),
  );
  await clearReadyState();
  // Only the entry just removed is forgotten. A different model remembered during the waits above
  // keeps its place.
  if (getRememberedTunedModel()?.manifestId === entry.manifestId) rememberTunedModel(null);
  const error = LOCAL_ASSISTANT_STATUS_COPY.tunedUnavailable(reason);
  emitWithheld(error, entry.runtime.approximateSizeBytes);
  return error;
}
