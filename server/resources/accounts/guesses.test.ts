import type { FastifyReply } from "fastify";
import { expect, test } from "vitest";
import { openGuesses } from "./guesses";

test("guesses from many places slow all places down, but for the one where the person has signed in", () => {
  const guesses = openGuesses(() => 0);
  const from = (remoteAddress: string) =>
    ({ header() {}, request: { socket: { remoteAddress }, headers: {} } }) as unknown as FastifyReply;
  guesses.count("ann", from("home"));
  guesses.forgive("ann", from("home"));
  for (let guess = 0; guess < 1000; guess++) guesses.count("ann", from(`stranger ${guess}`));
  expect(() => guesses.count("ann", from("one more"))).toThrow("Try again in 30 seconds");

  for (let guess = 0; guess < 5; guess++) guesses.count("ann", from("home"));
  expect(() => guesses.count("ann", from("home"))).toThrow("Try again in 30 seconds");
});
