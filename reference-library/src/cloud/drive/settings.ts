import { host } from '../../host';

/** Keeps values for the signed-in user. */
export const saveSettings = (values: object): Promise<void> =>
  new Promise((resolve) => {
    const settings = host.services?.settings;
    const user = host.library?.Session?.get('user_id');
    if (settings) settings.updateSettings(String(user ?? ''), values, () => resolve());
    else resolve();
  });

/** A number that the drive gives as a text; 0 where there is none. */
export const readNumber = (value: unknown): number => Number.parseInt(String(value), 10) || 0;
