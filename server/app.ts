import type { Address } from "#lib/api/kinds";
import { withoutMissing } from "#lib/values";
import { openAi } from "./ai/ai";
import { openData } from "./data";
import { openHttp, publicUrlOf } from "./frame/http";
import { openLive } from "./frame/live";
import { openRoutes } from "./frame/routes";
import type { Server, Settings } from "./frame/server";
import { openStore } from "./frame/store";
import { resources } from "./resources";

export interface ServerOptions extends Partial<Settings> {
  /** The server's own folder, made when it is missing. */
  folder: string;
  /** 8787 when left out; 0 takes a free one. */
  port?: number;
  /** This machine alone when left out. */
  host?: string;
  /** The names, or whole addresses, under which a proxy in front passes requests on to this machine. */
  publicHosts?: string[];
  now?: () => number;
  /** Puts something into the data before the first request. */
  fill?: (server: Server) => Promise<void>;
  /** Says what the person who runs the server should see. */
  print?: (text: string) => void;
}

export interface RunningServer {
  url: string;
  /** The address that others know it by. */
  publicUrl: string;
  port: number;
  /** All that it answers. */
  addresses: Address[];
  http: Server["http"];
  /** Lets the requests under way finish, then closes the data. */
  stop(): Promise<void>;
}

const DEFAULT_SETTINGS: Settings = {
  captcha: "sometimes",
  emailConfirmation: false,
  googleSignIn: false,
  logoService: null,
  google: null,
  model: null,
  captions: {},
};

export async function createServer(options: ServerOptions): Promise<RunningServer> {
  const { folder, port = 8787, host = "127.0.0.1", publicHosts = [], fill, ...rest } = options;
  const { now = Date.now, print = console.log, ...given } = rest;
  const settings: Settings = { ...DEFAULT_SETTINGS, ...withoutMissing(given) };

  const store = openStore(folder);
  const { files, write } = store;
  const data = openData(store);
  const live = openLive(store.afterWrite, print);
  // Whoever listens will want to see the workspace.
  live.onOpen(({ orgId }) => void store.load(orgId).then(() => store.loadSearched(orgId)));
  const app = await openHttp({ host, publicHosts }, print);
  const addresses: Address[] = [];
  app.addHook("onRoute", ({ method, url }) => void addresses.push(`${method} ${url}` as Address));
  const wholeUrl = publicHosts.find((name) => name.includes("://"));
  const routes = openRoutes(app, data, store, now, wholeUrl && publicUrlOf(wholeUrl).origin);
  const endings: (() => void)[] = [live.close];
  const onStop = (work: () => void) => void endings.push(work);
  const ai = openAi(settings.model, { now, print });
  const http = app.server;
  const publicUrl = publicHosts[0] && publicUrlOf(publicHosts[0]).origin;
  const ownUrl: Server["ownUrl"] = ({ socket: { localAddress = host, localPort } }) => {
    if (publicUrl) return publicUrl;
    const address = localAddress.replace(/^::ffff:/, "");
    return `http://${address.includes(":") ? `[${address}]` : address}:${localPort}`;
  };
  const server: Server = {
    settings,
    now,
    print,
    ownUrl,
    data,
    files,
    write,
    live,
    routes,
    http,
    ai,
    onStop,
  };
  for (const addRoutes of resources) addRoutes(server);

  app.addHook("preClose", async () => {
    for (const end of endings) end();
  });

  const stop = async () => {
    await app.close();
    store.close();
  };
  try {
    await fill?.(server);
    const url = await app.listen({ port, host });
    return { url, publicUrl: publicUrl || url, port: Number(new URL(url).port), addresses, http, stop };
  } catch (error) {
    await stop();
    throw error;
  }
}
