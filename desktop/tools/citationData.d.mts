export function makeCitationData(): Promise<string>;
export function copyCitationData(target: string): Promise<void>;
