// The kit's door: screens take their components from here.
export { Badge, CountBadge, StatePill, StatusBadge } from './Badge';
export { Button } from './Button';
export { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from './Card';
export { CaseTimelineItem } from './CaseTimelineItem';
export { ConsentSummary } from './ConsentSummary';
export { EvidenceRow } from './EvidenceRow';
export { IconButton } from './IconButton';
export { Input } from './Input';
export { ListRow } from './ListRow';
export { ProgressStepper } from './ProgressStepper';
export { ProviderRow } from './ProviderRow';
export { SafetyAction } from './SafetyAction';
export { FormSection, Section, SectionHeader } from './Section';
export { ControlledSelect, Select } from './Select';
export { EmptyState, ErrorState, LoadingState, UnavailableState } from './StateView';
export { OfflineBanner, StatusBanner } from './StatusBanner';
export { Textarea } from './Textarea';
