import { globalAgent as openHttp } from "node:http";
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

/** The first way of "PROXY proxy.example:8080; DIRECT", as an address; undefined where that is no such proxy. */
function proxyAddress(ways: string): string | undefined {
  const [, kind, place] = /^(PROXY|HTTPS) ([^;\s]+)/.exec(ways) ?? [];
  return place && `${kind === "HTTPS" ? "https" : "http"}://${place}`;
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

  async connect(_request: unknown, { secureEndpoint }: AgentConnectOpts) {
    if (secureEndpoint) trustSystemCertificates();
    const proxy = proxyAddress(await this.resolveProxy(this.address));
    if (proxy) return new HttpsProxyAgent(proxy);
    return secureEndpoint ? openHttps : openHttp;
  }
}
