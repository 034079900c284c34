// The kinds of help in the directory. A new kind is one line here: its name, its picture and its filter follow from it.
import type { PackProviderRecord } from '~/data/providerPack/providerPackSchemas';
import type { IconName } from '~/ui/text/Icon';

type KindOfHelp = {
  /** What a listing is called. Reports keep it with the provider that was chosen. */
  label: string;
  icon: IconName;
  /** The id of the filter that keeps only this kind. */
  filter: string;
};

const centre = { label: 'GBV center', icon: 'business-outline', filter: 'gbv' } as const;

/** By the category that a provider pack gives. */
export const KINDS_OF_HELP = {
  hotline: { label: 'Hotline', icon: 'business-outline', filter: 'hotline' },
  gbv_center: centre,
  legal_aid: { label: 'Legal aid', icon: 'business-outline', filter: 'legal' },
  medical: centre,
  psychosocial: centre,
  shelter: centre,
  other: centre,
} as const satisfies Record<PackProviderRecord['serviceCategory'], KindOfHelp>;

export type HelpLabel = (typeof KINDS_OF_HELP)[keyof typeof KINDS_OF_HELP]['label'];

/** Each kind once, though several categories may share it. */
export const HELP_KINDS: readonly KindOfHelp[] = [...new Set<KindOfHelp>(Object.values(KINDS_OF_HELP))];

export const iconOf = (label: HelpLabel): IconName =>
  HELP_KINDS.find((kind) => kind.label === label)?.icon ?? centre.icon;
