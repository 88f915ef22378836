import type { Pub } from '@reflorium/shared';
import { AbstractPlugin, answerOf, Failure } from '../base';
import { ISBNdb } from './ISBNdb';
import { OpenLibrary } from './OpenLibrary';

/** Finds a book by its ISBN at the first service that has its title. */
export const AllISBN = AbstractPlugin.extend({
  running: null as { cancel(): void } | null,

  getDescription: () => 'AllISBN',

  async findRecord({ isbn }: Pub): Promise<Pub> {
    for (const Plugin of [OpenLibrary, ISBNdb]) {
      if (this.canceled) break;
      const plugin = new Plugin({ debug: this.debug });
      this.running = plugin;
      const found = await answerOf<Pub>((done) => plugin.match({ isbn }, done)).catch(() => undefined);
      if (found?.title) return found;
    }
    throw new Failure('No matches from any ISBN plugin!');
  },

  cancel(): void {
    this.canceled = true;
    this.running?.cancel();
    this.doCallback(this.currentCallback, this, [null, null]);
  },
});
