/*
 * Flattens the helpline contacts into one list with an entry for each phone number, the GBV
 * numbers before those of the police.
 */
import {
  KENYA_IMMEDIATE_HELP_LINES,
  KENYA_POLICE_EMERGENCY_CONTACT,
  PRIMARY_KENYA_GBV_CONTACT,
} from '~/i18n/helpLines';
import { WHAT_HAPPENED_COPY } from '~/i18n/reportCopy';

const COPY = WHAT_HAPPENED_COPY.support;

export type ImmediateSupportCall = {
  key: string;
  title: string;
  phoneNumber: string;
  /**
   * Set from the GBV contact; the police entries leave it out.
   */
  availability?: string;
  accessibilityLabel: string;
};

/**
 * Chosen by position, so reordering the list changes which line this is.
 */
export const IMMEDIATE_SUPPORT_MEDICAL_LINE = KENYA_IMMEDIATE_HELP_LINES[2];

export function getImmediateSupportCalls(): ImmediateSupportCall[] {
  const { id: gbv, phoneNumbers, availability } = PRIMARY_KENYA_GBV_CONTACT;
  const police = KENYA_POLICE_EMERGENCY_CONTACT;
  // The key joins the contact's id with the number, because the id alone would repeat when a
  // contact has several numbers.
  return [
    ...phoneNumbers.map((phoneNumber) => ({
      key: `${gbv}-${phoneNumber}`,
      title: COPY.gbv,
      phoneNumber,
      availability,
      accessibilityLabel: COPY.gbvLabel(phoneNumber),
    })),
    ...police.phoneNumbers.map((phoneNumber) => ({
      key: `${police.id}-${phoneNumber}`,
      title: COPY.police,
      phoneNumber,
      accessibilityLabel: COPY.policeLabel(phoneNumber),
    })),
  ];
}
