import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import { speakLikeAStranger } from 'tests/server/stranger';
import { fetchCaseDetail, fetchCases } from '~/features/cases/caseApi';
import { submitCase } from '~/features/cases/sending/submitCase';
import {
  deleteChatSession,
  ensureChatSession,
  listChatMessages,
  listChatSessions,
  sendChatMessage,
} from '~/features/chat/online/chatApi';
import { requestOnlineAssistantReply } from '~/features/chat/online/onlineAssistantClient';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import { fetchRightsRequests, requestSubmittedDataRight } from '~/features/consents/rightsRequests';
import { createServerConsent, listServerConsents, withdrawServerConsent } from '~/features/consents/serverConsents';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient, valueOrThrow } from '~/features/session/authClient';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';

const server = standInForTests();
const WORDING = 'online-assistant.v1';

/**
 * The consent comes first, because the draft has to carry the id, version and time of its record.
 * The file is put on the pretend phone under the same uri that the draft names, so that there is
 * something to upload.
 */
async function sendReport() {
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate' });
  const uri = `${phone.documents}koralune-evidence/evidence-1.jpg`;
  phone.files.set(uri, new Uint8Array(20));
  const draft = await draftStorage.saveDraft({
    id: 'draft_1',
    patterns: ['stalking'],
    selectedPathway: 'escalate',
    currentStep: 'completed',
    pathwayConsent: { recordId, purpose: 'pathway_submission', version, pathway: 'escalate', grantedAt },
    mediaFiles: [{ id: 'photo-1', type: 'photo', uri, fileName: 'IMG.jpg', size: 0, timestamp: new Date() }],
  });
  // This watch never stops the sending and always says that it is still wanted.
  return submitCase({ draft, pathway: 'escalate', watch: { check: () => {}, isWanted: () => true } });
}

test.each(['left out', 'null'] as const)(
  'nothing that reached a server which speaks otherwise is called lost: what may be missing is %s',
  async (missing) => {
    restart();
    server.current.mailbox.on = false;
    server.current.accent.current = speakLikeAStranger(missing);

    // Kept to the end: the upgrade, the password change and the renewal must all give this same
    // user id.
    const guest = valueOrThrow(await authClient.signInAnonymously());
    await sendReport();
    // The draft has to name the case that the server stored last. A submitted report without that
    // id could not be found again.
    expect(await draftStorage.getDraft('draft_1')).toMatchObject({
      status: 'submitted',
      caseId: server.current.cases.at(-1)?.id,
      mediaFiles: [{ uploadStatus: 'uploaded' }],
    });
    const [own] = await fetchCases();
    // A date made from a missing value gives NaN, and one made from null gives 0. Neither is
    // greater than 0, so both accents are caught.
    expect(own?.createdAt.getTime()).toBeGreaterThan(0);
    const detail = await fetchCaseDetail(own?.id ?? '');
    expect([detail.attachments.length, detail.events.length > 0]).toEqual([1, true]);

    const consent = await createServerConsent('partner_follow_up', 'v1');
    await withdrawServerConsent(consent.id);
    // Withdrawn twice on purpose: the second time must not throw, and the list must still hold
    // just one consent, withdrawn.
    await withdrawServerConsent(consent.id);
    expect(await listServerConsents()).toMatchObject([{ id: consent.id, status: 'withdrawn' }]);
    await requestSubmittedDataRight('export');
    expect(await fetchRightsRequests()).toMatchObject([{ requestType: 'export' }]);

    await requireOwnedApiToken();
    const chat = await ensureChatSession();
    await sendChatMessage(chat.id, 'user', 'Hello');
    expect(await listChatMessages(chat.id)).toMatchObject([{ content: 'Hello' }]);
    expect(await listChatSessions()).toHaveLength(1);
    await deleteChatSession(chat.id);
    // The server is set to the same wording that the request names below, so that both sides speak
    // of one version of the consent.
    server.current.configuration.onlineAssistantConsentVersion = WORDING;
    const reply = await requestOnlineAssistantReply([{ role: 'user', content: 'What now?' }], {
      consentVersion: WORDING,
      languageCode: 'en',
    });
    expect(reply.content).toContain('What now?');

    // The length gives each run an address of its own: 8 for 'left out', 4 for 'null'.
    const email = `amina-${missing.length}@example.com`;
    const named = valueOrThrow(await authClient.upgradeGuest({ email, password: 'long enough words' }));
    expect(named.session?.user).toMatchObject({ id: guest.user?.id, email });
    const changed = valueOrThrow(await authClient.changePassword('long enough words', 'other long words'));
    expect(changed.user?.id).toBe(guest.user?.id);
    // The token comes from the session that the password change returned, so this also shows that
    // the change left the person with a usable session.
    const renewed = await authClient.renewSession(changed.session?.access_token ?? '');
    expect(renewed?.user.id).toBe(guest.user?.id);
    expect(valueOrThrow(await authClient.signOut())).toBeNull();
    // Signing in afresh with the new password shows that the server took the change, not only the
    // phone.
    expect(valueOrThrow(await authClient.signInWithPassword({ email, password: 'other long words' })).user?.email).toBe(
      email,
    );
  },
);
