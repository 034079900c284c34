import type { Clipboard } from '../../src/phone/contracts';
import { onReset, operation } from './controls';

let content = '';
onReset(() => {
  content = '';
});

export const clipboard: Clipboard = {
  read: () => operation('clipboard.read', [], () => content),
  write: (text) =>
    operation('clipboard.write', [text], () => {
      content = text;
    }),
};
