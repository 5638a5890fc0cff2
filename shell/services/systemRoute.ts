import { type ClientRequest, globalAgent as openHttp } from "node:http";
import { globalAgent as openHttps } from "node:https";
import tls from "node:tls";
import { Agent, type AgentConnectOpts } from "agent-base";
import type { Session } from "electron";
import { HttpsProxyAgent } from "https-proxy-agent";

/** Electron's Node has these two; the oldest one that runs the stand-in has not. */
interface CertificateLists {
  getCACertificates(list: "default" | "system"): string[];
  setDefaultCACertificates(certificates: string[]): void;
}

let trustsSystem = false;

function trustSystemCertificates(): void {
  const { getCACertificates, setDefaultCACertificates } = tls as Partial<CertificateLists>;
  if (trustsSystem || !getCACertificates || !setDefaultCACertificates) return;
  trustsSystem = true;
  setDefaultCACertificates([...getCACertificates("default"), ...getCACertificates("system")]);
}

/** A proxy that is switched off often leaves one waiting, and the captions are given up after 20 s. */
const PROXY_TIMEOUT_MS = 5000;

/** The ways of "PROXY proxy.example:8080; DIRECT" as addresses, with "" for each that is no such proxy. */
function proxyAddresses(ways: string): string[] {
  return ways.split(";").map((way) => {
    const [, kind, place] = /^(PROXY|HTTPS) (\S+)/.exec(way.trim()) ?? [];
    return place ? `${kind === "HTTPS" ? "https" : "http"}://${place}` : "";
  });
}

export type ResolveProxy = Session["resolveProxy"];

/**
 * The page reaches its server as the system says: through a company's proxy, and trusting the company's own certificates. A
 * socket of Node's knows of neither, unless it goes by this way.
 */
export class SystemRoute extends Agent {
  constructor(
    private readonly address: string,
    private readonly resolveProxy: ResolveProxy,
  ) {
    super();
  }

  async connect(request: ClientRequest, options: AgentConnectOpts) {
    if (options.secureEndpoint) trustSystemCertificates();
    let failure: unknown;
    for (const address of proxyAddresses(await this.resolveProxy(this.address))) {
      if (!address) return options.secureEndpoint ? openHttps : openHttp;
      const waiting = new AbortController();
      const proxy = new HttpsProxyAgent(address, { signal: waiting.signal });
      const timer = setTimeout(
        () => waiting.abort(new Error(`the proxy ${proxy.proxy.host} does not answer`)),
        PROXY_TIMEOUT_MS,
      );
      let refusal = "";
      proxy.once("proxyConnect", ({ statusCode, statusText }) => {
        if (statusCode !== 200) refusal = `${statusCode} ${statusText}`;
      });
      const socket = await proxy.connect(request, options).catch((error) => {
        failure = waiting.signal.reason ?? error;
      });
      clearTimeout(timer);
      // The next way is for a proxy that can't be reached, as in the page; a refusal is meant.
      if (refusal) throw new Error(`the proxy ${proxy.proxy.host} refused: ${refusal}`);
      if (socket) return socket;
    }
    throw failure;
  }
}
