import { EventEmitter } from "node:events";
import { type RequestOptions, request as requestHttp } from "node:http";
import { request as requestHttps } from "node:https";
import type { AutoUpdater, Net } from "electron";

/** The system's own updater, which only macOS has. */
export const autoUpdater = new EventEmitter() as AutoUpdater;

const failures: Record<string, string> = {
  ECONNREFUSED: "net::ERR_CONNECTION_REFUSED",
  ECONNRESET: "net::ERR_CONNECTION_RESET",
  ENOTFOUND: "net::ERR_NAME_NOT_RESOLVED",
};

export const net = {
  fetch: (address, options) => fetch(address as string, options),
  /** A request of Node's is close enough to Electron's; only its failures go by other names. */
  request: ((options: RequestOptions) => {
    const started = (options.protocol === "https:" ? requestHttps : requestHttp)(options);
    return started.prependListener("error", (error: NodeJS.ErrnoException) => {
      error.message = failures[error.code ?? ""] ?? "net::ERR_FAILED";
    });
  }) as unknown as Net["request"],
} satisfies Partial<Net>;
