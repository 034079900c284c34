import { files } from '~/phone/files';

/** Older versions let Android keep the server's answers here, in plain text. Without any, only its own list is left. */
export async function removeKeptAnswers(): Promise<void> {
  const folder = `${files.cache}http-cache`;
  const { exists } = await files.info(folder);
  const hasAnswers = exists && (await files.list(folder)).some((name) => !name.startsWith('journal'));
  if (hasAnswers) await files.remove(folder);
}
