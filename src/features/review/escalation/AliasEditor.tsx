/*
 * A dialog for typing the alias under which a person can be contacted. What is typed stays in the
 * dialog; each way of closing goes through one function, which lets the escalation rules settle
 * the final alias and hands it to the caller.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ESCALATION_FORM_COPY } from '~/i18n/escalationCopy';
import { Button, Dialog, Input } from '~/ui';
import { DialogContent, DialogFooter, DialogHeader, DialogTitle } from '~/ui/panels/Dialog';
import { spacing } from '~/ui/theme/tokens';
import { canSaveAlias, getAliasInputMessage, LONGEST_ALIAS, resolveAliasEdit } from './escalationRules';

const COPY = ESCALATION_FORM_COPY.aliasEditor;

/** Called with the final alias whenever the editor closes. */
export function AliasEditor({ alias, onClose }: { alias: string; onClose: (alias: string) => void }) {
  // Starts from the alias given on mounting and doesn't follow it afterwards. The parent mounts
  // the dialog anew for each edit, so old typing doesn't come back.
  const [edited, setEdited] = useState(alias);
  // The caller gets an alias on cancel as well, and therefore needs no case of its own for it.
  const close = (action: 'save' | 'cancel') => onClose(resolveAliasEdit(alias, edited, action));
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && close('cancel')}>
      <DialogContent closeLabel={COPY.close}>
        <DialogHeader>
          <DialogTitle>{COPY.title}</DialogTitle>
        </DialogHeader>
        <View style={styles.field}>
          <Input
            label={COPY.label}
            placeholder={COPY.placeholder}
            value={edited}
            maxLength={LONGEST_ALIAS}
            autoFocus
            error={getAliasInputMessage(edited)}
            helperText={COPY.hint}
            onChangeText={setEdited}
          />
        </View>
        <DialogFooter>
          <Button title={COPY.cancel} variant="outline" onPress={() => close('cancel')} />
          <Button title={COPY.save} disabled={!canSaveAlias(edited)} onPress={() => close('save')} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

const styles = StyleSheet.create({ field: { paddingHorizontal: spacing.xl } });
