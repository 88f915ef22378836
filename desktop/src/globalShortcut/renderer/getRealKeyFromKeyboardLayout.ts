import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';

declare global {
  interface Navigator {
    /** Which character the current layout puts on each physical key. */
    readonly keyboard: { getLayoutMap(): Promise<ReadonlyMap<string, string>> };
  }
}

export async function getRealKeyFromKeyboardLayout(code: string): Promise<string | null> {
  const key = (await navigator.keyboard.getLayoutMap()).get(code);
  // "ß" has no capital letter of its own, and would become two.
  if (key) return key === 'ß' ? key : key.toUpperCase();
  logToBugsnag(new Error(`event code ${code} can't be mapped to a real key`));
  return null;
}

/** Only a page knows the keyboard's layout, so the back end asks it. */
export function answerKeyboardLayoutQuestions(): void {
  const { handleGetRealKeyFromKeyboardLayout, getRealKeyFromKeyboardLayoutResponse } =
    doVuvudud.globalShortcut;
  handleGetRealKeyFromKeyboardLayout(async (code) =>
    getRealKeyFromKeyboardLayoutResponse(await getRealKeyFromKeyboardLayout(code)),
  );
}
