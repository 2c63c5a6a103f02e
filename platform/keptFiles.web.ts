import { type SharedFile, shareTextFile } from './share';

// A page has no folders: it keeps its files in the browser's database, each under its path.

const STORE = 'files';

const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

async function inStore<T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const opening = indexedDB.open('kept-files');
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  const database = await answerOf(opening);
  // A full disk shows only when the transaction ends.
  return new Promise<T>((resolve, reject) => {
    const transaction = database.transaction(STORE, mode);
    const request = ask(transaction.objectStore(STORE));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  }).finally(() => database.close());
}

export async function keepFile(folder: string, name: string, text: string): Promise<void> {
  await inStore('readwrite', (store) => store.put(text, `${folder}/${name}`));
}

export async function listKeptFiles(folder: string): Promise<string[]> {
  const paths = (await inStore('readonly', (store) => store.getAllKeys())).map(String);
  return paths.filter((path) => path.startsWith(`${folder}/`)).map((path) => path.slice(folder.length + 1));
}

/** A file that is already gone counts as deleted. */
export async function deleteKeptFile(folder: string, name: string): Promise<void> {
  await inStore('readwrite', (store) => store.delete(`${folder}/${name}`));
}

/** Shares it where the browser can, else downloads it. */
export async function shareKeptFile(folder: string, file: SharedFile): Promise<boolean> {
  const text: string | undefined = await inStore('readonly', (store) => store.get(`${folder}/${file.name}`));
  return text !== undefined && shareTextFile(text, file);
}
