// What the escalation form says before it is saved. It survives a closed app, but counts for nothing else: what goes out is
// only what was saved.
import { z } from 'zod';
import { parseStored } from '~/core/storage/parseStored';
import type { EscalationData, ReportDraft } from '~/features/drafts/record/draftRecord';
import { getPartnerSharingFormState, type PartnerSharingFormState } from '~/features/support/partners/partnerChoice';
import { formatKenyanMobileForDisplay, normalizeKenyanMobile } from '~/i18n/kenyanMobile';

export type EscalationFormValues = Required<EscalationData>;
export type PartnerFormValues = { pickedId: string | null; form: PartnerSharingFormState };
export type EscalationFormState = { values: EscalationFormValues; partner: PartnerFormValues };

type Stored = Pick<ReportDraft, 'escalationData' | 'partnerSharing' | 'unsavedEscalation'>;

const DEFAULTS: EscalationFormValues = {
  redactionLevel: 'light',
  vehiclePlate: '',
  saccoOperator: '',
  contactPreference: 'none',
  alias: '',
};

const unsaved = z.object({
  values: z.object({
    redactionLevel: z.enum(['none', 'light', 'heavy']),
    vehiclePlate: z.string(),
    saccoOperator: z.string(),
    contactPreference: z.enum(['none', 'alias']),
    alias: z.string(),
  }),
  partner: z.object({
    pickedId: z.string().nullable(),
    form: z.object({ requested: z.boolean(), callbackRequested: z.boolean(), phoneInput: z.string() }),
  }),
  /** What was stored about the partner when this was typed. */
  sharing: z.string(),
});

export function toEscalationData(values: EscalationFormValues): EscalationFormValues {
  const { vehiclePlate, saccoOperator, alias } = values;
  return {
    ...values,
    vehiclePlate: vehiclePlate.trim(),
    saccoOperator: saccoOperator.trim(),
    alias: alias.trim(),
  };
}

export function toFormValues({ escalationData = {} }: Stored): EscalationFormValues {
  const given = Object.entries(escalationData).filter(([, value]) => value);
  return { ...DEFAULTS, ...Object.fromEntries(given) };
}

export function toPartnerForm({ partnerSharing }: Stored): PartnerFormValues {
  return { pickedId: partnerSharing?.partnerStableId ?? null, form: getPartnerSharingFormState(partnerSharing) };
}

const sharingOf = ({ partnerSharing }: Stored) => JSON.stringify(partnerSharing ?? null);

/** A number that isn't wanted makes no difference, nor do the gaps in it. */
function withPlainNumber({ pickedId, form }: PartnerFormValues): PartnerFormValues {
  const number = formatKenyanMobileForDisplay(normalizeKenyanMobile(form.phoneInput) ?? form.phoneInput);
  return { pickedId, form: { ...form, phoneInput: form.callbackRequested ? number : '' } };
}

/** Whose switch it is makes a difference only while it is on. */
const whatCounts = ({ values, partner: { pickedId, form } }: EscalationFormState) =>
  JSON.stringify([values, form, form.requested && pickedId]);

/** Empty when the form says what is stored. */
export function describeUnsaved(draft: Stored, { values, partner }: EscalationFormState): string {
  const now = { values: toEscalationData(values), partner: withPlainNumber(partner) };
  const stored = { values: toFormValues(draft), partner: withPlainNumber(toPartnerForm(draft)) };
  return whatCounts(now) === whatCounts(stored) ? '' : JSON.stringify({ ...now, sharing: sharingOf(draft) });
}

/** What to show when the form opens. A later decision about the partner counts more than what was typed before it. */
export function openEscalationForm(draft: Stored): EscalationFormState {
  const typed = draft.unsavedEscalation ? parseStored(unsaved, draft.unsavedEscalation) : null;
  return {
    values: typed?.values ?? toFormValues(draft),
    partner: typed && typed.sharing === sharingOf(draft) ? typed.partner : toPartnerForm(draft),
  };
}
