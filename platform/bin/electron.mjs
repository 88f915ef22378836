#!/usr/bin/env node
import '../dist/electron/start.js';
