const loading = new Map<string, Promise<true>>();

/** Resolves once the script has run. A script is loaded once; after a failure the next call tries again. */
export function loadScript(url: string): Promise<true> {
  const load = loading.get(url) ?? addScript(url);
  loading.set(url, load);
  return load;
}

function addScript(url: string): Promise<true> {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src: url, async: true });
    script.onload = () => resolve(true);
    script.onerror = () => {
      loading.delete(url);
      script.remove();
      reject(new Error(`The script ${url} does not load.`));
    };
    document.head.append(script);
  });
}
