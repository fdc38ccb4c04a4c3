/** Reads manifests in a process of its own: a megabyte of empty elements takes seconds. */
import { readManifest } from './manifest';

process.on('message', ({ text }: { text: string }) => {
  try {
    process.send!({ result: readManifest(text) });
  } catch (error) {
    process.send!({ error: String(error) });
  }
});
