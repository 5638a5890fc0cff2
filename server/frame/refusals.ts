/**
 * What the client tells apart by code or by wording. The texts of most codes are the window's own; these are for
 * everyone else who calls the server.
 */
const REFUSALS = {
  AUTH_REQUIRED: [401, "Sign in to continue."],
  AUTH_TOKEN_EXPIRED: [401, "Your session has ended. Sign in again."],
  ROUTE_NOT_FOUND: [404, "Route not found."],
} as const satisfies Record<string, readonly [status: number, error: string]>;

export type RefusalCode = keyof typeof REFUSALS;

/** An answer other than success, meant for the user. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

/** `throw refuse("AUTH_REQUIRED")`, or `throw refuse(400, "Enter a name.")` where no code is needed. */
export function refuse(code: RefusalCode): Refusal;
export function refuse(status: number, error: string): Refusal;
export function refuse(reason: RefusalCode | number, error = ""): Refusal {
  if (typeof reason === "number") return new Refusal(reason, error);
  const [status, text] = REFUSALS[reason];
  return new Refusal(status, text, reason);
}
