import { buildWeb } from '../server/build.ts';

// npm run build: the web app into dist/, when that is missing or out of date.

if (!(await buildWeb(console.log))) process.exitCode = 1;
