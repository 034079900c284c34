import type { Clipboard } from '~/phone/contracts';
import { operation } from './controls';
import { pretended } from './pretended';

const state = pretended('clipboard', () => ({ text: '' }));

export const clipboard: Clipboard = {
  read: () => operation('clipboard.read', [], () => state.text),
  write: (text) =>
    operation('clipboard.write', [text], () => {
      state.text = text;
    }),
};
