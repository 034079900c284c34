// Nothing in the app uses this at present.
// The frame of a conversation, which scrolls by itself above its text field.
import { type TemplateProps, TemplateShell } from '../screens/templates/TemplateShell';

export function ChatTemplate({ keyboardSafe = true, scrollable = false, ...props }: TemplateProps) {
  return <TemplateShell {...props} keyboardSafe={keyboardSafe} scrollable={scrollable} />;
}
