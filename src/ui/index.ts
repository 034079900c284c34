// The kit's door: screens take their components from here.

export { Button } from './actions/Button';
export { IconButton } from './actions/IconButton';
export { StickyFooterActions } from './actions/StickyFooterActions';
export { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle, TitledCard } from './cards/Card';
export { FeatureHeader } from './cards/FeatureHeader';
export { JourneyCard } from './cards/JourneyCard';
export { FormSection, Section, SectionHeader } from './cards/Section';
export { Checkbox } from './choices/Checkbox';
export { Chip } from './choices/Chip';
export { ChoiceCard } from './choices/ChoiceCard';
export { Switch } from './choices/Switch';
export { Input } from './fields/Input';
export { SearchInput } from './fields/SearchInput';
export { Textarea } from './fields/Textarea';
export { ActionSheet } from './panels/ActionSheet';
export { Dialog } from './panels/Dialog';
export { InfoModal, InfoModalBullet, InfoModalSection } from './panels/InfoModal';
export {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
  SheetTrigger,
} from './panels/Sheet';
export { ListRow } from './rows/ListRow';
export { AppHeader } from './screens/AppHeader';
export { ShellScreen } from './screens/ShellScreen';
export { DashboardTemplate } from './screens/templates/DashboardTemplate';
export { SettingsTemplate } from './screens/templates/SettingsTemplate';
export { NetworkStatusBanner } from './states/NetworkStatusBanner';
export { EmptyState, ErrorState, LoadingState, UnavailableState } from './states/StateView';
export { OfflineBanner, StatusBanner } from './states/StatusBanner';
export { ToastProvider, useToast } from './states/Toast';
export { Badge, StatePill } from './text/Badge';
export { CountBadge, StatusBadge } from './unused/Badges';
export { CaseTimelineItem } from './unused/CaseTimelineItem';
export { ChatTemplate } from './unused/ChatTemplate';
export { CompactReportHeader } from './unused/CompactReportHeader';
export { ConsentSummary } from './unused/ConsentSummary';
export { ConsentTemplate } from './unused/ConsentTemplate';
export { EvidenceRow } from './unused/EvidenceRow';
export {
  CheckboxGroup,
  CheckboxGroupItem,
  ControlledCheckbox,
  ControlledSwitch,
  FormCheckbox,
  FormSwitch,
} from './unused/FormChoices';
export { ListDetailTemplate } from './unused/ListDetailTemplate';
export { ProgressStepper } from './unused/ProgressStepper';
export { ProviderRow } from './unused/ProviderRow';
export { ReportStepTemplate } from './unused/ReportStepTemplate';
export { SafetyAction } from './unused/SafetyAction';
export { ControlledSelect, Select } from './unused/Select';
