import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type EnvironmentOptions, type Plugin } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The scripts that run on Node, by output path: the back end, and the threads and processes that it starts. */
const backEnd = {
  'main/main': at('src/entry/main.ts'),
  'main/worker-csl': at('src/csl/main/cslWorker.ts'),
  'main/elevated-operations': at('src/wordPlugin/main/elevatedOperations.ts'),
  'main/worker-references': at('src/library/main/referenceFiles/worker.ts'),
};

/** Each preload script is built separately into one file, because it can import nothing except Electron. */
const preloads = {
  preload: at('src/entry/preload.ts'),
  webAppPreload: at('src/entry/webAppPreload.ts'),
};

/** The packages that are not bundled: they contain binaries, look for their own files or are only for developers. */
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
        codeSplitting: format === 'es' ? undefined : false,
      },
    },
  },
});

/** Makes the page load the environment table before its own code, and renames it to index.html. */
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
