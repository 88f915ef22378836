import { getEnvVar } from '../../environment/common/environment';

export interface StaffSettings {
  /** How the e-mail addresses of the staff end. */
  suffix: string;
  /** Further whole addresses, with commas between them. */
  emails: string;
}

const settings: StaffSettings = {
  suffix: getEnvVar('STAFF_EMAIL_SUFFIX', ''),
  emails: getEnvVar('STAFF_EMAILS', ''),
};

/** Whether an account may see the web application's window. An empty setting admits nobody. */
export const isStaffAccount = (email: string, { suffix, emails }: StaffSettings = settings): boolean =>
  (suffix !== '' && email.endsWith(suffix)) || (email !== '' && emails.split(/, */).includes(email));
