import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import type { FastifyReply } from "fastify";
import { openLine } from "../../frame/limits";
import { originOf } from "../../frame/origin";
import { refuse } from "../../frame/refusals";

const SHORTEST = 8;
/** The text is hashed whole; this only keeps a request from costing more than its share. */
const LONGEST = 1000;
const COST = 2 ** 15;

const derive = promisify<string, Buffer, number, { N: number; maxmem: number }, Buffer>(scrypt);
const hash = (password: string, salt: Buffer, cost: number) =>
  derive(password.normalize("NFC"), salt, 32, { N: cost, maxmem: 256 * cost * 8 });

/**
 * A hash keeps a thread busy for a tenth of a second, and the process has four, which files and the names of other servers
 * need, too. So strangers who come in hundreds wait in a line of their own.
 */
const waitToHash = openLine({ atOnce: 2, each: 2, mostWaiting: 50 });
/** For people who are signed in, or have been there before: strangers from thousands of addresses don't hold them up. */
const waitAtHome = openLine({ atOnce: 1, each: 1, mostWaiting: 50 });

/** For whatever hashes because of a request. */
export async function hashInTurn<T>(
  { raw, request }: FastifyReply,
  work: () => Promise<T>,
  isAtHome = false,
): Promise<T> {
  const end = await (isAtHome ? waitAtHome : waitToHash)(originOf(request), raw);
  try {
    return await work();
  } finally {
    end();
  }
}

export function readNewPassword(value: unknown): string {
  if (typeof value !== "string" || value.length < SHORTEST) {
    throw refuse(400, `Password must be at least ${SHORTEST} characters.`);
  }
  if (value.length > LONGEST) throw refuse(400, "This password is too long.");
  return value;
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const key = await hash(password, salt, COST);
  return [COST, salt.toString("base64"), key.toString("base64")].join(":");
}

/** Takes as long for an account that does not exist, so that the time tells nothing. */
export async function isPassword(value: unknown, stored: string | null | undefined): Promise<boolean> {
  const password = typeof value === "string" && value.length <= LONGEST ? value : "";
  const [cost, salt, key] = (stored ?? `${COST}::`).split(":");
  const found = await hash(password, Buffer.from(salt!, "base64"), Number(cost));
  const expected = Buffer.from(key!, "base64");
  return expected.length === found.length && timingSafeEqual(expected, found);
}
