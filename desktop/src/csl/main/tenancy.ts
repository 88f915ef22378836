import { createGate } from '../../utils/common/createGate';

/** Changes what is kept for a user, or does nothing when the user has left. */
export type ChangeIfThere = (change: () => Promise<void>) => Promise<void>;

/**
 * What users have of their own here. It goes with the user, and nothing that was fetched for one user may come after
 * that: neither back, nor among the things of the next.
 */
export function createTenancy() {
  const takeTurn = createGate(1);
  let tenant = {};
  return {
    /** Called when work for the present user begins; what it gives is for the changes that the work leads to. */
    enter(): ChangeIfThere {
      const own = tenant;
      return (change) =>
        takeTurn(async () => {
          if (own === tenant) await change();
        });
    },
    leave(clear: () => Promise<void>): Promise<void> {
      tenant = {};
      return takeTurn(clear);
    },
  };
}
