import resource from './resources/en.product.v1/caseSubmission.json';

export const CASE_SUBMISSION_COPY = resource;

/** The question to a guest, who needs no account to send a report. */
export const CONNECT_TO_SEND = {
  title: 'Connect to send',
  body: "To send a report, KoraLune must connect. You don't need an account for that. Your report stays saved on this phone and has not been sent.",
} as const;
