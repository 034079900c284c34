// The files that people add to a conversation: copies in the app's own folder, which go with the messages that hold them.
import type { Picked } from '~/phone/contracts';
import { files } from '~/phone/files';
import type { ChatAttachment, ChatMessage } from '../chatMessage';

export const CHAT_ATTACHMENTS_FOLDER = 'koralune-chat-attachments';
const LONGEST_NAME = 96;

const toSafeName = (text: string) => text.replace(/[^A-Za-z0-9._-]/g, '_');

export function sanitizeAttachmentFileName(name?: string): string {
  return toSafeName(name?.trim() ?? '').slice(0, LONGEST_NAME) || `upload_${Date.now()}`;
}

/** Null where the phone gives the app no folder. */
export function getAttachmentFolder(conversationId: string): string | null {
  // A name made only of dots would lead out of the folder.
  const name = toSafeName(conversationId).replace(/^\.+$/, '_');
  return files.documents && name ? `${files.documents}${CHAT_ATTACHMENTS_FOLDER}/${name}/` : null;
}

export async function persistChatAttachment(
  conversationId: string,
  picked: Picked,
  uploadedAt: number,
  position: number,
): Promise<ChatAttachment> {
  const fileName = sanitizeAttachmentFileName(picked.name);
  const folder = getAttachmentFolder(conversationId);
  let { uri } = picked;
  if (folder) {
    uri = `${folder}${uploadedAt}_${position}_${fileName}`;
    await files.makeFolder(folder);
    await files.move(picked.uri, uri);
  }
  const size = picked.size && picked.size > 0 ? picked.size : ((await files.info(uri)).size ?? 0);
  return {
    id: `${uploadedAt}-${position}-${fileName}`,
    uri,
    fileName,
    ...(picked.mimeType && { mimeType: picked.mimeType }),
    size,
    createdAt: new Date(uploadedAt).toISOString(),
    localOnly: true,
  };
}

/** Adds all files or none. In both cases the picker's copies in the cache are deleted. */
export async function keepPickedFiles(
  conversationId: string,
  picked: readonly Picked[],
  uploadedAt: number,
): Promise<ChatAttachment[]> {
  const outcomes = await Promise.allSettled(
    picked.map((file, position) => persistChatAttachment(conversationId, file, uploadedAt, position)),
  );
  const kept = outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? outcome.value : []));
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  const inUse = kept.map(({ uri }) => uri);
  // A copy that was interrupted has left a partial file.
  const copies = failure ? await addressesOfUpload(conversationId, uploadedAt) : [];
  const left = [...picked.map(({ uri }) => uri).filter((uri) => failure || !inUse.includes(uri)), ...copies];
  await Promise.allSettled(left.map((uri) => files.remove(uri)));
  if (failure) throw failure.reason;
  return kept;
}

/** Deletes copies that are not needed any more. */
export async function removePickedFiles(picked: readonly Picked[]): Promise<void> {
  await Promise.allSettled(picked.map(({ uri }) => files.remove(uri)));
}

/** Deletes the files of deleted messages. Rejects if one can't be deleted. */
export async function removeAttachmentsOf(messages: readonly ChatMessage[]): Promise<void> {
  const uris = messages.flatMap(({ attachments = [] }) => attachments.map(({ uri }) => uri));
  await Promise.all(uris.filter(isOwnCopy).map((uri) => files.remove(uri)));
}

export async function removeAttachmentFolder(conversationId: string): Promise<void> {
  const folder = getAttachmentFolder(conversationId);
  if (folder) await files.remove(folder);
}

/** A message from a restored backup could name any file, so only files in the app's folder count. */
function isOwnCopy(uri: string): boolean {
  const folders = [files.documents && `${files.documents}${CHAT_ATTACHMENTS_FOLDER}/`, files.cache];
  return folders.some((folder) => folder && uri.startsWith(folder)) && !uri.split('/').includes('..');
}

async function addressesOfUpload(conversationId: string, uploadedAt: number): Promise<string[]> {
  const folder = getAttachmentFolder(conversationId);
  const names = folder ? await namesIn(folder) : [];
  return names.filter((name) => name.startsWith(`${uploadedAt}_`)).map((name) => folder + name);
}

/** None where the folder is missing. */
export async function namesIn(folder: string): Promise<string[]> {
  return (await files.info(folder)).exists ? files.list(folder) : [];
}
