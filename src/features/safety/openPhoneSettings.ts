import { links } from '~/phone/links';

/** Where the app's permissions are. If the phone has no such page, nothing happens: the text beside the button says what to do. */
export async function openPhoneSettings(): Promise<void> {
  await links.openAppSettings().catch(() => undefined);
}
