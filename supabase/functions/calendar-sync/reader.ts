import { parentPort, workerData } from 'node:worker_threads';
import { busyWindows } from './busyWindows.ts';

// The thread that readAside starts.

parentPort?.postMessage(busyWindows(workerData.text, workerData.zone));
