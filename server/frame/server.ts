import type { Server as HttpServer, IncomingMessage } from "node:http";
import type { LogoService } from "#lib/jobs/companyDomains";
import type { Ai } from "../ai/ai";
import type { ModelSettings } from "../ai/model";
import type { Data } from "../data";
import type { CaptionSettings } from "../resources/captions/recogniser";
import type { GoogleSettings } from "../resources/google/googleRecords";
import type { Live } from "./live";
import type { Routes } from "./routes";
import type { Files, Store } from "./store";

export interface Settings {
  /** Whether sign-up and sign-in ask for the characters of a picture: "sometimes" is a sign-up after several others. */
  captcha: "always" | "sometimes" | "never";
  /** New accounts open a link, printed here, before their first sign-in. */
  emailConfirmation: boolean;
  /** Offers a local page in the place of the account service. */
  googleSignIn: boolean;
  /** Asked once for each company's logo. Without one, nothing outside is called. */
  logoService: LogoService | null;
  /** Without it, no Google account can be connected. */
  google: GoogleSettings | null;
  /** Without one, the built-in writer does what it can. */
  model: ModelSettings | null;
  captions: CaptionSettings;
}

/** What a resource works with. */
export interface Server {
  settings: Settings;
  now(): number;
  /** For the person who runs the server. Never a password or a token. */
  print(text: string): void;
  /** This server's address, for links that are printed. What the request calls it is the sender's choice. */
  ownUrl(request: Pick<IncomingMessage, "socket">): string;
  data: Data;
  files: Files;
  write: Store["write"];
  live: Live;
  routes: Routes;
  /** For sockets, which are no routes. */
  http: HttpServer;
  ai: Ai;
  /** For what a resource started. */
  onStop(work: () => void): void;
}
