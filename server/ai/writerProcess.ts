/** The program in which `builtInWriter.ts` has the tasks' `builtIn` done. */
import { on } from "node:events";
import { Refusal } from "../frame/refusals";
import type { AiTask } from "./ai";
import { coverLetterTask } from "./application/coverLetter";
import { jobChatTask } from "./application/jobChat";
import { notesTask } from "./assistant/notes";
import { prepareTask } from "./assistant/prepare";
import { replyTask } from "./assistant/reply";
import { projectAnswerTask } from "./projects/answer";
import { resumeTask } from "./resume/resumeTask";

const tasks = {
  coverLetter: coverLetterTask,
  jobChat: jobChatTask,
  notes: notesTask,
  preparation: prepareTask,
  projectAnswer: projectAnswerTask,
  reply: replyTask,
  resume: resumeTask,
};

export type TaskName = keyof typeof tasks;

export type Written =
  | { answer: unknown }
  | { refusal: ConstructorParameters<typeof Refusal> }
  /** A fault of ours. */
  | { error: Error };

async function write({ name, input }: { name: TaskName; input: never }): Promise<Written> {
  try {
    const task: AiTask<never, unknown> = tasks[name];
    return { answer: await task.builtIn(input) };
  } catch (error) {
    if (!(error instanceof Refusal)) return { error: error as Error };
    const { status, message, code, details } = error;
    return { refusal: [status, message, code, details] };
  }
}

// Who stops the server often sends the signal to us, too. It still finishes its answers, and we end with it.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

process.send?.("ready");
for await (const [asked] of on(process, "message", { close: ["disconnect"] })) {
  process.send?.(await write(asked));
}
