import { openHttp } from "./frame/http";
import { openStore } from "./frame/store";

export interface ServerOptions {
  /** The server's own folder, made when it is missing. */
  folder: string;
  /** 8787 when left out; 0 takes a free one. */
  port?: number;
  /** This machine alone when left out. */
  host?: string;
  /** Says what the person who runs the server should see. */
  print?: (text: string) => void;
}

export interface RunningServer {
  url: string;
  port: number;
  /** Lets the requests under way finish, then closes the data. */
  stop(): Promise<void>;
}

export async function createServer(options: ServerOptions): Promise<RunningServer> {
  const { folder, port = 8787, host = "127.0.0.1", print = console.log } = options;
  const store = openStore(folder);
  const app = await openHttp(print);

  const stop = async () => {
    await app.close();
    store.close();
  };
  try {
    const url = await app.listen({ port, host });
    return { url, port: Number(new URL(url).port), stop };
  } catch (error) {
    await stop();
    throw error;
  }
}
