/*
 * Works out, for the two ways a packet can go, whether each is open and which words explain it.
 * Sending and sharing are judged apart, so a failed or queued sending leaves sharing as it is.
 * Nothing is sent here.
 */
import { HANDOFF_COPY as COPY } from '~/i18n/packetCopy';

type HandoffState = { state: 'available' | 'queued' | 'unavailable' | 'failed'; label: string; reason: string };
export type EscalationHandoffStatus = { send: HandoffState; share: HandoffState };

/** What happens to the packet once the person has agreed. */
export function buildEscalationHandoffStatus({
  isOnline,
  hasCaseServiceEndpoint = true,
  shareSheetAvailable = false,
  packetReady = true,
  failureReason,
}: {
  isOnline: boolean;
  hasCaseServiceEndpoint?: boolean;
  shareSheetAvailable?: boolean;
  packetReady?: boolean;
  failureReason?: string | null;
}): EscalationHandoffStatus {
  const share: HandoffState = shareSheetAvailable
    ? { state: 'available', ...COPY.share }
    : { state: 'unavailable', ...COPY.noShare };
  const send = (): HandoffState => {
    // The first reason that applies wins: an earlier failure hides a missing packet, and being
    // offline only queues when packet and service are there.
    if (failureReason) return { state: 'failed', label: COPY.failed, reason: failureReason };
    if (!packetReady) return { state: 'unavailable', ...COPY.noPacket };
    if (!hasCaseServiceEndpoint) return { state: 'unavailable', ...COPY.noService };
    return isOnline ? { state: 'available', ...COPY.online } : { state: 'queued', ...COPY.offline };
  };
  return { send: send(), share };
}
