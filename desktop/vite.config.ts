import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type EnvironmentOptions, type Plugin } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** What runs on Node: the back end, and each thread or process that it starts, by its place in the built program. */
const backEnd = {
  'main/main': at('src/entry/main.ts'),
  'main/worker-csl': at('src/csl/main/cslWorker.ts'),
  'main/elevated-operations': at('src/wordPlugin/main/elevatedOperations.ts'),
  'main/worker-references': at('src/library/main/referenceFiles/worker.ts'),
};

/** A preload script may load nothing but Electron, so each is built by itself into one file. */
const preloads = {
  preload: at('src/entry/preload.ts'),
  webAppPreload: at('src/entry/webAppPreload.ts'),
};

/** These stay packages beside the built program: they hold binaries, look for files of their own, or are for developers. */
const external = ['electron', 'libsql', 'electron-devtools-installer'];

const forNode = (input: Record<string, string>, format: 'es' | 'cjs'): EnvironmentOptions => ({
  consumer: 'server',
  resolve: { noExternal: true, external },
  define: { 'process.env.NODE_ENV': '"production"' },
  build: {
    outDir: at('.cache/dist'),
    emptyOutDir: false,
    target: 'node20',
    minify: false,
    rolldownOptions: {
      input,
      external,
      output: {
        format,
        entryFileNames: format === 'es' ? '[name].js' : 'preload/[name].cjs',
        chunkFileNames: 'main/[name]-[hash].js',
        codeSplitting: format === 'es' && undefined,
      },
    },
  },
});

/** The page has the environment table before any code of its own runs. */
const page: Plugin = {
  name: 'page',
  applyToEnvironment: (environment) => environment.name === 'client',
  transformIndexHtml: () => [{ tag: 'script', attrs: { src: './environment.js' }, injectTo: 'head-prepend' }],
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const html = bundle['page.html'];
      if (html) html.fileName = 'index.html';
    },
  },
};

export default defineConfig({
  root: at('src/entry'),
  base: './',
  publicDir: false,
  logLevel: 'warn',
  plugins: [react(), page],
  environments: {
    client: {
      build: {
        outDir: at('.cache/dist/page'),
        emptyOutDir: false,
        target: 'chrome140',
        modulePreload: false,
        chunkSizeWarningLimit: 10_000,
        rolldownOptions: { input: at('src/entry/page.html') },
      },
    },
    backEnd: forNode(backEnd, 'es'),
    ...Object.fromEntries(
      Object.entries(preloads).map(([name, file]) => [name, forNode({ [name]: file }, 'cjs')]),
    ),
  },
});
