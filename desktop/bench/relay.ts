import { startTestDesktop } from '@reflorium/platform';
import type { AppAction } from '../src/store/common/actions';

// How long an action of the main page with 200 search results takes to the other two stores.
const RUNS = 100;

/** Numbers stand for words, so that no two texts are the same. */
const makeText = (words: number, seed: number) =>
  Array.from({ length: words }, (_, place) => ((seed + 1) * (place + 7) * 48271).toString(36)).join(' ');

const makeResults = (wordsOfAbstract: number) =>
  Array.from({ length: 200 }, (_, place) => ({
    _id: `reference ${place}`,
    title: makeText(12, place),
    journal: makeText(3, place),
    abstract: makeText(wordsOfAbstract, place),
    author: [{ last: 'Müller', first: 'Kim', initials: 'K' }],
    published: { year: '2024', month: '2' },
    id_list: [`doi:10.1000/${place}`],
  }));

const desktop = await startTestDesktop<typeof import('../src/entry/main')>();
const { MAIN, MODAL } = desktop.pages;

// Each store notes when it has the results.
await desktop.run(async ({ entry }) => {
  const program = await entry.ready;
  const arrivals: number[] = [];
  Object.assign(globalThis, { arrivals });
  let last: unknown;
  program?.store.subscribe(() => {
    const { results } = program.store.getState().search;
    if (results !== last) arrivals.push(performance.timeOrigin + performance.now());
    last = results;
  });
});
await MODAL.evaluate(() => {
  const arrivals: number[] = [];
  Object.assign(globalThis, { arrivals });
  // The page's own listener, which came first, has given it to the store by then.
  doVuvudud.redux.handleDispatchFromMain(({ type }) => {
    if (type === 'SET_SEARCH_RESULTS') arrivals.push(performance.timeOrigin + performance.now());
  });
});
const takeArrivals = () => (globalThis as unknown as { arrivals: number[] }).arrivals.splice(0);

async function measure(name: string, results: ReturnType<typeof makeResults>) {
  const departures = await MAIN.evaluate(
    async ({ results, runs }) => {
      const times: number[] = [];
      for (let run = 0; run < runs; run++) {
        const action: AppAction = {
          type: 'SET_SEARCH_RESULTS',
          payload: { docResults: [], results, status: { code: 'done', msg: '' }, hasMore: false },
          meta: { rfSource: 'renderer-main' },
        };
        times.push(performance.timeOrigin + performance.now());
        await doVuvudud.redux.dispatchToMain(action);
        await new Promise((resolve) => setTimeout(resolve, 40));
      }
      return times;
    },
    { results, runs: RUNS },
  );
  const median = (arrivals: number[]) =>
    arrivals
      .map((arrival, run) => arrival - (departures[run] ?? 0))
      .sort((a, b) => a - b)
      [RUNS / 2]?.toFixed(1);
  const size = Math.round(JSON.stringify(results).length / 1000);
  const [backEnd, page] = [await desktop.run(takeArrivals), await MODAL.evaluate(takeArrivals)].map(median);
  console.log(`${name} (${size} KB): ${backEnd} ms to the back end, ${page} ms to the other page`);
}

await measure('without abstracts', makeResults(0));
await measure('with abstracts', makeResults(200));
await desktop.stop();
