// The kit's door: screens take their components from here.

export { ActionSheet } from './ActionSheet';
export { AppHeader } from './AppHeader';
export { Badge, CountBadge, StatePill, StatusBadge } from './Badge';
export { Button } from './Button';
export { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from './Card';
export { CaseTimelineItem } from './CaseTimelineItem';
export { Checkbox, CheckboxGroup, CheckboxGroupItem, ControlledCheckbox, FormCheckbox } from './Checkbox';
export { Chip } from './Chip';
export { ChoiceCard } from './ChoiceCard';
export { CompactReportHeader } from './CompactReportHeader';
export { ConsentSummary } from './ConsentSummary';
export { Dialog } from './Dialog';
export { EvidenceRow } from './EvidenceRow';
export { FeatureHeader } from './FeatureHeader';
export { IconButton } from './IconButton';
export { InfoModal, InfoModalBullet, InfoModalSection } from './InfoModal';
export { Input } from './Input';
export { JourneyCard } from './JourneyCard';
export { ListRow } from './ListRow';
export { NetworkStatusBanner } from './NetworkStatusBanner';
export { ProgressStepper } from './ProgressStepper';
export { ProviderRow } from './ProviderRow';
export { SafetyAction } from './SafetyAction';
export { FormSection, Section, SectionHeader } from './Section';
export { ControlledSelect, Select } from './Select';
export {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
  SheetTrigger,
} from './Sheet';
export { ShellScreen } from './ShellScreen';
export { EmptyState, ErrorState, LoadingState, UnavailableState } from './StateView';
export { OfflineBanner, StatusBanner } from './StatusBanner';
export { StickyFooterActions } from './StickyFooterActions';
export { ControlledSwitch, FormSwitch, Switch } from './Switch';
export { Textarea } from './Textarea';
export { ToastProvider, useToast } from './Toast';
export { ChatTemplate } from './templates/ChatTemplate';
export { ConsentTemplate } from './templates/ConsentTemplate';
export { DashboardTemplate } from './templates/DashboardTemplate';
export { ListDetailTemplate } from './templates/ListDetailTemplate';
export { ReportStepTemplate } from './templates/ReportStepTemplate';
export { SettingsTemplate } from './templates/SettingsTemplate';
