import { startTestDesktop } from '@reflorium/platform';
import type { AppAction } from '../src/store/common/actions';

/** How long an action of the main page with 200 search results takes to the other two stores. */
const RUNS = 100;

/** Digits stand for words, so that no two texts are the same. */
const makeText = (words: number, seed: number) =>
  Array.from({ length: words }, (_, place) => ((seed + 1) * (place + 7) * 48271).toString(36)).join(' ');

const results = Array.from({ length: 200 }, (_, place) => ({
  _id: `reference ${place}`,
  title: makeText(12, place),
  journal: makeText(3, place),
  abstract: makeText(200, place),
  author: [{ last: 'Müller', first: 'Kim', initials: 'K' }],
  published: { year: '2024', month: '2' },
  id_list: [`doi:10.1000/${place}`],
}));

const median = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]?.toFixed(1);

const desktop = await startTestDesktop<typeof import('../src/entry/main')>();
const { MAIN, MODAL } = desktop.pages;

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
  // The page's store has had the action by then.
  doVuvudud.redux.handleDispatchFromMain(({ type }) => {
    if (type === 'SET_SEARCH_RESULTS') arrivals.push(performance.timeOrigin + performance.now());
  });
});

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
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    return times;
  },
  { results, runs: RUNS },
);

const getArrivals = () => (globalThis as unknown as { arrivals: number[] }).arrivals;
for (const [store, arrivals] of Object.entries({
  'back end': await desktop.run(getArrivals),
  'other page': await MODAL.evaluate(getArrivals),
})) {
  const times = arrivals.map((arrival, run) => arrival - (departures[run] ?? 0));
  console.log(`${median(times)} ms to the ${store}`);
}
console.log(`with ${(JSON.stringify(results).length / 1000).toFixed(0)} KB in each action`);
await desktop.stop();
