import type { Store } from "../../frame/store";

/** Where Google sends the browser back to. */
export const GOOGLE_CALLBACK_PATH = "/api/integrations/google/callback";

export interface GoogleSettings {
  clientId: string;
  clientSecret: string;
  /** Holds the key that refresh tokens are encrypted with. It is made when it is missing. */
  keyFile: string;
  /** In the place of all of Google's hosts. */
  url?: string;
  /** The whole address of that page, when this server's own idea of it will not do. */
  redirectUrl?: string;
}

/** A Google account that a person has linked. It is theirs in all their groups, and nobody else's. */
export interface GoogleLink {
  /** The person's. */
  clientId: string;
  id: string;
  googleEmail: string;
  /** What they granted, which may be less than was asked for. */
  scopes: string[];
  sealedRefreshToken: string;
}

export function googleTables({ collection }: Store) {
  return { googleLinks: collection<GoogleLink>("google_links", { key: ["clientId", "id"] }) };
}
