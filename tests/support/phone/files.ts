/*
 * Imitates the phone's file system with one map from address to bytes, which the caller passes in
 * and can fill or inspect. A file object holds its address and looks in the map when used, so two
 * objects with the same `uri` see the same file.
 */
import { idle, type Native } from './native.ts';

/** The phone's files, by their addresses, and its way to send one up. */
export function fileSystem(app: Native, SharedObject: Native, files: Map<string, Uint8Array>): Native {
  class FileSystemFile extends SharedObject {
    uri: string;
    constructor(uri: string) {
      super();
      this.uri = uri;
    }
    get exists() {
      return files.has(this.uri);
    }
    validatePath() {}
    info = () => ({ exists: this.exists, size: files.get(this.uri)?.length });
    create = () => files.set(this.uri, new Uint8Array());
    /**
     * `Buffer.from` copies, so the app can reuse its array afterwards; a string is stored as
     * UTF-8.
     */
    write = (content: string | Uint8Array) => files.set(this.uri, Buffer.from(content));
    delete = () => files.delete(this.uri);
    async bytes() {
      if (!this.exists) throw new Error(`No such file: ${this.uri}`);
      // A copy made with the app's own `Uint8Array`, since an array from Node's world would fail
      // an `instanceof` check there.
      return new app.Uint8Array(files.get(this.uri));
    }
  }

  class FileSystemDirectory extends SharedObject {
    uri: string;
    constructor(uri: string) {
      super();
      this.uri = uri;
      // biome-ignore lint/correctness/noConstructorReturn: a folder can do nothing but tell where it is
      return idle(this);
    }
  }

  class FileSystemUploadTask extends SharedObject {
    async start(url: string, { uri }: FileSystemFile, { httpMethod: method, headers }: Native) {
      const { status } = await fetch(url, { method, headers, body: Buffer.from(files.get(uri)!) });
      return { status };
    }
  }

  return {
    cacheDirectory: 'file:///cache/',
    documentDirectory: 'file:///files/',
    FileSystemFile,
    FileSystemDirectory,
    FileSystemUploadTask,
  };
}
