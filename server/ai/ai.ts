import { type AiStatus, BUILT_IN_WRITER } from "#lib/records/ai";
import { type Refusal, refuse } from "../frame/refusals";
import type { AccountCall } from "../frame/routes";
import { askWriter } from "./builtInWriter";
import { type Asking, type Model, type ModelSettings, openModel, type Surroundings } from "./model";
import type { TaskName } from "./writerProcess";

type AnyFunction = (...args: never[]) => unknown;

/** What another process can be sent: without the functions that a model tells its progress. */
export type PlainData<Input> = {
  [Name in keyof Input as Input[Name] extends AnyFunction ? never : Name]: Input[Name];
};

/** One thing that an AI is asked for, in its two forms. */
export interface AiTask<Input, Answer> {
  name: TaskName;
  withModel(model: Model, input: Input, asking?: Asking): Promise<Answer>;
  /** From the person's own words, inventing nothing. What it cannot do, it refuses with `needsModel`. */
  builtIn(input: PlainData<Input>): Answer | Promise<Answer>;
}

/** Whom an answer is for. */
export interface Asker extends Asking {
  /** The id of their account. */
  person: string;
  signal: AbortSignal;
}

export interface Ai extends AiStatus {
  provider: "model" | "built-in";
  /** A model that fails is never replaced by the built-in writer: the failure is a `Refusal` for the person. */
  run<Input, Answer>(task: AiTask<Input, Answer>, input: Input, asker: Asker): Promise<Answer>;
}

export function openAi(settings: ModelSettings | null, surroundings: Surroundings): Ai {
  const model = settings && openModel(settings, surroundings);
  return {
    hasModel: model !== null,
    provider: model ? "model" : "built-in",
    providerLabel: model?.name ?? BUILT_IN_WRITER,
    run: async (task, input, asker) =>
      model ? task.withModel(model, input, asker) : askWriter(task, input, asker),
  };
}

/** Of a kind, for one person: several windows and a fill have fewer, and somebody else's key pays for each. */
export const MOST_QUESTIONS = 6;

/** Nobody pays a model for an answer that no window waits for, or will by then. */
export function whileAsked(
  { account, reply: { raw } }: Pick<AccountCall, "account" | "reply">,
  withinMs?: number,
): Asker {
  const asking = new AbortController();
  // An `AbortSignal.timeout` that only `AbortSignal.any` holds can be collected before it fires.
  const timer = withinMs && setTimeout(() => asking.abort(), withinMs);
  raw.once("close", () => {
    clearTimeout(timer);
    // Somebody has left: no fault.
    asking.abort(refuse(408, "The connection has ended."));
  });
  return { person: account.id, signal: asking.signal, timeZone: account.settings.calendarTimezone };
}

/** `throw needsModel("Reading a screen capture")` */
export function needsModel(what: string): Refusal {
  return refuse(422, `${what} needs an AI model, and none is set up on this server.`);
}
