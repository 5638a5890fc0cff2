import { spawn } from "node:child_process";
import { once } from "node:events";
import { expect, onTestFinished, test } from "vitest";

test("the writer finishes its answer also when the signal that stops the server reaches it, and ends with the server", async () => {
  const program = ["scripts/run.mjs", "server/ai/writerProcess.ts"];
  const writer = spawn(process.execPath, program, { stdio: ["ignore", "ignore", "inherit", "ipc"] });
  onTestFinished(() => void writer.kill("SIGKILL"));
  const ended = once(writer, "exit");
  await once(writer, "message");
  for (const signal of ["SIGINT", "SIGTERM"] as const) writer.kill(signal);
  const jobDescription = "We are looking for a cook who leads our kitchen.";
  const input = { resume: { name: "Ann Lee" }, jobTitle: "Cook", companyName: "", jobDescription };
  writer.send({ name: "coverLetter", input });
  const [written] = await Promise.race([once(writer, "message"), ended]);
  expect(written?.answer.at(-1)).toContain("Ann Lee");
  writer.disconnect();
  expect(await ended).toEqual([0, null]);
});
