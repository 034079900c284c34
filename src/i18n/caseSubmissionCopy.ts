import resource from './resources/en.product.v1/caseSubmission.json';

export const CASE_SUBMISSION_COPY = resource;
