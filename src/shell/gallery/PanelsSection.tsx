/*
 * Opens each kind of panel from a button: a sheet, a dialog, an action sheet and an information
 * panel. One state value names the panel that is open, and each panel works out its own visibility
 * by comparing itself with that value, so two of the four are never open together. Closing goes
 * the other way, through a callback that clears the value. A second flag belongs to the dialog
 * inside the sheet, which has to show while the sheet stays open.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  ActionSheet,
  Button,
  ControlledSelect,
  Dialog,
  InfoModal,
  InfoModalBullet,
  InfoModalSection,
  Input,
  Section,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from '~/ui';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '~/ui/panels/Dialog';

/**
 * Each name is used twice, by the button that opens the panel and by the comparison that shows it.
 */
type Panel = 'sheet' | 'dialog' | 'actions' | 'info';

export function PanelsSection() {
  // Undefined means that no panel is open, which is also the start.
  const [open, setOpen] = useState<Panel>();
  // Kept apart from `open` on purpose. "Ask first" leaves `open` at 'sheet' and sets this to true,
  // so the dialog lies over the sheet; setting `open` to 'dialog' instead would close the sheet
  // beneath it.
  const [isAsking, setAsking] = useState(false);
  // Wrapped in a function without parameters because it also serves as a press handler: setOpen
  // passed directly would store whatever the press hands over.
  const close = () => setOpen(undefined);

  // Sheet and dialog report both opening and closing through onOpenChange. Only false is acted on
  // here, since the buttons have already set which panel is open.
  return (
    <Section title="Panels" contentStyle={styles.column}>
      <Button title="Open a sheet" variant="outline" onPress={() => setOpen('sheet')} />
      <Button title="Open a dialog" variant="outline" onPress={() => setOpen('dialog')} />
      <Button title="Open an action sheet" variant="outline" onPress={() => setOpen('actions')} />
      <Button title="Open an information panel" variant="outline" onPress={() => setOpen('info')} />

      <Sheet open={open === 'sheet'} onOpenChange={(isOpen) => !isOpen && close()}>
        <SheetContent>
          <SheetHeader>
            <SheetTitle>When did it happen?</SheetTitle>
            <SheetDescription>A day is enough.</SheetDescription>
          </SheetHeader>
          <View style={styles.column}>
            <Input label="Day" placeholder="Such as last Monday" />
            <ControlledSelect
              label="Time of day"
              options={['Morning', 'Afternoon', 'Evening', 'Night'].map((label) => ({ value: label, label }))}
            />
          </View>
          <SheetFooter>
            <Button title="Ask first" variant="outline" onPress={() => setAsking(true)} />
            <Button title="Done" onPress={close} />
          </SheetFooter>
          <ExampleDialog open={isAsking} onOpenChange={setAsking} />
        </SheetContent>
      </Sheet>

      <ExampleDialog open={open === 'dialog'} onOpenChange={(isOpen) => !isOpen && close()} />

      <ActionSheet
        visible={open === 'actions'}
        onClose={close}
        title="Photo"
        message="It stays on this phone whatever you choose."
        actions={[
          { title: 'Cover faces', icon: 'eye-off-outline', onPress: () => {} },
          { title: 'Copy', icon: 'copy-outline', disabled: true, onPress: () => {} },
          { title: 'Delete', icon: 'trash-outline', destructive: true, onPress: () => {} },
        ]}
      />

      <InfoModal
        visible={open === 'info'}
        title="How this works"
        description="You decide at every step."
        onClose={close}
        closeLabel="Got it"
      >
        <InfoModalSection title="On this phone">
          <InfoModalBullet>What you write is sealed and stays here.</InfoModalBullet>
          <InfoModalBullet>You can delete it at any time, and nobody is told.</InfoModalBullet>
        </InfoModalSection>
      </InfoModal>
    </Section>
  );
}

/**
 * Holds no state: the owner passes `open` and is told false by either button, so "Stay" and
 * "Leave" end the same way here. Inside the sheet that clears only isAsking and the sheet stays;
 * on its own it clears the open panel.
 */
function ExampleDialog(props: { open: boolean; onOpenChange: (open: boolean) => void }) {
  return (
    <Dialog {...props}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Leave without saving?</DialogTitle>
          <DialogDescription>What you wrote since the last save is lost.</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button title="Stay" variant="outline" onPress={() => props.onOpenChange(false)} />
          <Button title="Leave" variant="destructive" onPress={() => props.onOpenChange(false)} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Used by the section and again by the fields inside the sheet, so a change of the gap moves both.
 */
const styles = StyleSheet.create({ column: { gap: 12 } });
