import type { Pub } from '@reflorium/shared';
import type { SiteDriver, SiteName } from '../sites';
import type { Target } from './targets';

/**
 * How an address leads to another one. `match` takes its first group out of the text at hand, `rewrite` replaces what it
 * finds in the address; with both, `match` comes first.
 */
export interface MetaDriverPattern {
  match?: string;
  rewrite?: string;
}

/** What a rule's function found. */
export interface MetaDriverResult {
  pub?: Pub;
}

/** Looks for the reference of a page and answers once; without a result there is none. */
export type RuleFunction = (
  page: string,
  address: string,
  done: (result?: MetaDriverResult, error?: string) => void,
) => void;

/** Hands a page, or what its pattern leads to, to a converter. */
interface TargetEntry {
  target: Target;
  /** One step, or several in their order. */
  pattern?: MetaDriverPattern | readonly MetaDriverPattern[];
  note?: string;
}

export type MetaDriverRuleEntry =
  | TargetEntry
  | { fn: RuleFunction; isAsync: true }
  | { fn: (page: string, address: string) => MetaDriverResult | undefined; isAsync?: undefined };

/** A page and what its reference must hold; see `verifyPubResult`. */
export type DriverTest = { url: string } & Record<string, string>;

/** How the reference of a site's page is had. The first entry that yields one ends the rule. */
export interface MetaDriverRule extends SiteDriver {
  name: SiteName | 'Microbiology Society' | 'Default';
  rule: MetaDriverRuleEntry | readonly MetaDriverRuleEntry[];
  tests?: readonly DriverTest[];
  note?: string;
  description?: string;
  disablePreAutocomplete?: true;
  disableAutocompleteMatch?: true;
  referer?: true;
}
