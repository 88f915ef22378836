import type { Pub } from '@reflorium/shared';

/** By the letters before a patent's number: the office, what it grants, and its name. */
export const patentOffices = new Map([
  ['US', ['USPTO', 'US Patent', 'United States Patent and Trademark Office']],
  ['WO', ['WIPO', 'World Patent', 'World Intellectual Property Organization']],
  ['EP', ['EPO', 'European Patent', 'European Patent Office']],
]);

/** The number as it is cited and exported: records keep the office's letters apart from it. */
export function getPatentNumber({ patent_number: number = '', issuing_authority }: Pub): string {
  const [letters] = [...patentOffices].find(([, [office]]) => office === issuing_authority) ?? [];
  return letters && /^\d/.test(number) ? letters + number : number;
}
