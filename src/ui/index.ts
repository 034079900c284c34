// The kit's door: screens take their components from here.

export { Button } from './actions/Button';
export { IconButton } from './actions/IconButton';
export { SafetyAction } from './actions/SafetyAction';
export { StickyFooterActions } from './actions/StickyFooterActions';
export { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle, TitledCard } from './cards/Card';
export { ConsentSummary } from './cards/ConsentSummary';
export { FeatureHeader } from './cards/FeatureHeader';
export { JourneyCard } from './cards/JourneyCard';
export { FormSection, Section, SectionHeader } from './cards/Section';
export { Checkbox, CheckboxGroup, CheckboxGroupItem, ControlledCheckbox, FormCheckbox } from './choices/Checkbox';
export { Chip } from './choices/Chip';
export { ChoiceCard } from './choices/ChoiceCard';
export { ControlledSwitch, FormSwitch, Switch } from './choices/Switch';
export { Input } from './fields/Input';
export { SearchInput } from './fields/SearchInput';
export { ControlledSelect, Select } from './fields/Select';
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
export { CaseTimelineItem } from './rows/CaseTimelineItem';
export { EvidenceRow } from './rows/EvidenceRow';
export { ListRow } from './rows/ListRow';
export { ProviderRow } from './rows/ProviderRow';
export { AppHeader } from './screens/AppHeader';
export { CompactReportHeader } from './screens/CompactReportHeader';
export { ShellScreen } from './screens/ShellScreen';
export { ChatTemplate } from './screens/templates/ChatTemplate';
export { ConsentTemplate } from './screens/templates/ConsentTemplate';
export { DashboardTemplate } from './screens/templates/DashboardTemplate';
export { ListDetailTemplate } from './screens/templates/ListDetailTemplate';
export { ReportStepTemplate } from './screens/templates/ReportStepTemplate';
export { SettingsTemplate } from './screens/templates/SettingsTemplate';
export { NetworkStatusBanner } from './states/NetworkStatusBanner';
export { ProgressStepper } from './states/ProgressStepper';
export { EmptyState, ErrorState, LoadingState, UnavailableState } from './states/StateView';
export { OfflineBanner, StatusBanner } from './states/StatusBanner';
export { ToastProvider, useToast } from './states/Toast';
export { Badge, CountBadge, StatePill, StatusBadge } from './text/Badge';
