import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** Serves and builds the page of all controls, which is for developers only. */
export default defineConfig({
  plugins: [react()],
  base: './',
  build: { rollupOptions: { input: 'gallery/index.html' } },
});
